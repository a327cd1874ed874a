/*
 * Tests how items are used, sold, merged, exchanged and shown in the bag, by driving the panels
 * without a screen. A test puts items into `BagData` with `hold`, opens a panel or calls
 * `useItem`, and dispatches clicks to named children. It then compares the requests collected in
 * `sent` and the messages in `prompted`. The tables and panel code are loaded once for all tests,
 * while the bag, the buffs, both arrays and the two switches `legion` and `truce` are reset before
 * each one. Requests are only recorded, so using an item does not lower the held count.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiInput } from '../../engine/ui/UiInput';
import type { UiList } from '../../engine/ui/UiList';
import { HBuffLogic } from '../../player/HBuffLogic';
import { decode, Proto } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, table, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { BuildData } from '../../home/BuildData';
import { BagData } from '../BagData';
import { EquipData } from '../EquipData';
import { TempleInfoData } from '../../player/TempleInfoData';
import { BagUI } from './BagUI';
import { exchangeChoices, exchangeRule } from './exchange';
import { useItem } from './itemUse';
import * as automaticBuilding from '../automaticBuilding';
import './register';
import { DynastyLogic } from '../../court/DynastyLogic';
import { partOf } from '../../core/testing/partOf';
import { ItemId } from '../../core/testing/ids';
import '../../player/testing/player';

Object.assign(ManageBasis.classes, { DynastyLogic });

/**
 * `vi.mock` is moved above the imports, so the array that its replacement writes to has to be
 * created up there as well.
 */
const prompted = vi.hoisted((): unknown[][] => []);
vi.mock('../../core/prompt', () => ({ prompt: (...text: unknown[]) => prompted.push(text) }));

const USE = Proto.API.ProtoItem_ItemUseItemReq;
const SELL = Proto.API.ProtoItem_ItemSellItemReq;
/**
 * Ids of rows in the item table below. The exchange tests use some of them again as ids of souls.
 */
const PACK = 1;
const HYMN = 2;
const WAR_HYMN = 3;
const LEGION_HYMN = 4;
const PIECES = 5;
const HOURGLASS = 6;
const HORN = 7;
const TRADER = 8;
const LETTER = 10;
const SUPPLIES = 11;
const EDICT = 12;
const SWORD = 430011;
const GREAT_SWORD = 430021;

let world: World;
let legion = false;
let truce = 1;

/**
 * Sets the total that the player holds and adds nothing to it: 9 after 10 leaves 9, and 0 takes
 * the item away. Decoding no bytes gives a message with default fields, of which only three are
 * replaced. Pieces of equipment with the same item id are told apart by `equipUid`.
 */
const hold = (itemId: number, num: number, equipUid = 0) =>
  BagData.inst.updateItem(
    Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId, num: BigInt(num), equipUid }),
  );
/**
 * Clicks the children in the given order. Each is looked up just before its click, so one panel
 * can go through a whole sequence, such as changing the count and then confirming.
 */
const press = (id: Idx, ...names: string[]) => names.forEach((name) => childAt(viewOf(id), name).dispatch('click'));
const count = (id: Idx) => childAt<UiInput>(viewOf(id), 'btn_input/title');
/**
 * Leaves out requests of other kinds, such as sales. `itemDefStr` carries what the player chose,
 * such as a reward or a monster level.
 */
const uses = () =>
  sent
    .filter(([code]) => code === USE)
    .map(([, body]) => body as { itemInfo: { itemId: number; num: number }[]; itemDefStr?: string });

