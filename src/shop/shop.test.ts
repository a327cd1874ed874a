import { recvShopBuyShopItemResp, sendShopBuyShopItemReq } from './recharge/purchases';
import { DAY, HOUR } from '../core/day';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import type { UiList } from '../engine/ui/UiList';
import type { World } from '../engine/testing/headless';
import type { UiComponent } from '../engine/ui/UiComponent';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { BagData } from '../items/BagData';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../ui/framework/testing/panels';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import '../ui/widgets/register';
import './register';
import { RechargeLogic } from './recharge/RechargeLogic';
import { ShopLogic } from './ShopLogic';
import { connection, sent } from '../core/testing/sentRequests';
import { partOf } from '../core/testing/partOf';

Object.assign(ManageBasis.classes, { LegionData });

const GOLD = D.RESOURCE_ID_GOLD;
const SILVER = 10002;
const MANUAL = 20078;
const { SHOP_TYPE_JI_SHI: MARKET, SHOP_TYPE_GEM: GEMS, SHOP_TYPE_ARMY: TROOPS, SHOP_TYPE_CROSS: CARAVAN } = D;
const DAILY = 1;
const SINGLE = 2;
const LATER = 3;
const TROOP_ROW = 4;
const SKIN = 5;
const BUY = Proto.API.ProtoShop_ShopBuyShopItemReq;

const fly = vi.fn();
let world: World;
let now = 100 * DAY + 10 * HOUR;

beforeAll(async () => {
  await loadPanelCode();
  const columns =
    'id type item cost discount timesall time timesd sell sort tab params factionLv factionShowLv userLv fblv';
  world = startPanels({
    Shop: table(
      columns,
      [DAILY, MARKET, `3:${MANUAL}:5`, `3:${SILVER}:50`, '-1', 0, 0, 10, 1, 2, 0, 0, 0, 0, 0, 0],
      [SINGLE, MARKET, `3:${MANUAL}:1`, `3:${SILVER}:80`, '-1', 0, 0, 0, 1, 1, 0, 0, 0, 0, 0, 0],
      [LATER, MARKET, `3:${MANUAL}:1`, `3:${SILVER}:80`, '-1', 0, 0, 0, 1, 3, 0, 0, 0, 0, 40, 0],
      [SKIN, GEMS, '14:301:1', `3:${SILVER}:50`, '-1', 0, 2, 0, 1, 1, 0, 0, 0, 0, 0, 0],
      [TROOP_ROW, TROOPS, '3:12101:1', `3:${SILVER}:50`, '-1', 0, 0, 0, 1, 1, 0, 0, 5, 0, 0, 0],
    ),
    Recharge: table('id type fun num money symbol icon rebateGold factiongift data googleStr iosStr', [
      9,
      2,
      D.RECHARGE_CARDTYPE_YK,
      30,
      300,
      '¥',
      '',
      0,
      '',
      '30:1',
      '',
      '',
    ]),
    ShopType: table(
      'type name des show refresh cost data sort res',
      [MARKET, 'Market', '', 1, 1, '10001:20:10:100', '', 1, 0],
      [GEMS, 'Gems', '', 1, -1, '', '11:0', 2, 0],
      [TROOPS, 'Troops', '', 0, -1, '', '22:0', 3, 0],
      [CARAVAN, 'Caravan', 'Leaves', 1, -1, '', '', 4, 0],
    ),
  });
  ManageBasis.CharData = CharData;
  Object.assign(ManageBasis.classes, { BagData });
  Object.assign(ManageBasis, {
    GameSocket: connection,
    PropertySLogic: { getTotalAttr: () => 0 },
    TweenEffect: { createGetItemEffect: fly },
    DataStatistics: { ShopUpload: () => {}, OpenPanel: () => {}, ClosePanel: () => {} },
  });
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => now);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => id !== FunctionManageIdx.GEM);
  vi.spyOn(HeroData, 'getActiveHeroNeedItem').mockReturnValue([MANUAL]);
});

