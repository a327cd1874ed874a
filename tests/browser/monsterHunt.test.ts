import { expect, onTestFinished, test } from 'vitest';
import { attributes, GOLD, LEVEL } from '../../server/attributes';
import { hunter } from '../../server/features/monsterHunt';
import { startServer } from '../../server/main';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { SUMMONED } from '../../src/pve/hunterRules';
import { Game } from './Game';
import { openMode } from './openMode';
import { withoutOffers } from './withoutOffers';

test('a hunter tracks an outlaw down and finds him on the wide land', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const player = server.login({ address: '' } as never, { passport: 'hunter', password: 'secret' } as never)!;
  Object.assign(attributes(player), { [LEVEL]: 29, [GOLD]: 1000 });
  withoutOffers(player);
  const game = await Game.open({ account: 'hunter', gamePort: server.port });
  await game.at('MAIN_INTERFACE/com_player_head');
  await game.gone('SCENE_JUMP_ANIM');
  await game.click('gro_menu_down/instance');
  await openMode(game, FunctionManageIdx.INSTANCE_GWLR);
  await game.click('INSTANCE_GWLR/monster_2');
  await game.click('INSTANCE_GWLR/btn_mid');
  await game.click('COMMON_MESSAGEBOX/butn_ok_ltx');
  expect(hunter(player).slots[2].status).toBe(SUMMONED);
  await game.at('RMapScene');
  await game.gone('SCENE_JUMP_ANIM');
});
