/*
 * Tests the inn and other tavern windows through the real panel code, with server replies passed
 * straight to the receiving functions. The panels start once, while the event, item counts,
 * recruit level and recorded requests are set again before each test. A test typically delivers a
 * reply, opens a panel, advances the simulated world so that pending work runs, clicks, and then
 * compares `sent` and the state of the widgets. The order matters: `sent` is emptied after opening
 * a panel wherever requests made on opening must not count.
 */
import { recvRecruitLevelReq } from './recruitLevelRequests';
import { PubData } from './PubData';
import { recvWishReq } from './wishes';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiLabel } from '../engine/ui/UiLabel';
import '../hero/register';
import { Proto } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { InnLogic } from './InnLogic';
import { PubLogic } from './PubLogic';
import { partOf } from '../core/testing/partOf';
import './register';
import '../player/testing/player';

const { API } = Proto;
const TOKEN = 20122;
const DRUM = 20125;
const GOLDEN_DRUM = 20126;
const INN = 53;
const WEAK = 1002;
const STRONG = 1016;

let world: World;
/**
 * The mocks below read this variable when they are called, so a test can close or open the inn by
 * assigning it, without mocking again.
 */
let event: object | null = null;
/**
 * Item counts by id. Tests change this object in place because the `getResValue` stub holds on to
 * it; an id without an entry counts as 0.
 */
const itemCounts: Record<number, number> = {};

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels(
    {},
    {
      getResValue: (id: number) => itemCounts[id] ?? 0,
      // The server time stays at 1000 even when `world.advance` runs, so times in replies are
      // compared with a fixed clock.
      getCurServerTime: () => 1000,
      time: 1000,
      ShowGoldInsufficientPopup: () => {},
    },
  );
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenEx').mockReturnValue(true);
  vi.spyOn(ActivityLogic.inst, 'getDataByDefineType').mockImplementation((type) =>
    type === INN ? partOf(event) : null,
  );
  // The id is converted before the comparison, so both 64 and '64' find the event.
  vi.spyOn(ActivityLogic.inst, 'getDataByDefineID').mockImplementation((id) =>
    Number(id) === 64 ? partOf(event) : null,
  );
  catchRequests();
});

// Closes panels and clears the logic before the new state arrives, so nothing carries over from
// the previous test. The event ends at 2000, after the fixed clock of 1000.
beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  PubLogic.inst.clearData();
  InnLogic.clearData();
  event = {
    activityId: 5,
    endTime: 2000,
    temActivityPlan: { level1: '' },
    temActivityDefine: { id: 64, name: 'Inn' },
    mapOtherInfo: {},
    aryGMReplace: [],
  };
  for (const id of Object.keys(itemCounts)) delete itemCounts[Number(id)];
  recvRecruitLevelReq({ level: 2, freeLevel: 1, paidLevel: 1, recruitCount: 12n });
  // Must follow the reply above, so that the flag is false whatever handling the reply did to it.
  PubData.current.isLevelUp = false;
  // Comes last to drop requests caused by the setup. The array is emptied in place because an
  // imported binding cannot be reassigned.
  sent.length = 0;
});

/**
 * Delivers an inn state in which the next free feast, at 5000, is still ahead. `more` is spread
 * last, so its fields replace the defaults.
 */
const receiveInn = (innHeroStr: string, more: object = {}) =>
  InnLogic.recvHeroGetInnInfoResp({
    innHeroStr,
    innFeteTimes: 0,
    freeTimes: 0,
    nextFreeTime: 5000,
    leftRefreshTimes: 1,
    refreshTimes: 0,
    ...more,
  });

// The prices follow `refreshPrice`: 5 * 10 + 10 * 2 + 30 = 100. 54 refreshes without locks reach
// the cap of 300 exactly, and 90 with one lock would give 490 but are capped.
it.each([
  [0, 0, 30],
  [10, 2, 100],
  [54, 0, 300],
  [50, 2, 300],
  [90, 1, 300],
])('after %i refreshes and with %i locks the next refresh costs %i', (refreshTimes, locks, price) => {
  // With two locks this builds "1002:1,1003:1,1004:0".
  receiveInn([0, 1, 2].map((i) => `${WEAK + i}:${i < locks ? 1 : 0}`).join(','), { refreshTimes });
  expect(InnLogic.getInnRefreshNeedGold()).toBe(price);
});

it('requests the state of the inn until it is open', () => {
  const open = event;
  event = null;
  InnLogic.receiveLogin();
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  expect(sent).toEqual([]);
  event = open;
  GameEventManager.event(GameEventType.PLAYER_LV_UPDATE);
  // Two events in a row, followed by a long wait, must still produce a single request.
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  world.advance(10_000);
  expect(sent).toEqual([[API.ProtoHero_HeroGetInnInfoReq, undefined]]);
});

// The limit is inclusive: a feast that becomes free at exactly the current time already counts as
// free.
it.each([
  [1001, false],
  [1000, true],
])('at 1000, a feast that is free from %i on has a red dot: %s', (nextFreeTime, calls) => {
  receiveInn('', { nextFreeTime });
  expect(InnLogic.isShowRedDot()).toBe(calls);
});

function openInn() {
  openPanel(Idx.PUB_DLG, { defineId: 64 } as never);
  world.advance(50);
  sent.length = 0;
  const page = PanelManage.inst.getPanelById(Idx.PUB_DLG)!.m_comPanel!.m_comBase;
  const press = (path: string) => {
    childAt(page, path).dispatch('click');
    world.advance(50);
  };
  return { page, press, refresh: childAt(page, 'btn_refresh') };
}

