import { expect, onTestFinished, test } from 'vitest';
import { Store } from '../../server/core/Store';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { equipmentOf, suitOf } from '../../server/items/equipment';
import { WEDNESDAY } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { bagOf } from '../../server/player/rewards';
import { Text } from '../../src/core/texts';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';
import { whileRefused } from './whileRefused';

const STEEL = 500013;
const HIDE = 500023;
const RUBY = 110101;

test('a player forges a piece, wears it and strengthens its slot; a refused merging of gems can be repeated', async () => {
  const data = dataFolder();
  const store = new Store(data);
  const savedPlayer = store.login('forges', 'secret', WEDNESDAY)!;
  attributesOf(savedPlayer)[LEVEL] = 40;
  Object.assign(bagOf(savedPlayer), { [STEEL]: 5, [HIDE]: 5, [RUBY]: 4 });
  store.close();
  const server = await startServer({ data });
  onTestFinished(() => server.close());
  const player = () => [...server.everyone][0].player!;
  const game = await Game.open({ account: 'forges', gamePort: server.port });
  await game.at('gro_menu_down/Lord');
  await game.gone('SCENE_JUMP_ANIM');

  await game.click('gro_menu_down/Lord');
  await game.click('BagUI/btn_equip_2/btn_jump');
  await game.click('SMITHY_FORGE_WND/btn_forge');
  await game.click('ObtainItem_Dialog/btn_equip');
  await expect.poll(() => Object.values(equipmentOf(player()).pieces).map(({ id }) => id)).toEqual([430012]);
  await game.at('BagUI/Com_EquipInfo1');
  await game.click('BagUI/btn_right');
  await expect.poll(() => Object.values(equipmentOf(player()).pieces)[0].suit).toBe(1);

  await game.click('BagUI/btn_strengthen');
  await game.click('BAG_INTENSIFY/btn_upmore');
  await expect.poll(() => suitOf(player(), 1).levels).toEqual({ 2: 5 });
  await game.click('BAG_INTENSIFY/btn_close');

  await game.click('BagUI/com_forward');
  await game.click('SMITHY_DLG/btn_cGem');
  await game.click('lst_bagStone/com_icon');
  const merge = () => game.click('SMITHY_MERGEGEM_WND/btn_merge');
  await whileRefused(server, 'ProtoSmithy_SmithyStoneCombineReq', Text.NOT_ENOUGH, merge);
  await game.at('COMMON_PROMPT_TEXT');
  expect(bagOf(player())[RUBY]).toBe(4);
  await merge();
  await game.at('ObtainItem_Dialog/btn_confirm');
  expect([bagOf(player())[RUBY], bagOf(player())[RUBY + 1]]).toEqual([undefined, 1]);
});
