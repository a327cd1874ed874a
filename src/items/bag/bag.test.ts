import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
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
import { BagLogic } from '../BagLogic';
import { EquipData } from '../EquipData';
import { TempleInfoData } from '../../player/TempleInfoData';
import { BagUI } from './BagUI';
import { exchangeChoices, exchangeRule } from './exchange';
import { useItem } from './itemUse';
import './register';
import { DynastyLogic } from '../../court/DynastyLogic';
import '../../player/testing/player';

Object.assign(ManageBasis.classes, { DynastyLogic });

const said = vi.hoisted((): unknown[][] => []);
vi.mock('../../core/prompt', () => ({ prompt: (...text: unknown[]) => said.push(text) }));

const USE = Proto.API.ProtoItem_ItemUseItemReq;
const SELL = Proto.API.ProtoItem_ItemSellItemReq;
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

const hold = (itemId: number, num: number, equipUid = 0) =>
  BagData.inst.updateItem(
    Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId, num: BigInt(num), equipUid }),
  );
const press = (id: Idx, ...names: string[]) => names.forEach((name) => childAt(viewOf(id), name).dispatch('click'));
const count = (id: Idx) => childAt<UiInput>(viewOf(id), 'btn_input/title');
const uses = () =>
  sent
    .filter(([code]) => code === USE)
    .map(([, body]) => body as { itemInfo: { itemId: number; num: number }[]; itemDefStr?: string });