beforeEach(() => {
  for (const id of [Idx.SHOP_DLG, Idx.SHOP_BUY_WND, Idx.COMMON_OBTAIN_DIALOG, Idx.RECHARGE_DLG, Idx.COMMON_MESSAGEBOX])
    ManageBasis.PanelManage.hidePanel(id);
  Requests.clearData();
  ShopLogic.inst.clearData();
  sent.length = 0;
  fly.mockClear();
  CharData.m_aryBaseAttr = { [GOLD]: 0, [SILVER]: 1000, [SysGameConfig.PLAYER_ATTR_LV]: 20 };
  ShopLogic.sendGetAllShopInfo();
  ShopLogic.recvShopGetShopInfoResp({
    shopGetShopInfo: [
      {
        type: MARKET,
        freeTimes: 0,
        costTimes: 9,
        cycle: 0n,
        tab: 0,
        PlayerShopItemInfo: [DAILY, SINGLE, LATER].map((shopId) => ({
          shopId,
          todayTimes: shopId === DAILY ? 7 : 0,
          historyTimes: 0,
          weekTimes: 0,
          status: 0,
        })),
      },
    ],
  });
  sent.length = 0;
});

const bought = (sequence: number, shopId: number, nowBuyTimes = 1) =>
  Requests._received(BUY, sequence, 1, () =>
    recvShopBuyShopItemResp({
      playerShopItemInfo: { shopId, todayTimes: 1, historyTimes: 1, weekTimes: 1, status: 1 },
      nowBuyTimes,
    }),
  );
const refused = (sequence: number) => Requests._received(BUY, sequence, 1304, () => {});

it('adds a free refresh for every reset hour since the last look, also overnight', () => {
  const updates = vi.fn();
  GameEventManager.on(GameEventType.SHOP_UPDATE, updates, updates);
  now += DAY - HOUR / 2;
  ShopLogic.onResetRefresh();
  expect([updates.mock.calls.length, ShopLogic.getRefreshFree(MARKET), ShopLogic.inst.m_nextResetTime]).toEqual([
    3,
    true,
    101 * DAY + 14 * HOUR,
  ]);
  ShopLogic.inst.m_lastResetTime = 0;
  now += DAY;
  ShopLogic.onResetRefresh();
  expect(updates).toHaveBeenCalledTimes(3);
  GameEventManager.offAllCaller(updates);
  expect([ShopLogic.getRefreshPrice(MARKET), ShopLogic.getRefreshPrice(GEMS)]).toEqual([
    { costItemID: GOLD, costItemValue: 100 },
    { costItemID: 0, costItemValue: 0 },
  ]);
});

it('knows fixed lists right after the login, and offers no refresh before its price is known', () => {
  ShopLogic.inst.clearData();
  ShopLogic.inst.receiveLogin();
  openPanel(Idx.SHOP_DLG, { tab: GEMS });
  const refresh = childAt(viewOf(Idx.SHOP_DLG), 'com_shop_item/btn_refresh');
  expect([ShopLogic.getShopData(GEMS).aryItem.length, refresh.effectivelyVisible]).toEqual([1, false]);
});

it.each([MARKET, CARAVAN])('calls shop %i empty only after the server has sent its goods', (type) => {
  ShopLogic.inst.clearData();
  ShopLogic.inst.receiveLogin();
  openPanel(Idx.SHOP_DLG, { tab: type });
  const notice = childAt(viewOf(Idx.SHOP_DLG), 'com_shop_item/com_empty');
  expect(notice.effectivelyVisible).toBe(false);
  const shop = { type, freeTimes: 0, costTimes: 0, cycle: BigInt(now + DAY), tab: 0, PlayerShopItemInfo: [] };
  ShopLogic.recvShopGetShopInfoResp({ shopGetShopInfo: [shop] });
  expect(notice.effectivelyVisible).toBe(true);
});

it('resets purchases that the server omits on a new day', () => {
  const gems = (PlayerShopItemInfo: object[]) =>
    Requests._received(Proto.API.ProtoShop_ShopGetShopInfoReq, sent.length, 1, () =>
      ShopLogic.recvShopGetShopInfoResp(partOf({ shopGetShopInfo: [{ type: GEMS, PlayerShopItemInfo }] })),
    );
  const left = () => ShopLogic.getShopData(GEMS).aryItem.map((item) => item.getCurTimes());
  ShopLogic.sendGetShopInfoByType(GEMS);
  gems([{ shopId: SKIN, todayTimes: 2, weekTimes: 2, historyTimes: 2, status: 0 }]);
  expect(left()).toEqual([0]);
  ShopLogic.sendGetAllShopInfo();
  gems([]);
  expect(left()).toEqual([2]);
});

