/*
 * Plays through the smithy windows in a headless world: a test fills the bag, opens a window,
 * clicks its controls, and checks what is displayed and which requests were caught in `sent`. No
 * server answers, so the tests raise replies and failures themselves, after changing the bag as
 * the reply would imply. Time moves only through `world.advance`, which lets a test look at a
 * window before and after an animation. The world, the bag, `silver` and `sent` are shared by all
 * tests and, except for the world, reset before each one.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiLabel } from '../../engine/ui/UiLabel';
import type { UiList } from '../../engine/ui/UiList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { decode, Proto } from '../../proto/Proto';
import '../../shop/register';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../bag/register';
import { BagData } from '../BagData';
import './register';
import { SmithyData } from '../SmithyData';
import { SmithyLogic } from '../SmithyLogic';
import { LegionData } from '../../legion/LegionData';
import { yieldsOnly } from './materialBoxes';
import { partOf } from '../../core/testing/partOf';
import { ItemId } from '../../core/testing/ids';

const { STEEL_INGOT_0, STEEL_INGOT_1, STEEL_INGOT_2, STEEL_INGOT_4, TANNED_HIDE_1, TANNED_HIDE_2 } = ItemId;
Object.assign(ManageBasis.classes, { LegionData });

const { API } = Proto;
const SILVER = 10002;
const HELMET_RULE = 12;
const RUBY = 110101;
const CRATE = 30201;
const SEALED_CRATE = 30202;

let world: World;
let silver = 0;

/**
 * Sets the count of the given items and leaves other items as they are; a count of 0 uses an item
 * up. Decoding no bytes gives a message with default fields, to which the id and the count are
 * added. `Object.entries` turns the ids into strings, hence `Number(itemId)`.
 */
const hold = (items: Record<number, number>) => {
  for (const [itemId, count] of Object.entries(items)) {
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId: Number(itemId), num: BigInt(count) }),
    );
  }
};
const click = (view: UiComponent, path: string) => childAt(view, path).dispatch('click');

/**
 * The short advance gives the window time to appear before its view is fetched.
 */
function open(id: Idx, fields: object = {}): UiComponent {
  openPanel(id, fields);
  world.advance(50);
  return viewOf(id);
}

beforeAll(async () => {
  // The window classes are loaded by a dynamic import. Waiting for it here lets the tests open
  // windows without awaiting anything.
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { CharData });
  // Reads `silver` at the time of the call, so a test can change the player's money by assignment.
  // Every other id is answered from the bag.
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) =>
    Number(id) === SILVER ? silver : BagData.inst.getItemNum(id),
  );
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(50);
  catchRequests();
});

beforeEach(() => {
  // Windows are closed before `sent` is emptied, because closing can itself send a request, as the
  // forge window does when its animation is still running.
  PanelManage.inst.hideAllNoMainUI();
  BagData.clearData();
  SmithyData.inst.clearData();
  silver = 1e6;
  sent.length = 0;
});

it('sends the chosen materials once, after the animation or when the window closes before its end', () => {
  hold({ [STEEL_INGOT_2]: 2, [TANNED_HIDE_2]: 3, [STEEL_INGOT_4]: 2 });
  const view = open(Idx.SMITHY_FORGE_WND, { PartID: HELMET_RULE });
  expect([childAt(view, 'text_color2').text, childAt(view, 'btn_forge').enabled]).toEqual(['100%', true]);
  // Select a better quality for the first material only.
  childAt<UiList>(view, 'lst_changMaterial').selectedIndex = 3;
  // The event is raised by hand after the selection is set, to stand for the player's tap on that
  // row.
  childAt(view, 'lst_changMaterial').event('clickitem', [rowOf(view, 'lst_changMaterial', 3)]);
  // The ingots now have quality 4 and account for the 40%; the hides stay at quality 2 and make up
  // the 60%.
  expect([childAt(view, 'text_color2').text, childAt(view, 'text_color4').text]).toEqual(['60%', '40%']);
  click(view, 'btn_forge');
  // The click only starts the animation: nothing is sent yet, and the locked window prevents a
  // second click.
  expect([sent, view.touchable]).toEqual([[], false]);
  world.advance(5000);
  expect([sent, view.touchable]).toEqual([
    [[API.ProtoSmithy_SmithyForgingEquipReq, { equipId: HELMET_RULE, items: [STEEL_INGOT_4, TANNED_HIDE_2] }]],
    true,
  ]);
  click(view, 'btn_forge');
  PanelManage.inst.hidePanel(Idx.SMITHY_FORGE_WND);
  world.advance(5000);
  // One request for each of the two clicks. Closing the window sent the second at once or on time,
  // and the remaining animation time did not send it again.
  expect(sent).toHaveLength(2);
});

