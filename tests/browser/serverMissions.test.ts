import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { Deed } from '../../server/tasks/deeds';
import { openStages } from '../../server/campaign/campaign';
import { countTogether } from '../../server/tasks/sharedProgress';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { countInBag } from '../../server/player/rewards';
import { Store } from '../../server/core/Store';
import { dataFolder } from '../../server/testing/dataFolder';
import { Game } from './Game';

const BATTLES_MISSION = 101;

test('a player claims the rewards of the missions of all players and of his own cities', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('helper', 'secret', WEDNESDAY)!;
  attributesOf(savedPlayer)[LEVEL] = 12;
  openStages(savedPlayer, 3, 0);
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

  await game.at(`SERVER_MISSION/mission_${BATTLES_MISSION}/btn_jump`);
  // Other players complete the mission while the window is open.
  countTogether(server, Deed.BATTLE_WON, 1000);
  await game.click(`SERVER_MISSION/mission_${BATTLES_MISSION}/btn_rewards`);
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  expect(countInBag(player, GOLD)).toBe(gold + 120);

  await game.click('SERVER_MISSION/tab_2');
  expect((await game.at('SERVER_MISSION/mission_201/text_tips')).text).toContain('Opens in');
  await game.click('SERVER_MISSION/btn_close');
  await game.gone('SERVER_MISSION');
});