it('bought goods fly to the bag; without a start, or after a refused purchase, a window shows the rewards', () => {
  const flight = { targetCom: null, dropComX: 5, dropComY: 6 };
  const purchase = { shopType: MARKET, shopId: DAILY, buyTimes: 2, flowerCard: 0 };
  sendShopBuyShopItemReq(purchase, flight);
  sendShopBuyShopItemReq(purchase, flight);
  expect(sent).toHaveLength(1);
  bought(1, DAILY, 2);
  expect([fly.mock.calls, isShown(Idx.COMMON_OBTAIN_DIALOG)]).toEqual([
    [[expect.objectContaining({ ...flight, data: `3:${MANUAL}:10` })]],
    false,
  ]);
  sendShopBuyShopItemReq(purchase, flight);
  refused(2);
  sendShopBuyShopItemReq(purchase);
  bought(3, DAILY);
  expect([fly.mock.calls.length, isShown(Idx.COMMON_OBTAIN_DIALOG)]).toEqual([1, true]);
});

it.each([
  ['the limit', 200, {}, ['+10'], '3'],
  ['the money', 120, {}, ['+10'], '2'],
  ['the cards, at their price', 100, { discount: 0.8, isPayCard: 1, maxNum: 2 }, ['+10'], '2'],
  ['the money, of which only the sum is rounded', 81, { discount: 0.81, isPayCard: 1 }, ['+10'], '2'],
  ['never less than one', 200, {}, ['+10', '-10'], '1'],
  ['nothing when nothing is left', 200, { buyNum: 10 }, ['+1', '-1'], '0'],
  [
    'what may be used at once',
    100_000,
    { type: 1 },
    ['+10', '+10', '+10', '+10', '+10', '+10', '+10', '+10', '+10', '+10', '+10'],
    '100',
  ],
  ['nothing to use without money', 0, { type: 1 }, ['+1'], '0'],
])('a count goes up to %s', (_what, money, fields, taps, count) => {
  CharData.m_aryBaseAttr[SILVER] = money;
  openPanel(Idx.SHOP_BUY_WND, { shopId: DAILY, shopType: MARKET, buyNum: 7, ...fields });
  const dialog = ManageBasis.PanelManage.getPanelById(Idx.SHOP_BUY_WND)!;
  for (const tap of taps.map(Number)) {
    if (tap > 0) dialog.onClickAdd(tap);
    else dialog.onClickLessen(-tap);
  }
  expect(childAt(viewOf(Idx.SHOP_BUY_WND), 'text_num').text).toBe(count);
  expect(childAt(viewOf(Idx.SHOP_BUY_WND), 'btn_Ok').enabled).toBe(count !== '0');
});

it('buys the selected count, or passes it to the caller', () => {
  const used = vi.fn();
  const open = (fields: object) => {
    openPanel(Idx.SHOP_BUY_WND, { shopId: DAILY, shopType: MARKET, buyNum: 7, ...fields });
    return ManageBasis.PanelManage.getPanelById(Idx.SHOP_BUY_WND)!;
  };
  const buying = open({ isPayCard: 1, discount: 0.8 });
  buying.onClickAdd(1);
  buying.onClickOK();
  expect(sent).toEqual([[BUY, { shopType: MARKET, shopId: DAILY, buyTimes: 2, flowerCard: 1 }]]);
  const using = open({ type: 1, onCallbackOK: Callback.of(null, used) });
  using.onClickOK();
  expect([used.mock.calls.length, sent.length]).toEqual([1, 1]);
});

it('names heroes and troop types that it sells, too', () => {
  openPanel(Idx.SHOP_BUY_WND, { shopId: SKIN, shopType: GEMS });
  expect(childAt(viewOf(Idx.SHOP_BUY_WND), 'text_name').text).toBe('Leandros in Bronze');
});

it("lists the goods of the player's level in order; buys one at once, several after a question", () => {
  openPanel(Idx.SHOP_DLG, { tab: GEMS });
  world.advance(50);
  const view = viewOf(Idx.SHOP_DLG);
  const goods = childAt(view, 'com_shop_item');
  const row = (index: number) => rowOf(goods, 'lst_item', index);
  expect([
    childAt(view, 'com_dialog/title').text,
    childAt<UiList>(goods, 'lst_item').numItems,
    childAt(row(1), 'text_time').text,
  ]).toEqual(['Market', 2, 'Left today: 3']);
  childAt(row(0), 'btn_OK').dispatch('click');
  expect(sent).toEqual([[BUY, { shopType: MARKET, shopId: SINGLE, buyTimes: 1, flowerCard: 0 }]]);
  bought(1, SINGLE);
  expect([pageOf(row(0), 'c2'), childAt(row(0), 'btn_OK').enabled, fly.mock.calls.length]).toEqual([1, false, 1]);
  childAt(row(1), 'btn_OK').dispatch('click');
  expect([isShown(Idx.SHOP_BUY_WND), sent.length]).toEqual([true, 1]);
});

