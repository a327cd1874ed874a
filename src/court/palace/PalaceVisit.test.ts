/*
 * Runs the palace windows against simulated time and checks what the player would see: scroll
 * positions, open panels, fading text and layout pages. The tests feed replies straight into the
 * receiving functions, open a panel, advance the clock and read the view. One world serves them
 * all, so data received in one test is still there in the next.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { TimeUtil } from '../../core/TimeUtil';
import type { World } from '../../engine/testing/headless';
import '../../fieldmap/register';
import '../../hero/register';
import { LegionData } from '../../legion/LegionData';
import '../../legion/register';
import { decode } from '../../proto/Proto';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { CityData } from '../../worldmap/CityData';
import '../../worldmap/register';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import '../register';
import { recvGetFactionKingTreasureInfo, recveRefreshTreasureArea } from '../treasureRequests';
import { partOf } from '../../core/testing/partOf';

const GOOD_TREASURE = 101;
const BEST_TREASURE = 102;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  // The last test expects the number after the colon in `range` as the chest count. No level here
  // is above 2, so nothing better can follow the second treasure.
  world = startPanels({
    HlMapKingdomTreasure: table(
      'id type lv worldlv range area desc',
      [GOOD_TREASURE, 1, 1, 100, '5101:8', '44:190', ''],
      [BEST_TREASURE, 1, 2, 100, '5101:12', '44:190', ''],
    ),
  });
  catchRequests();
  Object.assign(ManageBasis, {
    CrossServerLogic: { isCrossService: () => false, getOwnServiceID: () => 1 },
    CityData: CityData.inst,
  });
});

const open = (panel: PanelManageIdx, ms: number) => {
  openPanel(panel);
  world.advance(ms);
};

it('scrolls up to the throne on the first visit of a day, and accepts input again after the hall was closed on the way', () => {
  const { PALACE_VISIT } = PanelManageIdx;
  const seat = { fake: 1, playerUid: 0n, name: 'Guard', iconStr: '' };
  // Two officers in each of 12 cities fill the hall, because the walk is skipped when the list
  // cannot scroll.
  CityData.inst.CitySimpleInfos = Array.from({ length: 12 }, (_, i) => ({
    cityId: i + 1,
    units: [seat, seat],
  })) as never;
  const list = () => childAt(viewOf(PALACE_VISIT), 'lst_com');
  // While this returns false, each opening starts the walk again.
  const isToday = vi.spyOn(TimeUtil, 'isToday').mockReturnValue(false);
  open(PALACE_VISIT, 0);
  const pane = list().scrollPane!;
  const ways = Array.from({ length: 35 }, () => {
    world.advance(100);
    return pane.posY;
  });
  expect(ways[0]).toBeGreaterThan(0.9 * pane.maxY);
  expect(ways.at(-1)).toBe(0);
  // Compares each position with the one 100 ms earlier; the first has none and counts as 0. A jump
  // straight to the throne would exceed the limit of a tenth of the way.
  expect(Math.max(...ways.map((at, i) => (ways[i - 1] ?? at) - at))).toBeLessThan(0.1 * pane.maxY);
  ManageBasis.PanelManage.hidePanel(PALACE_VISIT);
  open(PALACE_VISIT, 500);
  // The walk is still running here. Hiding the hall clears the tween before its end callback can
  // enable the input, so `onHide` has to do it.
  expect(list().touchable).toBe(false);
  isToday.mockReturnValue(true);
  ManageBasis.PanelManage.hidePanel(PALACE_VISIT);
  world.advance(500);
  open(PALACE_VISIT, 500);
  expect(list().touchable).toBe(true);
});

it('announces new holders of posts once when the player enters the palace', () => {
  const { PALACE_MAIN, CANONIZATION_WND } = PanelManageIdx;
  const receiveHolder = (uid: number) => {
    // Decoding zero bytes gives a message with default values, so just the fields needed here are
    // set.
    const info = Object.assign(decode('ProtoMinister.MinisterInfo', new Uint8Array()), {
      id: 2,
      playerUid: BigInt(uid),
      playerName: 'Edador',
    });
    MinisterLogic.recvGetInfo({ ministers: { 2: info } });
  };
  // The holder known before the first opening is not announced, but the change from 8 to 9 is.
  receiveHolder(8);
  open(PALACE_MAIN, 500);
  expect(isShown(CANONIZATION_WND)).toBe(false);
  ManageBasis.PanelManage.hidePanel(PALACE_MAIN);
  receiveHolder(9);
  open(PALACE_MAIN, 500);
  expect(isShown(CANONIZATION_WND)).toBe(true);
  for (const panel of [CANONIZATION_WND, PALACE_MAIN]) ManageBasis.PanelManage.hidePanel(panel);
  open(PALACE_MAIN, 500);
  expect(isShown(CANONIZATION_WND)).toBe(false);
});

it("fades the old place of the king's treasure out before the new one appears", () => {
  const { PALACE_TREASURE } = PanelManageIdx;
  const move = (treasureAreaPointStr: string) =>
    recveRefreshTreasureArea({ treasureAreaPointStr, refreshTreasureAreaNum: 1 });
  move('44:190');
  openPanel(PALACE_TREASURE, { isResp: true });
  world.advance(500);
  const place = childAt(viewOf(PALACE_TREASURE), 'text_city');
  const before = place.text;
  move('84:380');
  // The waits add up to 100, 350 and 850 ms after the move: the old text is fading, then the new
  // one is not yet opaque, then it is fully shown.
  const seen = [100, 250, 500].map((ms) => {
    world.advance(ms);
    return [place.text === before, place.alpha === 1];
  });
  expect(seen).toEqual([
    [true, false],
    [false, false],
    [false, true],
  ]);
});

it("shows the chests of the king's treasure, and sells searches only while there are better chests", () => {
  const { PALACE_TREASURE } = PanelManageIdx;
  vi.spyOn(LegionData, 'getServerKingUID').mockReturnValue(1);
  LegionData.AllLegionSimpleInfo = { 1: partOf({ strIconName: 'WLV', leaderName: 'Edador' }) };
  PalaceData.inst.clearData();
  const unopened = { treasureOpenTime: 0n, treasureLimitTime: BigInt(1e15), treasureAreaStr: '' };
  const COSTS = 1;
  const UNAVAILABLE = 2;
  // Both rounds receive the same values except for the treasure's id, so that alone must switch
  // the page from 1 to 2.
  const shown = [GOOD_TREASURE, BEST_TREASURE].map((treasureId) => {
    recvGetFactionKingTreasureInfo(partOf({ ...unopened, treasureId, refreshTreasureNum: 3 }));
    openPanel(PALACE_TREASURE, { isResp: true });
    const view = viewOf(PALACE_TREASURE);
    return [childAt(rowOf(view, 'lst_item', 0), 'text_num').text, pageOf(view, 'c_num')];
  });
  expect(shown).toEqual([
    ['8', COSTS],
    ['12', UNAVAILABLE],
  ]);
});
