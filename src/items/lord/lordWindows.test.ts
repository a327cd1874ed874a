/*
 * Runs the windows for suits and pieces without a screen and checks them through their texts,
 * controller pages and requests. A test first fills BagData and EquipData with decoded server
 * messages, then opens a panel, sends clicks or game events to it, and lets the simulated world
 * run on before it reads the result. The panels are started once for all tests, and the spies on
 * CharData stay in place between them. Bag, equipment, silver, caught requests and recorded gains
 * are shared state, which is reset before each test.
 */
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { decode, Proto } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { BagEquipDetailPopup } from './BagEquipDetailPopup';
import './register';
import { LegionData } from '../../legion/LegionData';
import { TriggerGiftLogic } from '../../shop/gifts/TriggerGiftLogic';
import { ShopLogic } from '../../shop/ShopLogic';
import { TaxesLogic } from '../../home/taxes/TaxesLogic';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { partOf } from '../../core/testing/partOf';

// The shorthand keys put each class under its own name. This runs on import, before `beforeAll`
// starts the panels.
Object.assign(ManageBasis.classes, { LegionData, ShopLogic, TaxesLogic, TriggerGiftLogic, WorldMapData });

const { API } = Proto;
const SILVER = 10002;
/**
 * Piece for place 2. `wear` derives the ids of the other places from it.
 */
const HELMET = 430012;
const RUBY = 110101;
const SAPPHIRE = 110201;
const PLACES = [1, 2, 3, 4, 5, 6, 7, 8];

let world: World;
/**
 * The spies on CharData read this variable at each call, so a test changes the player's money by a
 * plain assignment. Open windows learn of it only through an event.
 */
let silver = 0;
const showGain = vi.fn();

/**
 * Decoding no bytes gives a message with default values, of which only the needed ones are
 * overwritten. The amount has to be a bigint. A count of 0 stands for an item that is used up.
 */
const hold = (itemId: number, count: number, more: object = {}) =>
  BagData.inst.updateItem(
    Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId, num: BigInt(count), ...more }),
  );

/** Fills these places of the first suit with pieces. */
function wear(places: number[], more: object = {}): object {
  // The item id follows from the place: place 1 gets 430011, place 2 gets 430012 and place 8 gets
  // 430018. The unique id equals the place.
  const equips = Object.fromEntries(
    places.map((place) => [
      place,
      Object.assign(decode('ProtoSmithy.Equipment', new Uint8Array()), {
        itemId: HELMET - 2 + place,
        equipUid: place,
        tab: 1,
      }),
    ]),
  );
  // `more` adds fields by number, such as `partInfo` for the levels of places or `stoneIds` for
  // gems. The message is returned so that a test can also use it as the server's answer.
  const suit = Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), { suitId: 1, equips, ...more });
  EquipData.inst.init({ quickEquip: [suit] });
  return suit;
}

/**
 * Opens a panel and returns its view. The world must run on in between, because the view is read
 * right after that.
 */
function open(id: Idx, fields: object = {}): UiComponent {
  openPanel(id, fields);
  world.advance(50);
  return viewOf(id);
}

const click = (view: UiComponent, path: string) => childAt(view, path).dispatch('click');
/**
 * Joins the named texts of each row with a space. An empty text therefore leaves a space at the
 * end, as in '2 random attributes '.
 */
const lines = (list: UiComponent, ...names: string[]) =>
  list.children.map((row) => names.map((name) => childAt(row as UiComponent, name).text).join(' '));

beforeAll(async () => {
  // The panel classes come from a dynamic import, so they are awaited before any test opens a
  // window.
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, { CharData, TweenEffect: { createResValueUpdate: showGain } });
  // Anything but silver is counted in the bag, so amounts set with `hold` also decide what the
  // player can pay. `Number` lets an id given as text match too.
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) =>
    Number(id) === SILVER ? silver : BagData.inst.getItemNum(id),
  );
  vi.spyOn(CharData, 'silver', 'get').mockImplementation(() => silver);
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(25);
  catchRequests();
});