it('reminds the player of discount cards once, and lowers the price with them', () => {
  vi.spyOn(ActivityLogic.inst, 'getDataByPanelID').mockReturnValue(partOf({ activityId: 1 }));
  vi.spyOn(ActivityLogic.inst, 'isStart').mockReturnValue(true);
  const cards = vi
    .spyOn(BagData.inst, 'getItemNum')
    .mockImplementation((id) => Number(Number(id) === D.RESOURCE_ID_PAY_CARD));
  openPanel(Idx.SHOP_DLG, {});
  const view = viewOf(Idx.SHOP_DLG);
  const cell = () => rowOf(childAt(view, 'com_shop_item'), 'lst_item', 0);
  const buy = () => childAt(cell(), 'btn_OK').dispatch('click');
  const ask = vi.spyOn(ManageBasis.PanelManage, 'showPanel');
  const question = () => ask.mock.lastCall![1] as MessageBoxData;
  buy();
  expect([sent, question().content]).toEqual([[], expect.stringContaining('8/10 of the price: 64')]);
  question().cancelHandler!.run();
  buy();
  expect(sent.pop()).toEqual([BUY, { shopType: MARKET, shopId: SINGLE, buyTimes: 1, flowerCard: 0 }]);
  ShopLogic.inst.PayCardTips = true;
  Requests.clearData();
  buy();
  question().okHandler!.run();
  expect([
    sent,
    childAt(cell(), 'com_money_value/title').text,
    childAt(cell(), 'com_discount_value/title').text,
  ]).toEqual([[[BUY, { shopType: MARKET, shopId: SINGLE, buyTimes: 1, flowerCard: 1 }]], '64', '80']);
  cards.mockReturnValue(0);
  buy();
  expect([sent.length, ask.mock.lastCall]).toEqual([
    1,
    [Idx.COMMON_ITEM_ACCESSPOPUP, expect.objectContaining({ itemID: D.RESOURCE_ID_PAY_CARD }), null],
  ]);
  for (const spy of [ask, cards, ActivityLogic.inst.getDataByPanelID, ActivityLogic.inst.isStart])
    (spy as { mockRestore(): void }).mockRestore();
});

it('shows the fragments that a troop type needs, until it has its last star', () => {
  const item = ShopLogic.getShopData(TROOPS).aryItem[0];
  expect([
    item.getCurTimes(),
    ShopLogic.getHaveShopItem(TROOPS, 12101),
    ShopLogic.getHaveShopItem(TROOPS, 1),
    ShopLogic.getHaveShopItem(MARKET, MANUAL),
  ]).toEqual([0, 5, -1, 0]);
  openPanel(Idx.ARMY_SHOP, {});
  const cell = () => rowOf(viewOf(Idx.ARMY_SHOP), 'list_item', 0);
  const draw = () => {
    GameEventManager.event(GameEventType.SHOP_UPDATE);
    return [
      pageOf(cell(), 'c2'),
      childAt(cell(), 'txt_limited').text,
      childAt(cell(), 'bar_progress').visible && childAt(cell(), 'bar_progress').text,
      childAt(cell(), 'btn_OK').enabled,
    ];
  };
  expect(draw()).toEqual([2, 'Legion Lv. 5', false, false]);
  LegionData.inst.m_nLevel = 5;
  expect(draw()).toEqual([0, '', '0/10', true]);
  const troop = vi.spyOn(CampData.inst, 'getCamp').mockReturnValue(partOf({ islock: 1, star: 99 }));
  expect(draw()).toEqual([0, '', 'Highest star', false]);
  troop.mockRestore();
  LegionData.inst.m_nLevel = 0;
});

it('announces new goods of the caravan when they have arrived, not before', () => {
  const goodsUntil = (cycle: number) =>
    ShopLogic.recvShopGetShopInfoResp({
      shopGetShopInfo: [{ type: CARAVAN, freeTimes: 0, costTimes: 0, cycle, tab: 1, PlayerShopItemInfo: [] } as never],
    });
  const isAsked = () => isShown(Idx.SHOP_BUY_WND);
  const end = now + 5;
  goodsUntil(end);
  openPanel(Idx.SHOP_DLG, { tab: CARAVAN });
  openPanel(Idx.SHOP_BUY_WND, { shopId: DAILY, shopType: CARAVAN });
  now = end;
  GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
  goodsUntil(end);
  expect([sent.length, isAsked()]).toEqual([1, true]);
  goodsUntil(end + DAY);
  expect(isAsked()).toBe(false);
});