it('asks for confirmation before a strong hero is replaced; enables the button after a refusal and after the animation', () => {
  // The strong hero is not locked, so a refresh would lose him: the click must open the message
  // box and send nothing.
  receiveInn(`${WEAK}:1,${STRONG}:0,1005:0`);
  const { page, press, refresh } = openInn();
  press('btn_refresh');
  expect([sent, isShown(Idx.COMMON_MESSAGEBOX)]).toEqual([[], true]);
  receiveInn(`${WEAK}:1,${STRONG}:1,1005:0`);
  press('btn_refresh');
  expect([sent, refresh.enabled]).toEqual([
    [[API.ProtoHero_HeroRefreshInnHeroReq, { lockHeroDefIds: [WEAK, STRONG] }]],
    false,
  ]);
  // The failure carries the id of the refresh request, which is what lets the page enable its
  // button again.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [API.ProtoHero_HeroRefreshInnHeroReq, 3, undefined]);
  expect(refresh.enabled).toBe(true);
  press('btn_refresh');
  // Only the third hero differs from the previous state, 1003 instead of 1005. He starts invisible
  // while the locked first hero stays visible, and the button waits for the animation.
  InnLogic.recvHeroRefreshInnHeroResp({
    innHeroStr: `${WEAK}:1,${STRONG}:1,1003:0`,
    leftRefreshTimes: 0,
    refreshTimes: 0,
  });
  expect([
    childAt(page, 'com_hero_0/com_hero').alpha,
    childAt(page, 'com_hero_2/com_hero').alpha,
    refresh.enabled,
  ]).toEqual([1, 0, false]);
  world.advance(1000);
  expect([childAt(page, 'com_hero_2/com_hero').alpha, refresh.enabled]).toEqual([1, true]);
});

it('shows the rewards of the recruit level, and gives the paid one only for gold', () => {
  openPanel(Idx.PUB_FEED_BOX);
  world.advance(50);
  const box = viewOf(Idx.PUB_FEED_BOX);
  const state = () => [pageOf(box, 'c_state'), pageOf(box, 'c_type'), childAt(box, 'btn_buy2').enabled];
  expect(state()).toEqual([0, 0, true]);
  const player = ManageBasis.CharData as { gold: number };
  // One below the price: 249 gold must send nothing, while 250 is just enough.
  player.gold = 249;
  childAt(box, 'btn_buy2').dispatch('click');
  expect(sent).toEqual([]);
  player.gold = 250;
  childAt(box, 'btn_buy2').dispatch('click');
  expect(sent).toEqual([[API.ProtoPlayer_PlayerRecruitLevelRewardReq, { type: 2 }]]);
  // Both rewards are now taken up to level 2, so the buy button is disabled.
  recvRecruitLevelReq({ level: 2, freeLevel: 2, paidLevel: 2, recruitCount: 12n });
  expect([state(), childAt(box, 'text_des').text]).toEqual([[1, 0, false], expect.stringContaining('18')]);
  recvRecruitLevelReq({ level: 10, freeLevel: 10, paidLevel: 10, recruitCount: 900n });
  expect(state()).toEqual([2, 2, false]);
});

it('sells whole packs at the current price', () => {
  // The prices expected below are for whole packs, although the player already holds five tokens.
  itemCounts[TOKEN] = 5;
  openPanel(Idx.PUB_SHOP, { param: '0' });
  world.advance(50);
  const shop = viewOf(Idx.PUB_SHOP);
  const prices = () =>
    ['com_cost1', 'com_cost2', 'com_costno1', 'com_costno2'].map((name) => childAt<UiLabel>(shop, name).title);
  expect([prices(), pageOf(shop, 'c_first')]).toEqual([['x100', 'x1900', 'x200', 'x2000'], 1]);
  // A changed daily value ends the first-purchase discount: 100 and 1900 become the full prices
  // 200 and 2000.
  PubData.current.m_goldDayOneValue = 1;
  GameEventManager.event(GameEventType.PUB_UPDATE);
  expect([prices().slice(0, 2), pageOf(shop, 'c_first')]).toEqual([['x200', 'x2000'], 0]);
});

it('draws troops from the visible pool after its wishes are selected', () => {
  // Wishes are set for pool type 6 alone, so the pool shown first still lacks its own and a draw
  // there opens the wish window.
  recvWishReq({ type: 6, wishHeroStr: '0:101:0,1:105:0,2:109:0' });
  openPanel(Idx.PUB_DLG, { param: 'tab_1' });
  world.advance(50);
  const { m_comPanel: page } = PanelManage.inst.getPanelById(Idx.PUB_DLG)!;
  const press = (name: string) => {
    childAt(page!.m_comBase, name).dispatch('click');
    world.advance(400);
  };
  Object.assign(itemCounts, { [DRUM]: 1, [GOLDEN_DRUM]: 1 });
  sent.length = 0;
  press('btn_gold_buy');
  expect([sent, isShown(Idx.PUB_WISH)]).toEqual([[], true]);
  PanelManage.inst.hidePanel(Idx.PUB_WISH);
  press('btn_right');
  press('btn_right');
  press('btn_gold_buy');
  expect(sent).toEqual([[API.ProtoHero_HeroGoldOneRecruitReq, { type: 6 }]]);
  // One golden drum does not cover ten draws, so the access popup opens and the number of requests
  // stays at 1.
  press('btn_gold_buy_10');
  expect([sent.length, isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([1, true]);
});