beforeAll(async () => {
  await loadPanelCode();
  // The first string names the columns. The short tuples hold only id, funid, type, useLv, panel
  // and data, and the mapping fills in the rest with the same values for all of them. EDICT
  // differs from LETTER only in its panel, which shows that a panel named by the row wins over the
  // one that funid would lead to. The two swords have quality 3 and 4.
  const Item = table(
    'id name desc quality type funid level useLv useall panel pl_id pl_param btns price drop icon data',
    ...(
      [
        [PACK, 4, 3, 1, 0, `3:${ItemId.FOOD}:500`],
        [HYMN, 111, 3, 1, 0, '11'],
        [WAR_HYMN, 115, 3, 1, 0, '31'],
        [LEGION_HYMN, 113, 3, 60, 0, '31'],
        [PIECES, 108, 2, 1, 0, '10,3:1:1'],
        [HOURGLASS, 0, 10, 1, 0, '300'],
        [HORN, 110, 3, 1, 0, '5,10'],
        [TRADER, 15, 3, 1, 0, '0,0,4,10'],
        [LETTER, 3, 3, 1, 0, '1'],
        [SUPPLIES, 5, 2, 1, 0, '3:1:1|1,2'],
        [EDICT, 3, 3, 1, Idx.COMMON_DESCRIPTIONWINDOW, '1'],
      ] as const
    ).map(([id, funid, type, useLv, panel, data]) => [
      id,
      `item ${id}`,
      '',
      3,
      type,
      funid,
      0,
      useLv,
      0,
      panel,
      '',
      '',
      '1:enable,5:enable',
      `3:${ItemId.SILVER}:7`,
      0,
      '',
      data,
    ]),
    ...[SWORD, GREAT_SWORD].map((id, i) => [
      id,
      'sword',
      '',
      3 + i,
      5,
      1,
      0,
      1,
      0,
      0,
      '',
      '',
      '4:enable,3:enable',
      '-1',
      0,
      '',
      'atk_0_5_0;',
    ]),
  );
  // The data of SUPPLIES, "3:1:1|1,2", refers to rows 1 and 2 of `ChooseBox`, and that of LETTER
  // to row 1. In `Army`, the souls PACK and HYMN belong to quality 3 and LETTER to quality 4.
  world = startPanels(
    {
      Item,
      Army: table('id quality needSoul', [101, 3, PACK], [102, 3, HYMN], [103, 4, LETTER]),
      ChooseBox: table('id item', [1, '3:1:5,3:2:5'], [2, '3:4:1']),
      HBuff: table('id gp functionID time', [11, 11, 0, 60], [12, 12, 0, 60], [31, 31, 50300, 60]),
    },
    { m_isViewBagDlg: false, getHeadId: 1001 },
  );
  // These functions read the variables at each call, so a test can change `truce` or `legion`
  // after the setup.
  Object.assign(ManageBasis, {
    CityData: { getTruceState: () => truce },
    CrossServerLogic: { isCrossService: () => false },
  });
  Object.assign(ManageBasis.classes, { BagData, LegionData: { isHaveLegion: () => legion } });
  catchRequests();
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  BagData.clearData();
  HBuffLogic.clearData();
  // Both arrays are emptied in place, because the code that records into them keeps the same array
  // objects.
  sent.length = prompted.length = 0;
  legion = false;
  truce = 1;
});