beforeEach(() => {
  // Windows of the previous test are closed before the data that they show is cleared.
  PanelManage.inst.hideAllNoMainUI();
  BagData.clearData();
  EquipData.inst.clearData();
  silver = 1e6;
  // An imported binding can't be assigned anew, so the shared array is emptied in place.
  sent.length = 0;
  showGain.mockClear();
});

it('upgrades one place or all, and shows the gained levels of each', () => {
  wear([2, 3], { partInfo: { 2: 4 } });
  const view = open(Idx.BAG_INTENSIFY, { suitId: 1 });
  // The first place with a piece is selected. The player's level allows level 50, but the table has only 20 levels.
  expect([childAt(view, 'text_name').text, childAt(rowOf(view, 'list_position', 1), 'text_lv').text]).toEqual([
    'Helmet Slot',
    '(4/20)',
  ]);
  click(view, 'btn_upmore');
  click(view, 'btn_upall');
  // The count is the full 5 because neither limit applies: level 4 + 5 = 9 stays below 20, and the
  // silver suffices. The request for all places carries no count.
  expect(sent).toEqual([
    [API.ProtoSmithy_IntensifyOnePartReq, { suitId: 1, partId: 2, count: 5 }],
    [API.ProtoSmithy_IntensifyAllPartReq, { suitId: 1 }],
  ]);
  // `wear` builds the answer but also stores its levels at once. The old suit is put back, so that
  // the answer meets levels 4 and 0 and the gains are 5 - 4 = 1 and 1 - 0 = 1.
  const before = EquipData.inst.getCurSuitEquip(1)!;
  const quickEquip = wear([2, 3], { partInfo: { 2: 5, 3: 1 } });
  EquipData.inst.m_suitEquipMap.set(1, before);
  BagLogic.recvIntensifyAllPartResp(partOf({ quickEquip }));
  // Only the gained value and the row where it appears are compared. Rows count from 0, so places
  // 2 and 3 are rows 1 and 2.
  expect(showGain.mock.calls.map(([value, , , row]) => [value, row])).toEqual([
    [1, rowOf(view, 'list_position', 1)],
    [1, rowOf(view, 'list_position', 2)],
  ]);
  expect(childAt(view, 'com_lv/text_value').text).toBe('5');
});

// Each case gives the filled places, the silver, the button to tap and the window that must open
// instead of an upgrade. `PLACES.slice(1)` leaves only place 1 empty.
it.each([
  ['no piece is worn', [], 1e6, 'btn_upall', Idx.COMMON_PROMPT_TEXT],
  ['silver is missing', [1], 10, 'btn_up', Idx.COMMON_ITEM_ACCESSPOPUP],
  ['not all places are filled', PLACES.slice(1), 1e6, 'btn_relation', Idx.COMMON_PROMPT_TEXT],
])('upgrades nothing when %s', (_, places, money, button, shown) => {
  silver = money;
  wear(places);
  click(open(Idx.BAG_INTENSIFY, { suitId: 1 }), button);
  world.advance(50);
  // This request may go out when silver is missing, and it raises no level. Any other request
  // makes the test fail.
  const upgrades = sent.filter(([code]) => code !== API.ProtoActivity_ActivityLackOfResourceReq);
  expect([upgrades, isShown(shown)]).toEqual([[], true]);
});

it('keeps the red dot of the shown suit while it can be upgraded, also when silver changes', () => {
  const clock = vi.spyOn(CharData, 'time', 'get').mockReturnValue(1e9);
  // Restores the clock even if an expectation fails, so that the fixed time doesn't reach later
  // tests.
  onTestFinished(() => clock.mockRestore());
  wear([1]);
  const view = open(Idx.BAG_INTENSIFY, { suitId: 1 });
  const marked = [2e6, 10].map((money) => {
    silver = money;
    // Changing `silver` alone tells the window nothing. The event does, and the dot is read after
    // the world has run on.
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
    world.advance(50);
    return childAt(rowOf(view, 'list_suit', 0), 'img_dot').visible;
  });
  expect(marked).toEqual([true, false]);
});