beforeAll(async () => {
  await loadPanelCode();
  const Item = table(
    'id name desc quality type funid level useLv useall panel pl_id pl_param btns price drop icon data',
    ...(
      [
        [PACK, 4, 3, 1, 0, '3:10003:500'],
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
      '3:10002:7',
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
  world = startPanels(
    {
      Item,
      ChooseBox: table('id item', [1, '3:1:5,3:2:5'], [2, '3:4:1']),
      HBuff: table('id gp functionID time', [11, 11, 0, 60], [12, 12, 0, 60], [31, 31, 50300, 60]),
    },
    { m_isViewBagDlg: false, getHeadId: 1001 },
  );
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
  sent.length = said.length = 0;
  legion = false;
  truce = 1;
});

describe('using an item', () => {
  it.each([
    ['several', PACK, 2, Idx.BAG_USE_WND],
    ['a choice', LETTER, 1, Idx.BAG_USE_SELECT_WND],
    ['several choices, of any type', SUPPLIES, 1, Idx.BAG_USE_SELECTMORE_WND],
    ['an exchange', TRADER, 1, Idx.BAG_ITEM_EXCHANGE],
    ['a level to choose', HORN, 1, Idx.BAG_USE_WND],
    ['a window of its own before all else', EDICT, 1, Idx.COMMON_DESCRIPTIONWINDOW],
  ])('asks first: %s', (_, item, held, panel) => {
    hold(item, held);
    useItem(item, () => undefined);
    expect([isShown(panel), uses()]).toEqual([true, []]);
  });

  it('needs no question for the only one', () => {
    hold(PACK, 1);
    useItem(PACK, () => undefined);
    expect(uses()).toMatchObject([{ itemInfo: [{ itemId: PACK, num: 1 }] }]);
  });

  it('hires no builders when nothing is left to build', () => {
    const spies = [vi.spyOn(BagLogic, 'isBuildAutoCreateItem'), vi.spyOn(BuildData.instance, 'isAllMaxLevel')];
    for (const spy of spies) spy.mockReturnValue(true);
    hold(PACK, 1);
    useItem(PACK, () => undefined);
    hold(PACK, 2);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    press(Idx.BAG_USE_WND, 'btn_use');
    for (const spy of spies) spy.mockRestore();
    expect([said.length, uses()]).toEqual([2, []]);
  });

  it('says what stands in the way, the level first', () => {
    for (const item of [HYMN, WAR_HYMN, LEGION_HYMN]) hold(item, 1);
    const refusal = (item: number) => {
      said.length = 0;
      useItem(item, () => undefined);
      return said[0]?.[0];
    };
    expect(refusal(LEGION_HYMN)).toBe(105559);
    truce = 0;
    expect(refusal(WAR_HYMN)).toBe(110098);
    HBuffLogic.getNewData({ 12: -1 });
    expect(refusal(HYMN)).toBe(110102);
    expect(uses()).toEqual([]);
  });
});

describe('the window for a count', () => {
  it.each([
    ['as many as one use may take', PACK, 250, {}, '100'],
    ['as many as cover a waiting time', HOURGLASS, 10, { needValue: 1000 }, '4'],
    ['as many as cover a need, if there are', PACK, 2, { needValue: 1200 }, '2'],
  ])('proposes %s, and no more', (_, itemID, held, fields, proposed) => {
    hold(itemID, held);
    openPanel(Idx.BAG_USE_WND, { itemID, ...fields });
    expect(count(Idx.BAG_USE_WND).text).toBe(proposed);
    count(Idx.BAG_USE_WND).write('300');
    expect(count(Idx.BAG_USE_WND).text).toBe(proposed);
    count(Idx.BAG_USE_WND).write('');
    press(Idx.BAG_USE_WND, 'btn_use');
    expect([uses()[0].itemInfo[0].num, isShown(Idx.BAG_USE_WND)]).toEqual([1, false]);
  });

  it('takes ten away down to one', () => {
    hold(PACK, 20);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    count(Idx.BAG_USE_WND).write('3');
    press(Idx.BAG_USE_WND, 'btn_reduce_ten', 'btn_use');
    expect(uses()[0].itemInfo[0].num).toBe(1);
  });

  it('uses one at a level, up to the first that the player has not beaten', () => {
    const levelAfter = (...names: string[]) => {
      hold(HORN, 5);
      openPanel(Idx.BAG_USE_WND, { itemID: HORN, operType: 6 });
      press(Idx.BAG_USE_WND, ...names, 'btn_use');
      return uses().at(-1);
    };
    CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_HUNTWILDLV] = 6;
    expect(levelAfter('btn_add_ten', 'btn_add', 'btn_reduce')).toMatchObject({
      itemInfo: [{ num: 1 }],
      itemDefStr: '0:6:0',
    });
    expect(levelAfter('btn_add', 'btn_add', 'btn_add', 'btn_add')).toMatchObject({ itemDefStr: '0:7:0' });
  });

  it('sells, or only tells the count to who asked for it', () => {
    hold(PACK, 200);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK, operType: 1 });
    press(Idx.BAG_USE_WND, 'btn_batchuse');
    expect(sent).toEqual([[SELL, { itemInfo: { itemId: PACK, num: 200 } }]]);
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    const told = vi.fn();
    PanelManage.inst.getPanelById(Idx.BAG_USE_WND)!.onCallback(null, told);
    press(Idx.BAG_USE_WND, 'btn_reduce', 'btn_use');
    expect([told.mock.calls, sent.length]).toEqual([[[{ itemID: PACK, itemValue: 99 }]], 1]);
  });

  it('leads to the sources of what is not held', () => {
    openPanel(Idx.BAG_USE_WND, { itemID: PACK });
    expect([isShown(Idx.BAG_USE_WND), isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([false, true]);
  });
});

it.each([
  [30, 30],
  [25, 20],
  [7, 0],
])('merges what %i pieces allow', (held, used) => {
  hold(PIECES, held);
  openPanel(Idx.BAG_MERGE_WND, { tab: PIECES });
  press(Idx.BAG_MERGE_WND, 'btn_add_ten', 'btn_combine');
  expect([uses()[0]?.itemInfo[0].num ?? 0, isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([used, used === 0]);
});

it('opens boxes with what is chosen: the first entry to begin with, one of every box', () => {
  hold(LETTER, 1);
  hold(SUPPLIES, 3);
  openPanel(Idx.BAG_USE_SELECT_WND, { itemID: LETTER });
  press(Idx.BAG_USE_SELECT_WND, 'btn_batchuse');
  openPanel(Idx.BAG_USE_SELECTMORE_WND, { itemID: SUPPLIES });
  press(Idx.BAG_USE_SELECTMORE_WND, 'btn_use');
  expect([said, uses().length]).toEqual([[[110131]], 1]);
  const pick = (name: string, index: number) => {
    const row = childAt(viewOf(Idx.BAG_USE_SELECTMORE_WND), `com_item/${name}`) as UiList;
    row.event('clickitem', [row.rowAt(index)]);
  };
  pick('lst_item1', 1);
  pick('lst_choose1', 0);
  pick('lst_item1', 0);
  pick('lst_choose1', 1);
  press(Idx.BAG_USE_SELECTMORE_WND, 'btn_reduce', 'btn_use');
  expect(uses()).toMatchObject([
    { itemDefStr: '3:1:5' },
    { itemInfo: [{ itemId: SUPPLIES, num: 2 }], itemDefStr: '3:2:5,3:4:1' },
  ]);
});

it('offers for an exchange what the player can give, and all that he can get', () => {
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
  Object.assign(ManageBasis.classes, { HeroLogic: { getAllSeeHero: () => heroes } });
  hold(a, 7);
  hold(b, 25);
  const rule = exchangeRule({ data: '0,0,4,10' } as never);
  expect(exchangeChoices(rule, true, '')).toEqual([`3:${b}:10`, `3:${a}:7`]);
  expect(exchangeChoices(rule, false, `3:${b}:10`)).toEqual([`3:${a}:10`, `3:${c}:10`]);
});

describe('the page of the bag', () => {
  let page: BagUI;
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
    hold(PIECES, 9);
    page.update();
    expect([names(), list().selectedIndex]).toEqual([`item ${PIECES}`, 2]);
    hold(PIECES, 0);
    page.update();
    expect(list().selectedIndex).toBe(0);
    page.onHide();
  });

  it('opens on a piece that it is asked for', () => {
    hold(SWORD, 1, 71);
    hold(GREAT_SWORD, 1, 72);
    page.onDisplay({ tab: 3, focusUid: 71 });
    expect([pageOf(view(), 'c_equipTab'), list().selectedIndex]).toEqual([1, 0]);
    world.advance(50);
    expect(list().selectedIndex).toBe(1);
    page.onHide();
  });

  it('opens again after a tab that held more', () => {
    for (let uid = 71; uid < 111; uid++) hold(SWORD, 1, uid);
    page.onDisplay({ tab: 3 });
    page.onHide();
    page.onDisplay();
    expect([pageOf(view(), 'c_equipTab'), list().numItems]).toEqual([0, 3]);
    page.onHide();
  });

  it('stays where the player has scrolled it while things arrive, and when he comes back', () => {
    for (let uid = 71; uid < 171; uid++) hold(SWORD, 1, uid);
    page.onDisplay({ tab: 3 });
    const pane = list().scrollPane!;
    pane.posY = 300;
    hold(PACK, 3);
    page.update();
    expect(pane.posY).toBe(300);
    page.onHide();
    ComponentBasis.isReturn = true;
    page.onDisplay(Object.assign(new TempleInfoData(), { isPanelBack: true }));
    ComponentBasis.isReturn = false;
    expect([pageOf(view(), 'c_equipTab'), pane.posY]).toEqual([1, 300]);
    page.onHide();
    page.onDisplay();
    expect([pageOf(view(), 'c_equipTab'), pane.posY]).toEqual([0, 0]);
    page.onHide();
  });

  it('dismantles a good piece only when the player says so', () => {
    hold(SWORD, 1, 71);
    hold(GREAT_SWORD, 1, 72);
    page.onClickResolveEquip(71);
    page.onClickResolveEquip(72);
    const taken = () => sent.map(([, body]) => (body as { equipUid: number }).equipUid);
    expect(taken()).toEqual([71]);
    world.advance(50);
    const [box] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
    box.com.getChild('butn_ok_ltx').dispatch('click');
    expect(taken()).toEqual([71, 72]);
  });

  it('stops calling for a look once the player has left it', () => {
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
