/*
 * Runs the tavern's windows and replies together in a headless world. `Requests.send` is replaced
 * by a recorder, so a test acts as the server: it starts a draw or taps a button, looks at `sent`,
 * and passes a reply to the receiving function. `Requests.answered` tells that function which
 * request the reply belongs to, and has to be set before the call and cleared after it. Windows
 * and animations move on only through `world.advance`. Before each test the windows, the recruit
 * data, the item counts and the recorded requests are reset.
 */
import { recvHeroGoldOneRecruitResp, recvHeroGoldTenRecruitResp } from './drawReplies';
import { recvRecruitLevelReq, sendRecruitLevelReq } from './recruitLevelRequests';
import { getOpenWishPosNumber, getWishHero, getWishHeroStates, recvWishReq } from './wishes';
import { isOpenPubWish } from './missingWishes';
import { PubData } from './PubData';
import '../hero/register';
import '../ui/widgets/register';
import './register';
import '../player/testing/player';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import type { World } from '../engine/testing/headless';
import { decode, Proto } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import type { Drawn } from './drawnReward';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { PubTab } from './PubTab';
import { LegionData } from '../legion/LegionData';
import { WorldMapData } from '../worldmap/WorldMapData';
import { ManageBasis } from '../core/ManageBasis';
import { partOf } from '../core/testing/partOf';
import { HeroId, ItemId } from '../core/testing/ids';

Object.assign(ManageBasis.classes, { LegionData, WorldMapData });

const { API } = Proto;
const WINE = 20121;
const TOKEN = 20122;
const TROOP_TOKEN = 20125;
const ONE = API.ProtoHero_HeroGoldOneRecruitReq;
const TEN = API.ProtoHero_HeroGoldTenRecruitReq;
const BOOK: Drawn = { itemType: 3, itemId: ItemId.FIELD_MANUAL, itemNum: 3, owned: 0 };
/**
 * Type 4 is a hero or troop type, so its animation opens `COMMON_HERO_SHOW`, which a book does
 * not.
 */
const VARRO: Drawn = { itemType: 4, itemId: 1005, itemNum: 1, owned: 0 };

let world: World;
/**
 * What the player owns, by item id; an absent id counts as 0. The world reads this object on each
 * query, so tests change it in place.
 */
const itemCounts: Record<number, number> = {};
const sent: { code: number; body: unknown; context: unknown }[] = [];
const sentCodes = () => sent.map(({ code }) => code);

// The clock of the server stands at 1000. Times in the tests are relative to it: 900 is past, 2000
// and 5000 are still to come.
beforeAll(async () => {
  await loadPanelCode();
  world = startPanels(
    {},
    { getResValue: (id: number) => itemCounts[id] ?? 0, getCurServerTime: () => 1000, time: 1000 },
  );
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // Records the request instead of sending it. The new length is above 0, so the caller is told
  // that sending succeeded.
  vi.spyOn(Requests, 'send').mockImplementation(
    (code, body, options) => sent.push({ code, body, context: options?.context }) > 0,
  );
});

/**
 * Delivers the state of the pools. Decoding zero bytes gives a message with default values. Both
 * recovery times lie ahead of the clock, so no draw is free unless `totals` says otherwise.
 */
function informed(totals: object = {}): void {
  const reply = {
    ...decode('ProtoHero.HeroGetRecruitInfoResp', new Uint8Array()),
    oneGoldRecoverTimestamp: 5000n,
    recruitRecoverTimestamp: 5000n,
    ...totals,
  };
  PubLogic.recvRecruitInfo(reply);
}

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  PubLogic.inst.clearData();
  for (const id of Object.keys(itemCounts)) delete itemCounts[Number(id)];
  // With the animation skipped, the tests that wait for `PUB_SHOW` would not see it.
  GameLocalStorage.setJSON(SKIP_SHOW, false);
  informed();
  // Comes last, so that requests caused by the setup are not counted. The array is emptied rather
  // than replaced because the recorder holds on to it.
  sent.length = 0;
});