it('selects lower qualities when the better materials are used up', () => {
  hold({ [STEEL_INGOT_2]: 2, [TANNED_HIDE_2]: 3, [STEEL_INGOT_1]: 2, [TANNED_HIDE_1]: 3 });
  const view = open(Idx.SMITHY_FORGE_WND, { PartID: HELMET_RULE });
  // The stock must be gone before the reply is announced, since the window then has to choose from
  // what is left: both materials in quality 1, hence 100% for that quality.
  hold({ [STEEL_INGOT_2]: 0, [TANNED_HIDE_2]: 0 });
  GameEventManager.eventMsg(API.ProtoSmithy_SmithyForgingEquipReq, {});
  expect([childAt(view, 'text_color1').text, childAt(view, 'btn_forge').enabled]).toEqual(['100%', true]);
});

it('cannot forge without enough materials, and shows where to get them', () => {
  hold({ [STEEL_INGOT_1]: 1, [TANNED_HIDE_1]: 3 });
  const view = open(Idx.SMITHY_FORGE_WND, { PartID: HELMET_RULE });
  // One ingot is too few, while three hides are enough, so only the first material shows page 1 of
  // `c_lack`.
  expect([
    childAt(view, 'btn_forge').enabled,
    pageOf(childAt(view, 'com_material0'), 'c_lack'),
    pageOf(childAt(view, 'com_material1'), 'c_lack'),
  ]).toEqual([false, 1, 0]);
  childAt(view, 'lst_changMaterial').event('clickitem', [rowOf(view, 'lst_changMaterial', 0)]);
  expect(isShown(Idx.COMMON_ITEM_ACCESSPOPUP)).toBe(true);
});

/**
 * The gems must be in the bag before the window opens, so that row 0 of its list is the gem to
 * choose.
 */
function chooseGem(items: Record<number, number>): UiComponent {
  hold(items);
  const view = open(Idx.SMITHY_MERGEGEM_WND);
  childAt<UiList>(view, 'lst_bagStone').selectedIndex = 0;
  childAt(view, 'lst_bagStone').event('clickitem', [rowOf(view, 'lst_bagStone', 0)]);
  return view;
}

// One combination takes 4 gems and 500 silver. 13 gems allow three, so the price is 1500; 1001
// silver limits this to two, for 1000. With 3 gems the price for one is still shown, but the
// buttons are disabled. Exactly 500 silver is not enough, because the money must exceed the price.
it.each([
  ['13 gems and silver for more', 13, 5500, true, '5500/1500'],
  ['silver for two', 13, 1001, true, '1001/1000'],
  ['too few gems', 3, 5500, false, '5500/500'],
  ['no more silver than the price', 13, 500, false, '500/500'],
])('combines gems: %s', (_, gems, money, possible, price) => {
  silver = money;
  const view = chooseGem({ [RUBY]: gems });
  expect([childAt(view, 'btn_merge').enabled, childAt(view, 'btn_autoMerge').enabled]).toEqual([possible, possible]);
  // The title contains markup in square brackets, which is removed to compare the bare amounts.
  expect(childAt<UiLabel>(view, 'com_costMany').title.replace(/\[.*?\]/g, '')).toBe(price);
});

