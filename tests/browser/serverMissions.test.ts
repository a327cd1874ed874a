import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { Deed } from '../../server/tasks/deeds';
import { openStages } from '../../server/campaign/campaign';
import { countTogether } from '../../server/tasks/serverMissions';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { dataFolder } from '../../server/testing/dataFolder';
import { Game } from './Game';
import { withoutOffers } from './withoutOffers';

const BATTLES = 101;

test('a lord takes what all have earned together, and what his own cities pay', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const lord = store.login('helper', 'secret', WEDNESDAY)!;
  attributesOf(lord)[LEVEL] = 12;
  openStages(lord, 3, 0);
  withoutOffers(lord);
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const game = await Game.open({ account: 'helper', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  const player = [...server.everyone][0].player!;

  await game.click('lst_right/serverMission');
  const gold = countInBag(player, GOLD);
  await game.click('SERVER_MISSION/city_2/com_rewards');
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect(countInBag(player, GOLD)).toBe(gold + 20);

  await game.at(`SERVER_MISSION/mission_${BATTLES}/btn_jump`);
  // Others win what is missing while he looks at it.
  countTogether(server, Deed.BATTLE_WON, 1000);
  await game.click(`SERVER_MISSION/mission_${BATTLES}/btn_rewards`);
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect(countInBag(player, GOLD)).toBe(gold + 120);

  await game.click('SERVER_MISSION/tab_2');
  expect((await game.at('SERVER_MISSION/mission_201/text_tips')).text).toContain('Opens in');
  await game.click('SERVER_MISSION/btn_close');
  await game.gone('SERVER_MISSION');
});