it.each([
  ['never bought', 0, 0, [false, false]],
  ['running', 1, 1, [true, true]],
  ['over', 3, -1, [false, false]],
])('a month card that is %s', (_what, count, daysLeft, state) => {
  const paid = vi.fn();
  GameEventManager.on(GameEventType.RECHARGE_UPDATA, paid, paid);
  RechargeLogic.recvRechargeInfo({
    infos: [{ id: 9, count, expire: BigInt(Math.floor(CharData.time) + daysLeft * DAY) }],
    firstWeek: 0,
    firstWeekTime: 0n,
  });
  expect([RechargeLogic.isMonthCard(), RechargeLogic.judgeCardValid(), RechargeLogic.getRechargeTimes(9)]).toEqual([
    ...state,
    count,
  ]);
  // Earlier purchases must not close the payment page of a new one.
  expect(paid).not.toHaveBeenCalled();
  RechargeLogic.clearData();
  expect([RechargeLogic.getRechargeData(2), RechargeLogic.getRechargeTimes(9)]).toEqual([[], 0]);
});

it('reports an order to the analytics when it is placed, and once when it is paid', () => {
  const reports = { ChargeRequest: vi.fn(), ChargeSuccess: vi.fn(), BuySuccessUpload: vi.fn() };
  const { DataStatistics, SdkProcess } = ManageBasis;
  Object.assign(ManageBasis, { DataStatistics: reports, SdkProcess: { Pay: vi.fn() } });
  const answer = (more: object) => RechargeLogic.recvRecharge({ params: [], ...more });
  const paid = { info: { id: 9, count: 1, expire: 0n } };
  answer({ params: ['order7', '9', 'Month card', '30', '300', '1', '', 'CNY'] });
  expect(reports.ChargeSuccess).not.toHaveBeenCalled();
  answer(paid);
  answer(paid);
  const order = [['order7', 'Month card', 30, 300, '1', 'CNY']];
  expect([reports.ChargeRequest.mock.calls, reports.ChargeSuccess.mock.calls]).toEqual([order, order]);
  Object.assign(ManageBasis, { DataStatistics, SdkProcess });
  RechargeLogic.clearData();
});

it.each([
  ['0:8,', false],
  ['yesterday', false],
  ['a:b:c', false],
  ['today', true],
])('remembers shops that the player has opened today: %s', (text, isKnown) => {
  GameLocalStorage.setItem(
    SysGameConfig.GAME_STORAGE_SHOP_RED_DOT,
    text === 'today' ? `${CharData.time}:${MARKET},` : text,
  );
  ShopLogic.getShopData(MARKET).refreshFreeNum = 1;
  expect(ShopLogic.isShowRedDot_ByType(MARKET)).toBe(!isKnown);
  expect(!!GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_SHOP_RED_DOT)).toBe(isKnown);
});

it('opens the requested VIP level; its gifts lead to the gold page until the level is reached', () => {
  openPanel(Idx.RECHARGE_DLG, { tab: 3, lv: 2 });
  world.advance(50);
  const view = viewOf(Idx.RECHARGE_DLG);
  const page = (childAt(view, 'Vip') as unknown as { m_comBase: UiComponent }).m_comBase;
  const level = () => childAt(page, 'VipInfo/text_vip').text;
  expect([pageOf(view, 'rechargeType'), level()]).toEqual([2, 'VIP 2']);
  sent.length = 0;
  childAt(page, 'VipInfo/com_free_bag/btn_free').dispatch('click');
  expect([sent, isShown(Idx.COMMON_MESSAGEBOX)]).toEqual([[], true]);
  GameEventManager.event(GameEventType.RECHARGE_VIP, 0);
  expect(pageOf(view, 'rechargeType')).toBe(0);
  GameEventManager.event(GameEventType.RECHARGE_VIP, 2);
  expect(level()).toBe('VIP 0');
  const rise = (vip: number) => {
    CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_VIPLV] = vip;
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
    world.advance(50);
  };
  rise(1);
  expect(level()).toBe('VIP 1');
  childAt(page, 'btn_font_btn').dispatch('click');
  rise(2);
  expect(level()).toBe('VIP 0');
});