/** Receives the reply to the last draw. */
function answer(name: 'HeroGoldOneRecruitResp' | 'HeroGoldTenRecruitResp', fields: object): void {
  const reply = { ...decode(`ProtoHero.${name}`, new Uint8Array()), type: 1, ...fields } as never;
  // Takes the context of the latest request, so a test with several open draws must arrange `sent`
  // first.
  Requests.answered = sent.at(-1)?.context;
  if (name === 'HeroGoldOneRecruitResp') recvHeroGoldOneRecruitResp(reply);
  else recvHeroGoldTenRecruitResp(reply);
  // Otherwise a later message that nobody asked for would pass as the reply to this draw.
  Requests.answered = undefined;
  world.advance(50);
}

// Columns: pool, one draw (0) or ten (1), items owned, pool state, expected requests, expected
// window (0 for none). A recovery time of 900 is past at 1000 and makes one draw free. Ten draws
// ignore it, so nine tokens lead to the shop. A common draw needs 5 wine, hence 4 are too few.
it.each([
  ['a covered draw', PubTab.Senior, 0, { [TOKEN]: 1 }, {}, [ONE], 0],
  ['ten covered draws', PubTab.Senior, 1, { [TOKEN]: 10 }, {}, [TEN], 0],
  ['a free draw', PubTab.Senior, 0, {}, { oneGoldRecoverTimestamp: 900n }, [ONE], 0],
  [
    'ten draws, which are never free',
    PubTab.Senior,
    1,
    { [TOKEN]: 9 },
    { oneGoldRecoverTimestamp: 900n },
    [],
    Idx.PUB_SHOP,
  ],
  ['a common draw', PubTab.Normal, 0, { [WINE]: 5 }, {}, [API.ProtoHero_HeroGetGenRecruitReq], 0],
  ['common draws without wine', PubTab.Normal, 0, { [WINE]: 4 }, {}, [], Idx.COMMON_ITEM_ACCESSPOPUP],
  ['troops without drums', PubTab.Army_Normal, 0, { [TROOP_TOKEN]: 0 }, {}, [], Idx.COMMON_ITEM_ACCESSPOPUP],
])('sends the request, or shows where to get missing items: %s', (_what, tab, buyType, items, state, codes, panel) => {
  // No window really opens; the call is only recorded, and its first argument is the id that the
  // table expects.
  const opened = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
  const known = vi.spyOn(PanelManage.inst, 'getPanelUIParam').mockReturnValue(new ComPublicData());
  Object.assign(itemCounts, items);
  informed(state);
  sent.length = 0;
  expect(PubLogic.onBuyMB(tab, buyType)).toBe(codes.length > 0);
  expect([sentCodes(), opened.mock.calls[0]?.[0] ?? 0]).toEqual([codes, panel]);
  // Spies outlive a test, and later tests need the real windows.
  for (const mock of [opened, known]) mock.mockRestore();
});

it('a draw changes only its own pool, and gives its own bonus', () => {
  const opened = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
  itemCounts[TOKEN] = 10;
  PubLogic.onBuyMB(PubTab.Senior, 1);
  itemCounts[TROOP_TOKEN] = 10;
  PubLogic.onBuyMB(PubTab.Army_Normal, 1);
  // Answers the troop draw, the last one sent. The reply also carries 77 as the senior total,
  // which must not reach the senior pool: its count stays 0.
  answer('HeroGoldTenRecruitResp', {
    type: 6,
    rewardInfo: [BOOK],
    goldRecruitTotalTimes: 77,
    goldCommArmyRecruitTotalTimes: 10,
  });
  const data = PubData.current;
  expect([PubTab.Senior, PubTab.Army_Normal].map((tab) => data.getRecruitTotalValue(tab))).toEqual([0, 10]);
  expect(opened.mock.calls.at(-1)?.[1]).toMatchObject({ gift: [`3:${ItemId.FOOD}:5000`] });
  // Removes the troop request so that `answer` takes the context of the senior draw, which is
  // still open.
  sent.pop();
  answer('HeroGoldTenRecruitResp', { rewardInfo: [BOOK], goldRecruitTotalTimes: 10, extraRewardStr: '3:10001:5' });
  expect(opened.mock.calls.at(-1)?.[1]).toMatchObject({ gift: [`3:${ItemId.SILVER}:10000`, `3:${ItemId.GOLD}:5`] });
  opened.mockRestore();
});

