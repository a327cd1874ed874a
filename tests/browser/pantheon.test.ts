import { expect, onTestFinished, test } from 'vitest';
import { WEDNESDAY } from '../../server/core/GameServer';
import { Store } from '../../server/core/Store';
import { weekStart } from '../../server/core/weekly';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { profileOf } from '../../server/player/profile';
import { dataFolder } from '../../server/testing/dataFolder';
import { WEEK } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Game } from './Game';

/**
 * Seconds from the start of a season of the pantheon (a contest for temples) to the evening when its first temple
 * closes.
 */
const FIRST_CLOSING_SECONDS = 17 * 3600;

test('a player who has a temple open sees its winner when it closes, and worships him', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayers = ['pilgrim', 'champion'].map((name) => store.login(name, 'secret', WEDNESDAY)!);
  for (const savedPlayer of savedPlayers) {
    attributesOf(savedPlayer)[LEVEL] = 40;
  }
  profileOf(savedPlayers[1]).name = 'Champion';
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  server.clockOffset += weekStart(server.now) + WEEK + FIRST_CLOSING_SECONDS - 600 - server.now;
  const game = await Game.open({ account: 'pilgrim', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/Arena');
  await game.click(`contest_${FunctionManageIdx.HOME_PANTHEON}/btn_join`);
  await game.dismiss('PANTHEON_TIPS');
  await game.click('PANTHEON_MAIN/btn_city1');
  await game.at('PANTHEON_INSIDE/btn_battle');

  const [temple] = server.world.slice('pantheon', () => ({ temples: [{ scores: {} as object, worships: 0 }] })).temples;
  Object.assign(temple.scores, { [savedPlayers[0].uid]: 110, [savedPlayers[1].uid]: 150 });
  server.clockOffset += 600;
  await expect.poll(async () => (await game.at('PANTHEON_INSIDE/text_name')).text).toContain('Champion');
  await game.click('PANTHEON_INSIDE/btn_praise1');
  await expect.poll(() => temple.worships).toBe(1);
});