it('keeps the selected suit when the player taps a locked one', () => {
  wear([1]);
  const view = open(Idx.BAG_INTENSIFY, { suitId: 1 });
  const suits = childAt(view, 'list_suit') as UiList;
  // Imitates a tap on the list: the selection has already moved to the locked suit when the click
  // event arrives. The window must set it back to 0. Page 2 is `SuitTab.LOCKED`.
  suits.selectedIndex = 1;
  suits.event('clickitem', [rowOf(view, 'list_suit', 1)]);
  expect([suits.selectedIndex, pageOf(rowOf(view, 'list_suit', 1), 'c_num')]).toEqual([0, 2]);
});

it('shows the condition for the next resonance level, if there is one', () => {
  let view = open(Idx.BAG_RESONANCE_PROP, { suitId: 1, oldlv: 2 });
  expect([childAt(view, 'text_quest').text, pageOf(view, 'c_state')]).toEqual(['Needs 120 levels in all', 0]);
  // The window is closed first, so that the second opening starts with the new record. Level 2 has
  // a next level, level 4 has none.
  PanelManage.inst.hidePanel(Idx.BAG_RESONANCE_PROP);
  view = open(Idx.BAG_RESONANCE_PROP, { suitId: 1, oldlv: 4 });
  expect(pageOf(view, 'c_state')).toBe(1);
});