it('asks for missing wishes before a draw, without changing the saved ones', () => {
  recvWishReq({ type: 1, wishHeroStr: '0:1005:1,1:1008:0,2:1023:0' });
  // Without draws no slot is open, so no wish is missing even though three are saved.
  expect([getOpenWishPosNumber(), isOpenPubWish(PubTab.Senior, true)]).toEqual([0, false]);
  informed({ goldRecruitTotalTimes: 60 });
  expect([getWishHero(PubTab.Senior), getWishHeroStates(PubTab.Senior), isOpenPubWish()]).toEqual([
    [1005, 1008, 1023],
    [1, 0, 0],
    false,
  ]);
  recvWishReq({ type: 1, wishHeroStr: '' });
  // `isOpenPubWish` opens the window itself when wishes are missing, so it has to run before
  // `isShown` is read.
  expect([getWishHeroStates(PubTab.Senior), isOpenPubWish(), isShown(Idx.PUB_WISH)]).toEqual([[0, 0, 0], true, true]);
});

it('sends only complete wishes, and keeps them in the window until the server has saved them', () => {
  // 30 draws open two slots, so a complete text has two wishes.
  informed({ goldRecruitTotalTimes: 30 });
  sent.length = 0;
  openPanel(Idx.PUB_WISH, { tab: PubTab.Senior });
  world.advance(50);
  const window = viewOf(Idx.PUB_WISH);
  // Two arguments tap a row of a list, one argument taps a child of the window.
  const tap = (...path: (string | number)[]) => {
    (path.length === 2 ? rowOf(window, String(path[0]), Number(path[1])) : childAt(window, String(path[0]))).dispatch(
      'click',
    );
    world.advance(50);
  };
  tap('list_hero', 0);
  tap('Btn_Confirm');
  // With one of two wishes made, the button sends nothing and turns to the page of the second
  // slot.
  expect([sentCodes(), isShown(Idx.PUB_WISH), pageOf(window, 'c_tab')]).toEqual([[], true, 1]);
  tap('list_hero', 1);
  tap('Btn_Confirm');
  expect(sent.map(({ body }) => body)).toEqual([{ type: 1, wishHeroStr: '0:1005:0,1:1023:0' }]);
  const wishReply = { type: 1, wishHeroStr: '0:1005:1,1:1023:0' };
  // Arrives without `Requests.answered`, so it is news from the server and not the reply to this
  // window. The wishes in the window must survive it.
  recvWishReq(wishReply);
  expect(isShown(Idx.PUB_WISH)).toBe(true);
  Requests.answered = wishReply.wishHeroStr;
  // A reply for another pool does not close the window either; only the one for type 1 does.
  recvWishReq({ ...wishReply, type: 6 });
  expect(isShown(Idx.PUB_WISH)).toBe(true);
  recvWishReq(wishReply);
  Requests.answered = undefined;
  expect(isShown(Idx.PUB_WISH)).toBe(false);
  openPanel(Idx.PUB_WISH, { tab: PubTab.Senior });
  tap('list_wish', 0);
  tap('Btn_Confirm');
  // The first wish now has state 1, so the tap leaves the wishes as they are saved. Confirming
  // then closes the window without a second request.
  expect([sent.length, isShown(Idx.PUB_WISH)]).toEqual([1, false]);
});