describe('using an item', () => {
  // PACK needs two items here, since a single one is used without a question. The other rows ask
  // even for one.
  it.each([
    ['how many', PACK, 2, Idx.BAG_USE_WND],
    ['which reward', LETTER, 1, Idx.BAG_USE_SELECT_WND],
    ['several choices, for any type of item', SUPPLIES, 1, Idx.BAG_USE_SELECTMORE_WND],
    ['what to exchange', TRADER, 1, Idx.BAG_ITEM_EXCHANGE],
    ['which monster level', HORN, 1, Idx.BAG_USE_WND],
    ['in the panel that the item names', EDICT, 1, Idx.COMMON_DESCRIPTIONWINDOW],
  ])('asks first: %s', (_, item, held, panel) => {
    hold(item, held);
    useItem(item, () => undefined);
    expect([isShown(panel), uses()]).toEqual([true, []]);
  });

  it('uses a single item without a question', () => {
    hold(PACK, 1);
    useItem(PACK, () => undefined);
    expect(uses()).toMatchObject([{ itemInfo: [{ itemId: PACK, num: 1 }] }]);
  });

  it('uses no item for automatic building when everything is built', () => {
    // Both conditions are forced to true, so the test needs neither a real building item nor
    // finished buildings.
    const spies = [vi.spyOn(automaticBuilding, 'isBuildAutoCreateItem'), vi.spyOn(BuildData.instance, 'isAllMaxLevel')];
    for (const spy of spies) spy.mockReturnValue(true);
    hold(PACK, 1);
    useItem(PACK, () => undefined);
    // The check has to work on both ways to use an item: directly through `useItem`, and through
    // the button of the count window. That is why two messages are expected.
    hold(PACK, 2);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    press(Idx.BAG_USE_WND, 'btn_use');
    // The real functions come back before the expectation, so that a failure there does not leave
    // them replaced for later tests.
    for (const spy of spies) spy.mockRestore();
    expect([prompted.length, uses()]).toEqual([2, []]);
  });

  it('shows why an item cannot be used, the player level first', () => {
    for (const item of [HYMN, WAR_HYMN, LEGION_HYMN]) hold(item, 1);
    // Returns the text id of the first message for this attempt alone, or undefined if there was
    // none.
    const refusal = (item: number) => {
      prompted.length = 0;
      useItem(item, () => undefined);
      return prompted[0]?.[0];
    };
    // LEGION_HYMN has a useLv of 60, and the player has no legion at this point either. The
    // expected message is the one about the level.
    expect(refusal(LEGION_HYMN)).toBe(105559);
    truce = 0;
    expect(refusal(WAR_HYMN)).toBe(110098);
    // Buff 12 has another gp than buff 11, which HYMN names in its data, but the same functionID.
    // That is enough to refuse HYMN.
    HBuffLogic.getNewData({ 12: -1 });
    expect(refusal(HYMN)).toBe(110102);
    expect(uses()).toEqual([]);
  });
});