it('selects the next empty socket as long as there are gems', () => {
  wear([]);
  hold(RUBY, 1);
  hold(SAPPHIRE, 2);
  const view = open(Idx.BAG_SET_STONE);
  // The page comes first: 1 while the list of gems is open, 0 when it is closed. The number in a
  // name isn't the amount: two sapphires are held, yet the row reads 'Sapphire 1'.
  const gems = () => [pageOf(view, 'diamond'), ...lines(childAt(view, 'lst_diamonds'), 'text_name')];
  click(view, 'btn_stone1');
  expect(gems()).toEqual([1, 'Ruby 1']);
  // Tapping the selected empty socket again closes the list, and a third tap opens it for the
  // choice below.
  click(view, 'btn_stone1');
  expect(gems()[0]).toBe(0);
  click(view, 'btn_stone1');
  childAt(view, 'lst_diamonds').event('clickitem', [rowOf(view, 'lst_diamonds', 0)]);
  expect(sent).toEqual([[API.ProtoSmithy_SmithySetStoneReq, { suitId: 1, stoneid: RUBY }]]);
  // The answer is handled without an argument, so the new gem and the smaller stock must be stored
  // before the call. Socket 1 is then filled, and the selection moves on to socket 2, where
  // sapphires fit.
  wear([], { stoneIds: { 1: RUBY } });
  hold(RUBY, 0);
  BagLogic.recvSmithySetStone();
  expect(gems()).toEqual([1, 'Sapphire 1']);
  // The window has selected this socket itself and asks the player to tap it. So this tap must not close the list of
  // gems.
  click(view, 'btn_stone2');
  expect(gems()[0]).toBe(1);
  // Socket 1 holds a gem, so a tap shows its buttons instead of the list of gems.
  click(view, 'btn_stone1');
  expect([gems()[0], pageOf(childAt(view, 'btn_stone1/btn_unload'), 'c_show')]).toEqual([0, 1]);
  // A tap beside the buttons closes only the buttons, not the window.
  world.click(5, 5);
  expect([pageOf(childAt(view, 'btn_stone1/btn_unload'), 'c_show'), isShown(Idx.BAG_SET_STONE)]).toEqual([0, true]);
  click(view, 'btn_stone1');
  // Without gems for the upgrade, a window opens that shows where to get them.
  click(view, 'btn_stone1/btn_unload/btn_update');
  world.advance(50);
  // The only request is still the one that set the ruby, so the tap on the upgrade sent nothing.
  expect([sent.length, isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([1, true]);
});

it('lists new gems for the selected socket, and marks the upgrades that the player can pay', () => {
  wear([], { stoneIds: { 1: RUBY } });
  silver = 0;
  hold(RUBY, 9);
  const view = open(Idx.BAG_SET_STONE);
  const isMarked = () => childAt(view, 'btn_stone1/img_red').visible;
  // Sends an event and lets one frame pass before the window is read.
  const change = (type: GameEventType) => {
    GameEventManager.event(type);
    world.frame();
  };
  // The nine rubies don't fit socket 2, so the window shows that there is no gem for it until a
  // sapphire arrives.
  click(view, 'btn_stone2');
  expect(pageOf(view, 'c_none')).toBe(1);
  hold(SAPPHIRE, 1);
  change(GameEventType.BAG_UPDATE);
  expect([pageOf(view, 'c_none'), ...lines(childAt(view, 'lst_diamonds'), 'text_name')]).toEqual([0, 'Sapphire 1']);
  click(view, 'btn_stone1');
  expect(isMarked()).toBe(false);
  silver = 1e9;
  change(GameEventType.PLAYER_ATTR_UPDATE);
  // The buttons of the socket must stay open when the change of silver redraws the mark.
  expect([isMarked(), pageOf(childAt(view, 'btn_stone1/btn_unload'), 'c_show')]).toEqual([true, 1]);
});

const section = (view: UiComponent, index: number) => rowOf(view, 'lst_contain', index);

// Each case gives the fields of the piece, the lines of its first section, the number of sections,
// and whether the icon shows a level. The third section is the one for the level of the place.
// Values of random attributes are hundredths of a percent: 600 becomes +6%, 120 becomes +1.2%.
it.each([
  ['only an item id', {}, ['Health +1.5%+270', '2 random attributes '], 2, false],
  [
    'random attributes, one with its highest value',
    { uid: 9, randProp: [{ prop: 'atk_600_0_0', isMax: true }, { prop: 'crit_120_0_0' }] },
    ['Health +1.5%+270', 'Random: Attack +6% (highest)', 'Random: Critical +1.2%'],
    2,
    false,
  ],
  ["another player's worn piece", { uid: 9, isWear: 1, tab: 1, intensify: 0 }, ['Health +1.5%+270'], 3, true],
  ['a worn piece without a known level', { uid: 9, isWear: 1, tab: 1, intensify: -1 }, ['Health +1.5%+270'], 2, false],
])('shows a piece: %s', (_, fields, attributes, sections, level) => {
  // With `isShare` set, a worn piece shows its level if `intensify` is at least 0. Level 0
  // therefore counts as known and -1 doesn't.
  const view = open(Idx.BAG_EQUIP_DETAIL, { itemID: HELMET, isShare: true, ...fields });
  expect(lines(childAt(section(view, 0), 'lst_prop'), 'text_prop', 'text_value')).toEqual(attributes);
  expect([(childAt(view, 'lst_contain') as UiList).numItems, childAt(view, 'com_icon/text_lv').visible]).toEqual([
    sections,
    level,
  ]);
});

it('compares a piece with the one that is worn in its place', () => {
  wear([2], { partInfo: { 2: 3 } });
  EquipData.inst.m_curSelectSuitId = 1;
  hold(440012, 1, { equipUid: 20 });
  // Each anchor has its own key as `x`, so the position of a view tells which anchor it was placed
  // at.
  const anchors = new Map([2, 9, 10, 11].map((place) => [place, Object.assign(new UiObject(), { x: place, y: 5 })]));
  const popup = new BagEquipDetailPopup(anchors);
  const views = () =>
    popup.children
      .filter(({ visible }) => visible)
      .map((view) => [view.x, childAt(view as UiComponent, 'Common:Com_EquipInfo1/com_icon/text_lv').visible]);
  popup.onDisplay(BagData.inst.getItemInfo(20));
  // The piece from the bag stands at anchor 10 without a level, and the worn one at anchor 9 with
  // its level.
  expect(views()).toEqual([
    [10, false],
    [9, true],
  ]);
  // A worn piece opened from its place is shown alone, at the anchor with the number of that
  // place.
  popup.onDisplay({ ...EquipData.inst.getCurSuitEquip(1, 2), pos: 2 });
  expect(views()).toEqual([[2, true]]);
  // With nothing worn there is nothing to compare, so the piece from the bag stands alone at
  // anchor 11.
  wear([]);
  popup.onDisplay(BagData.inst.getItemInfo(20));
  expect(views()).toEqual([[11, false]]);
  popup.closeInterface();
  expect([popup.visible, views()]).toEqual([false, []]);
});