it('lists the rewards of several draws together; enables the buttons after a refusal', () => {
  const ended = vi.fn();
  GameEventManager.on(GameEventType.PUB_SHOW_ANI_END, ended, ended);
  itemCounts[TOKEN] = 100;
  PubLogic.onBuyMB(PubTab.Senior, 0);
  answer('HeroGoldOneRecruitResp', { rewardInfo: [BOOK] });
  // Long enough for the animation to end. Page 1 of `c_hide` then offers the buttons, page 2
  // stands for a draw that awaits its reply, and page 0 for a running animation.
  world.advance(4000);
  const show = viewOf(Idx.PUB_SHOW);
  expect([pageOf(show, 'c_hide'), ended.mock.calls.length]).toEqual([1, 1]);
  childAt(show, 'btn_get').dispatch('click');
  expect([sent.length, pageOf(show, 'c_hide')]).toEqual([2, 2]);
  // A refusal brings no reply with rewards. Without this event the window would stay on page 2 and
  // the player could not draw again.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [ONE, 3, undefined]);
  expect(pageOf(show, 'c_hide')).toBe(1);
  childAt(show, 'btn_get').dispatch('click');
  answer('HeroGoldOneRecruitResp', { rewardInfo: [VARRO] });
  world.advance(4000);
  // The window of the hero holds up the end of the animation: the buttons come back only after it
  // is closed.
  expect([isShown(Idx.COMMON_HERO_SHOW), pageOf(show, 'c_hide')]).toEqual([true, 0]);
  PanelManage.inst.hidePanel(Idx.COMMON_HERO_SHOW);
  world.advance(1000);
  expect(pageOf(show, 'c_hide')).toBe(1);
  childAt(show, 'btn_ok').dispatch('click');
  // The list joins both answered draws in their order. The gift is added up to 2000 silver for two
  // draws, and the refused one contributes nothing.
  expect(PanelManage.inst.getPanelById(Idx.COMMON_OBTAIN_DIALOG)?.panelData).toMatchObject({
    item: [`3:${ItemId.FIELD_MANUAL}:3`, `4:${HeroId.GAVRO}:1`],
    gift: [`3:${ItemId.SILVER}:2000`],
  });
});

it('shows a new recruit level once, after the animation', () => {
  const level = (count: number) => recvRecruitLevelReq({ level: count, freeLevel: 1, paidLevel: 0, recruitCount: 10n });
  sendRecruitLevelReq(true);
  // The first level that arrives is only the starting point, not a rise. The step from 3 to 4 is
  // one, and receiving 4 again does not cancel it.
  level(3);
  expect(PubData.current.isLevelUp).toBe(false);
  level(4);
  level(4);
  expect([PubData.current.isLevelUp, PubLogic.isFreeReward()]).toEqual([true, true]);
  openPanel(Idx.PUB_DLG);
  world.advance(50);
  // The end of the animation lets the open tavern show the new level, which uses up the mark.
  GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  expect(PubData.current.isLevelUp).toBe(false);
});

it('shows the page of a running event until the event ends, also during a reconnection', () => {
  const event = {
    activityId: 5,
    endTime: 2000,
    temActivityPlan: { level1: '' },
    temActivityDefine: { id: 137, name: 'Call' },
    mapOtherInfo: {},
    aryGMReplace: [],
  };
  // Only type 37 has an event. It is looked up anew on each call, so `begin` can change
  // `startTime` on the same object.
  const running = vi
    .spyOn(ActivityLogic.inst, 'getDataByDefineType')
    .mockImplementation((type) => (type === 37 ? partOf(event) : null));
  const begin = (startTime: number) => {
    Object.assign(event, { startTime });
    openPanel(Idx.PUB_DLG);
    world.advance(50);
  };
  // A start in the far future: the event exists but has not begun, so its page must not be chosen.
  begin(9e15);
  const tavern = viewOf(Idx.PUB_DLG);
  expect(pageOf(tavern, 'c_type')).not.toBe(4);
  itemCounts[TOKEN] = 1;
  // The event runs now, but one token allows a draw among the heroes, and that page goes first.
  // Without the token the event's page 4 is chosen.
  begin(-1);
  expect(pageOf(tavern, 'c_type'), 'a draw waits among the heroes').toBe(0);
  itemCounts[TOKEN] = 0;
  begin(-1);
  expect(pageOf(tavern, 'c_type')).toBe(4);
  openPanel(Idx.PUB_KAKU_PREVIEW, { tab: PubTab.HERORECUIT });
  world.advance(50);
  running.mockReturnValue(null);
  // During a reconnection the list of events is not known. A missing event then does not mean that
  // it has ended, so the page and the preview stay.
  ActivityLogic.inst.areKnown = false;
  GameEventManager.event(GameEventType.BAG_UPDATE);
  expect([pageOf(tavern, 'c_type'), isShown(Idx.PUB_KAKU_PREVIEW)]).toEqual([4, true]);
  ActivityLogic.inst.areKnown = true;
  // The events are known again and this one is gone, so its page and the preview opened for it
  // must close.
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  expect(pageOf(tavern, 'c_type')).not.toBe(4);
  expect(isShown(Idx.PUB_KAKU_PREVIEW), 'a window that was opened from it').toBe(false);
});
