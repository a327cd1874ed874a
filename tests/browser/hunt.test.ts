import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { heroesOf, newHero } from '../../server/heroes/heroes';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { Store } from '../../server/core/Store';
import { table } from '../../server/core/tables';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Game } from './Game';
import { openMode } from './openMode';
import { dataFolder } from '../../server/testing/dataFolder';

const LONGEST_BATTLE_MS = 120_000;

test('a player finds a blessing, a chest and enemies on his way through the ruins', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('hunter', 'secret', WEDNESDAY)!;
  attributesOf(savedPlayer)[LEVEL] = 24;
  const heroes = heroesOf(savedPlayer);
  for (const id of [...table('HERO').keys()].slice(0, 8)) newHero(savedPlayer, heroes, Number(id));
  for (const hero of Object.values(heroes)) Object.assign(hero, { level: 60, star: 6 });
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = server.playerByUid(savedPlayer.uid)!;
  const run = () => player.slice('treasureHunt', () => ({ run: { floor: 0, buffs: [], opened: 0, beaten: 0 } })).run;
  const game = await Game.open({ account: 'hunter', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');

  await game.click('gro_menu_down/instance');
  await openMode(game, FunctionManageIdx.INSTANCE_XB);
  await game.click('INSTANCE_XB/btn_hero');
  await game.click('COMMON_BATTLE_TEAM/btn_none');
  await game.click('COMMON_BATTLE_TEAM/btn_complete');
  await game.gone('COMMON_BATTLE_TEAM');
  // The close button of the message box must not start the hunt.
  await game.click('INSTANCE_XB/stage_1');
  await game.click('COMMON_MESSAGEBOX/btn_close');
  await game.click('INSTANCE_XB/stage_1');
  await game.click('COMMON_MESSAGEBOX/butn_cancel_ltx');
  await game.click('INSTANCE_XB_HELP/btn_close');

  await game.click('INSTANCE_XB_TEAM/cell_1_3');
  await game.gone('INSTANCE_XB_TEAM/cell_1_3');
  await game.click('INSTANCE_XB_TEAM/cell_2_2');
  await game.dismiss('COMMON_OBTAIN_DIALOG/btn_confirm');
  await game.gone('INSTANCE_XB_TEAM/cell_2_2');
  await game.click('INSTANCE_XB_TEAM/cell_3_2');
  await game.click('INSTANCE_XB_SELECT_TEAM/lst_hero/n18');
  await game.at('BattleScene/BattleUI');
  await game.inPage('hurry', 'CampaignOver/text_continue');
  await game.click('CampaignOver/text_continue', LONGEST_BATTLE_MS);
  // The map opens again, and then shows the step into the cell of the enemies.
  await game.at('INSTANCE_XB_TEAM/n55');
  await game.gone('INSTANCE_XB_TEAM/cell_3_2');
  // After the battle the player's heroes move up one row, so that they can reach the cells of the fourth row.
  await game.click('INSTANCE_XB_TEAM/cell_4_2');
  await expect.poll(run).toMatchObject({ floor: 5, opened: 1, beaten: 1, buffs: [3001] });
});
