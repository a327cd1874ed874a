/*
 * Drives the speed-up and upgrade windows the way a player does, and compares the requests that
 * arrive in `sent`. Test data enters through `BuildData`, `TechLogic` and `BagData`, then a panel
 * is opened and tapped, and `world.advance` lets timers run. The tests share `stock`, `sent` and
 * the data singletons, so a test first sets the state that it depends on.
 */
import { beforeAll, expect, it } from 'vitest';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import { BagData } from '../items/BagData';
import '../player/testing/player';
import { decode } from '../proto/Proto';
import { ShopData } from '../shop/ShopData';
import { ShopLogic } from '../shop/ShopLogic';
import { isShown, loadPanelCode, startPanels, viewOf } from '../ui/framework/testing/panels';
import { MessageBox } from '../ui/widgets/MessageBox';
import '../ui/widgets/register';
import { BuildData } from './BuildData';
import { finishNowPrice } from './speedUps';
import { TechLogic } from './tech/TechLogic';
import { plotRecord } from './testing/plotRecord';
import './register';

const NOW = 1_700_000_000;
const HALL = D.BUILD_ID_DA_DIAN;
const ACADEMY = D.BUILD_ID_XUE_YUAN;
const CROPS = 10101;
let world: World;
/** Amount that the player owns of every resource. */
let stock = 500;

beforeAll(async () => {
  await loadPanelCode();
  // `getResValue` reads `stock` at the moment of the call, so a test can change the price of an
  // open question by assigning to `stock`. `getCurServerTime` stays at NOW even while
  // `world.advance` runs timers.
  world = startPanels({}, { time: NOW, getCurServerTime: () => NOW, getResValue: () => stock, getBaseAttr: () => 0 });
  Object.assign(ManageBasis.classes, { BagData, ShopLogic, TriggerGiftLogic: { sendLackRes: () => {} } });
  catchRequests();
});

/**
 * The plot has the same ID as its building. An `end` of 0 means that nothing is under
 * construction, so the record occupies no queue either.
 */
const land = (id: number, level: number, end = 0) =>
  plotRecord(id, id, level, { upgradeEndTime: BigInt(end), upgradeQueue: end ? 1 : 0 });

const build = (level: number, end: number): void => BuildData.instance.initData([land(HALL, level, end)]);

const research = (techLv: number, end: number): void =>
  TechLogic.recvTech({
    manorTechInfo: {
      techId: CROPS,
      techLv,
      techUpGradeEndTime: end,
      upgradeQueue: end ? 1 : 0,
      addProsperity: 0,
    } as never,
  });

// Both rows start at level 7 and expect a request for level 8, the level that is under way.
it.each([
  ['an upgrade', { landID: HALL }, build, { manorId: HALL, buildId: HALL, buildLv: 8 }],
  ['a research', { techID: CROPS }, research, { techId: CROPS, techLv: 8 }],
])('gold finishes %s only while it is running, never the work after it', (_, work, set, request) => {
  // Puts the work back to level 7, so that a round does not depend on what the round before it
  // left. `sent` is emptied in place, because an imported binding cannot be reassigned.
  const ask = () => {
    set(7, NOW + 9000);
    sent.length = 0;
    openPanel(Idx.BUILD_UPLEVEL_CD_WND, work);
    viewOf(Idx.BUILD_UPLEVEL_CD_WND).getChild('btn_time_free').fireClick();
  };
  const confirm = () => {
    const box = ManageBasis.PanelManage.getPanelById(Idx.COMMON_MESSAGEBOX) as MessageBox;
    // A Map keeps the order of insertion, so the last entry is the newest question.
    [...box.BoxShowMap.values()].at(-1)!.com.getChild('butn_ok_ltx').fireClick();
    return sent;
  };
  ask();
  expect(confirm()).toEqual([[expect.any(Number), expect.objectContaining(request)]]);
  // The work reaches level 8 while the question is open. With 0 nothing follows it, and with NOW +
  // 9999 the next level is already running. A late confirmation must send nothing, or the player
  // would pay for work that the question was not about.
  for (const end of [0, NOW + 9999]) {
    ask();
    set(8, end);
    expect(confirm()).toEqual([]);
    world.advance(1000);
    expect(isShown(Idx.COMMON_MESSAGEBOX)).toBe(false);
  }
});

it.each([
  ['an upgrade', Idx.BUILD_UPLEVEL_DLG, { id: ACADEMY, landID: ACADEMY }],
  ['a research', Idx.TECH_UPLEVEL_WND, { techID: CROPS }],
])('the question for gold stays open when %s becomes cheaper, and closes when the price rises', (_, panel, work) => {
  BuildData.instance.initData([land(HALL, 9), land(ACADEMY, 8)]);
  research(7, 0);
  stock = 5000;
  openPanel(panel, work);
  viewOf(panel).getChild('btn_upgradeNow').fireClick();
  const isAskedWith = (count: number) => {
    stock = count;
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
    world.advance(1000);
    return isShown(Idx.COMMON_MESSAGEBOX);
  };
  // The counts apply in this order to one open question. At 9000 the price is not above the one in
  // the question, so the text of `about` stays the same. At 0 it is above, the text changes and
  // the question closes. That case has to be last, since nothing here opens the question again.
  expect([5000, 9000, 0].map(isAskedWith)).toEqual([true, true, false]);
});

it('after the last speed-up of a kind is used, a repeated tap does not use another kind', () => {
  const [quarter, eightHours] = [30120, 30122];
  const hold = (itemId: number, num: number) => {
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId, num: BigInt(num) }),
    );
    GameEventManager.event(GameEventType.BAG_UPDATE);
    world.advance(100);
  };
  const press = () => {
    const use = viewOf(Idx.BUILD_UPLEVEL_CD_WND).getChild('list_item').rowAt(0).getChild('btn_OK');
    if (use.touchable) use.fireClick();
    // Returns the items of all requests since `sent` was emptied. An unchanged `[quarter]` after
    // another press therefore means that this press sent nothing.
    return sent.map(([, { itemId }]) => itemId);
  };
  ShopLogic.inst.m_mapShopData.set(
    D.SHOP_TYPE_BUILD_CD,
    new ShopData().init(TemplateReader.getShopByType(D.SHOP_TYPE_BUILD_CD)!),
  );
  hold(quarter, 1);
  hold(eightHours, 1);
  build(7, NOW + 90_000);
  sent.length = 0;
  openPanel(Idx.BUILD_UPLEVEL_CD_WND, { landID: HALL });
  expect(press()).toEqual([quarter]);
  hold(quarter, 0);
  expect(press()).toEqual([quarter]);

  // The time of this construction is over, and the server may have started the next level already, so a press must send
  // nothing.
  hold(quarter, 1);
  // No event and no timer comes between this change and the press, so the press itself has to
  // notice that the time is over.
  BuildData.instance.getBuildInfoByLandID(HALL)!.upgradeEndTime = NOW - 1;
  expect(press()).toEqual([quarter]);
});

it('resources that gold cannot buy add nothing to the price of finishing at once', () => {
  const PLAN = 30116;
  // Both calls have the same first and third argument, so the different prices come from the
  // resource lists.
  expect(finishNowPrice(0, [{ id: PLAN, count: 3 }], () => 100)).toBe(0);
  expect(finishNowPrice(0, [{ id: D.RESOURCE_ID_SILVER, count: 250 }], () => 100)).toBe(3);
});