it('selects the new gem after combining; a refused request unlocks the window', () => {
  const view = chooseGem({ [RUBY]: 4 });
  click(view, 'btn_merge');
  expect([sent.at(-1), view.touchable]).toEqual([
    [API.ProtoSmithy_SmithyStoneCombineReq, { bool: 'false', superiorId: RUBY + 1, lowerId: RUBY }],
    false,
  ]);
  // The failure names the request that the window waits for. The gems are still in the bag, so the
  // same click works again afterwards.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [API.ProtoSmithy_SmithyStoneCombineReq, 2]);
  expect(view.touchable).toBe(true);
  click(view, 'btn_merge');
  hold({ [RUBY]: 0, [RUBY + 1]: 1 });
  SmithyLogic.recvSmithyStoneCombine(partOf({ Id: RUBY + 1, count: 1 }));
  // The new gem is selected at once and, being the only one, fills the first place. The window for
  // rewards waits until the animation is over.
  expect([childAt(view, 'com_stone1/text_name').text, isShown(Idx.COMMON_OBTAIN_DIALOG)]).toEqual(['Ruby 2', false]);
  world.advance(5000);
  expect([view.touchable, isShown(Idx.COMMON_OBTAIN_DIALOG)]).toEqual([true, true]);
});

it('merges the lowest quality into the second one: once, as often as possible, or all qualities upwards', () => {
  hold({ [STEEL_INGOT_1]: 3 });
  const view = open(Idx.SMITHY_MERGEMATERIAL_WND, { itemID: STEEL_INGOT_4 });
  for (const button of ['btn_merge', 'btn_allMerge', 'btn_allMergeup']) click(view, button);
  // The window was opened for quality 4, but only quality 1 is in the bag, so the first two
  // buttons aim at quality 2. All three clicks send a request, so this window does not lock after
  // the first.
  expect(sent.map(([, body]) => body)).toEqual([
    { type: 1, superiorId: STEEL_INGOT_2 },
    { type: 2, superiorId: STEEL_INGOT_2 },
    { type: 3, superiorId: STEEL_INGOT_0 },
  ]);
  // Two pieces are too few for a merge, so the click adds no request to the three above.
  hold({ [STEEL_INGOT_1]: 2 });
  click(view, 'btn_merge');
  expect(sent).toHaveLength(3);
});

it('opens a single crate, asks how many of several to open, and buys one if there is none', () => {
  // `num` counts crates taken from the bag and `buyNum` those bought for immediate use. Other
  // fields of the request are ignored, but `itemInfo` must match completely.
  const use = (buyNum: number, num: number) => [
    API.ProtoItem_ItemUseItemReq,
    expect.objectContaining({ itemInfo: [{ itemId: CRATE, num, buyNum, shopId: 28001 }] }),
  ];
  // Fetches the row again for each press, as the list may have been redrawn after the stock
  // changed.
  const press = () => click(rowOf(viewOf(Idx.SMITHY_GETMATERIAL_WND), 'lst_shop', 0), 'btn_OK');
  hold({ [CRATE]: 1 });
  open(Idx.SMITHY_GETMATERIAL_WND, { type: 0, itemID: STEEL_INGOT_1, needNum: 5 });
  press();
  expect(sent).toEqual([use(0, 1)]);
  hold({ [CRATE]: 3 });
  press();
  world.advance(50);
  expect(isShown(Idx.BAG_USE_WND)).toBe(true);
  hold({ [CRATE]: 0 });
  press();
  world.advance(50);
  click(viewOf(Idx.SHOP_BUY_WND), 'btn_add');
  click(viewOf(Idx.SHOP_BUY_WND), 'btn_Ok');
  // One press of `btn_add` raises the purchase to two crates; none comes from the bag, so `num` is
  // 0.
  expect(sent.at(-1)).toEqual(use(2, 0));
});

it('recognises crates that contain only one material', () => {
  // The crate passes for its own material and fails for another. The sealed crate fails even for
  // the ingot, and id 0, which stands for no item, gives false instead of an error.
  expect([
    yieldsOnly(CRATE, STEEL_INGOT_4),
    yieldsOnly(CRATE, TANNED_HIDE_1),
    yieldsOnly(SEALED_CRATE, STEEL_INGOT_4),
    yieldsOnly(0, STEEL_INGOT_4),
  ]).toEqual([true, false, false, false]);
});