describe('the window for a count', () => {
  // The 250 packs are cut to the 100 that can be used at once. An hourglass covers 300, so a need
  // of 1000 takes 4 of them, as 3 give only 900. A pack gives 500, so a need of 1200 would take 3,
  // but only 2 are held.
  it.each([
    ['as many as can be used at once', PACK, 250, {}, '100'],
    ['as many as cover a waiting time', HOURGLASS, 10, { needValue: 1000 }, '4'],
    ['as many as cover a need, if the player has them', PACK, 2, { needValue: 1200 }, '2'],
  ])('proposes %s, and no more', (_, itemID, held, fields, proposed) => {
    hold(itemID, held);
    openPanel(Idx.BAG_USE_WND, { itemID, ...fields });
    expect(count(Idx.BAG_USE_WND).text).toBe(proposed);
    // The proposal is also the upper limit. For the hourglass 300 becomes 4 although 10 are held,
    // so the need limits the count as well.
    count(Idx.BAG_USE_WND).write('300');
    expect(count(Idx.BAG_USE_WND).text).toBe(proposed);
    // An emptied field has to end as a use of one item, not of none.
    count(Idx.BAG_USE_WND).write('');
    press(Idx.BAG_USE_WND, 'btn_use');
    expect([uses()[0].itemInfo[0].num, isShown(Idx.BAG_USE_WND)]).toEqual([1, false]);
  });

  it('does not go below one with the button "-10"', () => {
    hold(PACK, 20);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    // Starting from 3, the button leads to -7. The field keeps only digits, so 7 would be sent if
    // the count were not raised to 1 first.
    count(Idx.BAG_USE_WND).write('3');
    press(Idx.BAG_USE_WND, 'btn_reduce_ten', 'btn_use');
    expect(uses()[0].itemInfo[0].num).toBe(1);
  });

  // For this item the field holds a level and not a count, so `num` stays 1 and the level goes
  // into the middle of `itemDefStr`.
  it('uses one item for a monster level, up to the first one that the player has not beaten', () => {
    const levelAfter = (...names: string[]) => {
      hold(HORN, 5);
      openPanel(Idx.BAG_USE_WND, { itemID: HORN, operType: 6 });
      press(Idx.BAG_USE_WND, ...names, 'btn_use');
      // Takes the latest request, because the second call adds to those of the first.
      return uses().at(-1);
    };
    // With level 6 beaten, 7 is the highest choice. The limit applies after each click: adding ten
    // stops at 7, adding one stays at 7, and reducing gives 6.
    CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_HUNTWILDLV] = 6;
    expect(levelAfter('btn_add_ten', 'btn_add', 'btn_reduce')).toMatchObject({
      itemInfo: [{ num: 1 }],
      itemDefStr: '0:6:0',
    });
    expect(levelAfter('btn_add', 'btn_add', 'btn_add', 'btn_add')).toMatchObject({ itemDefStr: '0:7:0' });
  });

  it('sells items, or only passes the count to the panel that asked for it', () => {
    hold(PACK, 200);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK, operType: 1 });
    // Selling is not bound by the limit of 100 for using, so all 200 go into one request.
    press(Idx.BAG_USE_WND, 'btn_batchuse');
    expect(sent).toEqual([[SELL, { itemInfo: { itemId: PACK, num: 200 } }]]);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    const receiveCount = vi.fn();
    // Once a receiver is set, the button hands over the count and sends nothing. The proposed 100
    // less one gives 99, and `sent` still holds only the sale.
    PanelManage.inst.getPanelById(Idx.BAG_USE_WND)!.onCallback(null, receiveCount);
    press(Idx.BAG_USE_WND, 'btn_reduce', 'btn_use');
    expect([receiveCount.mock.calls, sent.length]).toEqual([[[{ itemID: PACK, itemValue: 99 }]], 1]);
  });

  it('shows where to get an item that the player does not have', () => {
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    expect([isShown(Idx.BAG_USE_WND), isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([false, true]);
  });
});

