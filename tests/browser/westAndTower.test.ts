import { expect, onTestFinished, test } from 'vitest';
import { weekStart } from '../../server/core/weekly';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { westernCampaignOf } from '../../server/modes/westernRun';
import { heroesOf } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { Store } from '../../server/core/Store';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Game } from './Game';
import { openMode } from './openMode';
import { dataFolder } from '../../server/testing/dataFolder';
import { eternalTowerOf } from '../../server/modes/towerTeams';

const LONGEST_BATTLE_MS = 150_000;

test('a player wins his first stage of the western campaign and a place in the tower', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('westerner', 'secret', WEDNESDAY)!;
  Object.assign(attributesOf(savedPlayer), { [LEVEL]: 26, [GOLD]: 1000 });
  for (const hero of Object.values(heroesOf(savedPlayer))) Object.assign(hero, { level: 100, star: 10, rank: 20 });
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  // Move the clock to a Monday, when the tower is open.
  server.clockOffset += weekStart(server.now) + 7.3 * DAY - server.now;
  const player = server.playerByUid(savedPlayer.uid)!;
  const game = await Game.open({ account: 'westerner', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');

  await game.click('gro_menu_down/instance');
  await openMode(game, FunctionManageIdx.INSTANCE_ZSXY);
  await game.click('INSTANCE_ZSXY/stage_101/area');
  await game.click('INSTANCE_ZSXY_BATTLE/lod_star2/btn_fight');
  await game.sendTeam();
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'CampaignOver');
  await game.dismiss('BATTLE_WIN/text_continue', LONGEST_BATTLE_MS);
  await game.at('INSTANCE_ZSXY/stage_102');
  expect(westernCampaignOf(player).run.stars).toEqual({ 101: 2 });
  // Losing the connection before the next battle must not change the progress.
  await game.click('INSTANCE_ZSXY/stage_102/area');
  server.cutAll();
  await game.click('INSTANCE_ZSXY_BATTLE/btn_close');
  await game.click('INSTANCE_ZSXY/btn_close');
  await game.click('INSTANCE_LIST/btn_close');

  await game.click('gro_menu_down/Arena');
  await game.click(`contest_${FunctionManageIdx.HOME_TOWER}/btn_join`);
  await game.click('TOWER_MAIN/team_1');
  await game.sendTeam();
  await game.click('TOWER_MAIN/layer_reserve/img_line3/btn_battle');
  await game.at('GODOFWAR_SETTLEMENT');
  expect(eternalTowerOf(player).teams[1]).toMatchObject({ layer: 12, position: 3 });
  await game.leaveFor('TOWER_MAIN/btn_paihang', 'GODOFWAR_SETTLEMENT');
  await game.click('TOWER_MAIN/btn_paihang');
  expect((await game.at('COMMON_RANKING/text_own_rank')).text).toContain('1');
});