// One merge takes 10 pieces, as the data of PIECES says, so 25 pieces give two merges and leave 5.
// With 7 no merge is possible: nothing is sent, and the panel that shows where to get the item
// opens instead.
it.each([
  [30, 30],
  [25, 20],
  [7, 0],
])('merges as many of %i pieces as possible', (held, used) => {
  hold(PIECES, held);
  openPanel(Idx.BAG_MERGE_WND, { tab: PIECES });
  // Asking for ten more goes beyond what the held pieces allow, so this also tests the upper
  // limit.
  press(Idx.BAG_MERGE_WND, 'btn_add_ten', 'btn_combine');
  expect([uses()[0]?.itemInfo[0].num ?? 0, isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([used, used === 0]);
});

it('opens boxes with the chosen rewards; where there are several boxes, each needs a choice', () => {
  hold(LETTER, 1);
  hold(SUPPLIES, 3);
  openPanel(Idx.BAG_USE_SELECT_WND, { itemID: LETTER });
  // With a single box this button skips its question, and the first reward is already selected, so
  // "3:1:5" is sent at once.
  press(Idx.BAG_USE_SELECT_WND, 'btn_batchuse');
  openPanel(Idx.BAG_USE_SELECTMORE_WND, { itemID: SUPPLIES });
  press(Idx.BAG_USE_SELECTMORE_WND, 'btn_use');
  // Nothing was chosen for SUPPLIES, so there is one message, and the only use so far is that of
  // LETTER.
  expect([prompted, uses().length]).toEqual([[[110131]], 1]);
  // Sends the event with the row that was tapped, as a tap on the list would.
  const pick = (name: string, index: number) => {
    const row = childAt(viewOf(Idx.BAG_USE_SELECTMORE_WND), `com_item/${name}`) as UiList;
    row.event('clickitem', [row.rowAt(index)]);
  };
  // The second box gets its choice before the first. The request still lists the rewards in the
  // order of the boxes: "3:2:5" from the first, then "3:4:1" from the second.
  pick('lst_item1', 1);
  pick('lst_choose1', 0);
  pick('lst_item1', 0);
  pick('lst_choose1', 1);
  // Three boxes are held and proposed, so one click on the button leaves 2.
  press(Idx.BAG_USE_SELECTMORE_WND, 'btn_reduce', 'btn_use');
  expect(uses()).toMatchObject([
    { itemDefStr: '3:1:5' },
    { itemInfo: [{ itemId: SUPPLIES, num: 2 }], itemDefStr: '3:2:5,3:4:1' },
  ]);
});

it('lists for an exchange the souls that the player owns, and all that he can receive', () => {
  const a = PACK;
  const b = HYMN;
  const c = LETTER;
  const d = HORN;
  const heroes = [
    [a, 4],
    [b, 4],
    [c, 4],
    [d, 3],
  ].map(([needSoul, potential]) => ({ needSoul, potential }));
  // The list of heroes is replaced by four entries, of which the last has potential 3 and so does
  // not fit a rule for grade 4.
  Object.assign(ManageBasis.classes, { HeroLogic: { getAllSeeHero: () => heroes } });
  hold(a, 7);
  hold(b, 25);
  const rule = exchangeRule(partOf({ data: '0,0,4,10' }));
  // A listed count goes no higher than the 10 that the exchange needs: 25 held souls show as 10,
  // while 7 show as 7. The soul with enough comes first, and LETTER is absent because none are
  // held.
  expect(exchangeChoices(rule, true, '')).toEqual([`3:${b}:10`, `3:${a}:7`]);
  // On the receiving side each entry shows the full 10, whether or not the player owns such souls.
  // The soul chosen on the other side is left out.
  expect(exchangeChoices(rule, false, `3:${b}:10`)).toEqual([`3:${a}:10`, `3:${c}:10`]);
});

it('offers only souls of troop types with the required quality for an exchange of such souls', () => {
  Object.assign(ManageBasis.classes, {
    CampData: { inst: { getCampAllCanSee: () => TemplateReader.getTemplateArray('Army') } },
  });
  for (const soul of [PACK, LETTER]) hold(soul, 7);
  // Compared with the rule for heroes above, the second number is 1, which selects troops. Quality
  // 3 and a count of 5 follow.
  const rule = exchangeRule(partOf({ data: '0,1,3,5' }));
  // LETTER is held in the same number but belongs to quality 4, so it is missing. HYMN can be
  // received although none are held.
  expect(exchangeChoices(rule, true, '')).toEqual([`3:${PACK}:5`]);
  expect(exchangeChoices(rule, false, `3:${PACK}:5`)).toEqual([`3:${HYMN}:5`]);
});

describe('the page of the bag', () => {
  let page: BagUI;
  // A function and not a value, because each test gets a new page.
  const view = () => page.m_comBase;
  const list = () => childAt(view(), 'lst_item') as UiList;

  beforeEach(() => {
    page = new BagUI();
    hold(PACK, 2);
    hold(HYMN, 2);
    hold(PIECES, 10);
  });

  it('keeps the selection on the same item, and goes back to the first when that is gone', () => {
    page.onDisplay();
    const names = () => childAt(view(), 'comEquip/text_item').text;
    expect(names()).toBe(`item ${PIECES}`);
    // Nine pieces are too few for a merge of 10, and their row now stands last of three, at index
    // 2. The selection has to move with the item and not stay at its old index.
    hold(PIECES, 9);
    page.update();
    expect([names(), list().selectedIndex]).toEqual([`item ${PIECES}`, 2]);
    hold(PIECES, 0);
    page.update();
    expect(list().selectedIndex).toBe(0);
    page.onHide();
  });

  it('takes a tap on a button as soon as the first item arrives', () => {
    // The setup has filled the bag, so it is emptied again to open the page with no rows. The
    // button must then work for the new item without a tap on its row.
    BagData.clearData();
    page.onDisplay();
    hold(PACK, 1);
    page.update();
    childAt(view(), 'comEquip/btn_left').dispatch('click');
    expect(uses()).toHaveLength(1);
    page.onHide();
  });

  it('selects the piece that the caller requests', () => {
    hold(SWORD, 1, 71);
    hold(GREAT_SWORD, 1, 72);
    page.onDisplay({ tab: 3, focusUid: 71 });
    // The page first opens with row 0 selected. The requested piece is selected only after the
    // clock has moved on, and it stands at index 1, behind the sword of higher quality.
    expect([pageOf(view(), 'c_equipTab'), list().selectedIndex]).toEqual([1, 0]);
    world.advance(50);
    expect(list().selectedIndex).toBe(1);
    page.onHide();
  });

  it('opens again after a tab with more items', () => {
    // Forty swords are followed by a tab with three items, so the list has to shrink when the page
    // opens again.
    for (let uid = 71; uid < 111; uid++) hold(SWORD, 1, uid);
    page.onDisplay({ tab: 3 });
    page.onHide();
    page.onDisplay();
    expect([pageOf(view(), 'c_equipTab'), list().numItems]).toEqual([0, 3]);
    page.onHide();
  });

  it('keeps its scroll position when items arrive and when the player returns to it', () => {
    // A hundred pieces make the list long enough to scroll to 300.
    for (let uid = 71; uid < 171; uid++) hold(SWORD, 1, uid);
    page.onDisplay({ tab: 3 });
    const pane = list().scrollPane!;
    pane.posY = 300;
    hold(PACK, 3);
    page.update();
    expect(pane.posY).toBe(300);
    page.onHide();
    // The flag is shared by all components, so it is set only around this one call. Without it, as
    // in the last opening below, the page starts on its first tab at the top.
    ComponentBasis.isReturn = true;
    page.onDisplay(Object.assign(new TempleInfoData(), { isPanelBack: true }));
    ComponentBasis.isReturn = false;
    expect([pageOf(view(), 'c_equipTab'), pane.posY]).toEqual([1, 300]);
    page.onHide();
    page.onDisplay();
    expect([pageOf(view(), 'c_equipTab'), pane.posY]).toEqual([0, 0]);
    page.onHide();
  });

  it('dismantles a good piece only after the player has confirmed', () => {
    hold(SWORD, 1, 71);
    hold(GREAT_SWORD, 1, 72);
    // The sword of quality 3 is sent at once. The one of quality 4 waits for the answer, so only
    // 71 has been taken at first.
    page.onClickResolveEquip(71);
    page.onClickResolveEquip(72);
    const taken = () => sent.map(([, body]) => (body as { equipUid: number }).equipUid);
    expect(taken()).toEqual([71]);
    // The clock has to move on before the question can be found among the shown boxes.
    world.advance(50);
    const [box] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
    box.com.getChild('butn_ok_ltx').dispatch('click');
    expect(taken()).toEqual([71, 72]);
  });

  it('has no red dot for usable items after the player has closed it', () => {
    // Earlier tests have opened the page, so the flag and the stored time are set back. The check
    // that follows makes sure that the red dot is there to begin with.
    ManageBasis.CharData.m_isViewBagDlg = false;
    GameLocalStorage.setItem('BAG_RED_EVERYDAY_VIEWTIME', '0');
    expect(EquipData.inst.haveCanUse()).toBe(true);
    page.onDisplay();
    page.onHide();
    expect([
      EquipData.inst.haveCanUse(),
      GameLocalStorage.getItem('BAG_RED_EVERYDAY_VIEWTIME'),
      EquipData.inst.m_curSelectSuitId,
    ]).toEqual([false, '1700000000', 0]);
  });
});
