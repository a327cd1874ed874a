/*
 * Checks what activity windows remember between openings and updates: the chosen tab, the scroll
 * position, the activity shown. Activities arrive as encoded and decoded server messages, and
 * windows are then opened and tapped in a simulated world. That world, the held activities and the
 * panels are set up once and shared, so what one test receives is still there for the next, and
 * the tests on `P.ACTIVITY` hide it when they are done with it.
 */
import { updateActivityBaseInfo } from '../receivedActivities';
import { beforeAll, expect, it, vi } from 'vitest';
import { DAY } from '../../core/day';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiList } from '../../engine/ui/UiList';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { decode, encode } from '../../proto/codec';
import type { Page } from '../../ui/framework/Page';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { ActivityLogic } from '../ActivityLogic';
import type { BaseActivity } from '../BaseActivity';
import { activities } from '../heldActivities';
import '../register';

const NOW = 100 * DAY;
const CITY_GLORY = 25;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  ManageBasis.CharData = CharData;
  ManageBasis.ActivityLogic = ActivityLogic.inst;
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(10);
  Object.assign(ManageBasis.classes, { BagData });
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
  catchRequests();
});

/**
 * Delivers an activity that began one `DAY` before `NOW`. The keys of `detailInfos` are row ids.
 * `activityId` equals the plan unless given, so tests can open an activity by its plan number;
 * another id stands for a new run of the same plan.
 */
function receiveActivity(
  planid: number,
  detailInfos: Record<number, { status: number }> = {},
  activityId = planid,
): void {
  const info = {
    activityId,
    planid,
    status: 1,
    startTime: NOW - DAY,
    endTime: -1,
    showTime: -1,
    selfInfo: { detailInfos },
  };
  updateActivityBaseInfo(
    decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
    true,
  );
}

const receivePlans = (...plans: number[]) => plans.forEach((plan) => receiveActivity(plan));

/**
 * Taps a row of a list and returns the index selected a second later. The row must exist already,
 * so the panel has to be open.
 */
function choose(panel: P, list: string, index: number): number {
  const tab = childAt<UiList>(viewOf(panel), list).rowAt(index)!;
  world.tap(tab);
  world.advance(1000);
  return childAt<UiList>(viewOf(panel), list).selectedIndex;
}

/**
 * Hides the panel first, so that each call is a fresh opening even if the panel is still shown.
 */
function open(panel: P, tab: number, isPanelBack = false): void {
  ManageBasis.PanelManage.hidePanel(panel);
  openPanel(panel, { tab, isPanelBack });
  world.advance(1000);
}

// Each case picks the second tab and reopens the window. `expected` is the index after that: 1 if
// the choice is kept, 0 if the window starts over.
it.each([
  ['a festival with the section that was open last', P.ACTIVITY_HOLIDAY, 'lst_tab', [40, 42, 43], 1],
  ['the hero gathering with its first tab', P.ACTIVITY_GATHER_HERO, 'lst_type', [56], 0],
])('opens %s', (_case, panel, list, plans, expected) => {
  receivePlans(...plans);
  open(panel, plans[0]);
  expect(choose(panel, list, 1)).toBe(1);
  open(panel, plans[0]);
  expect(childAt<UiList>(viewOf(panel), list).selectedIndex).toBe(expected);
});

it('opens a new run of an activity after the previous run has ended', () => {
  const panel = P.ACTIVITY_CITY_GLORY;
  receivePlans(CITY_GLORY);
  open(panel, 0);
  // Leaves the window on another page than its first, so that the new run has to cope with the
  // state left by the old one.
  viewOf(panel).setPage('c_type', 1);
  ManageBasis.PanelManage.hidePanel(panel);
  activities.delete(CITY_GLORY);
  // Same plan, but with id 90001 instead of 25: an id remembered from the first run no longer
  // leads to a held activity.
  receiveActivity(CITY_GLORY, {}, 90001);
  open(panel, 0);
  expect(ManageBasis.PanelManage.IsPanelShow(panel)).toBe(true);
});

it('keeps the selected tab when another day is chosen', () => {
  const panel = P.ACTIVITY_THREE_DAY_TARGET;
  receivePlans(19);
  open(panel, 19);
  choose(panel, 'lst_tab2', 2);
  choose(panel, 'lst_tab', 0);
  expect(childAt<UiList>(viewOf(panel), 'lst_tab2').selectedIndex).toBe(2);
});

it('opens at the top of its list, but keeps its position when the player comes back from another window', () => {
  const panel = P.ACTIVITY_ONLINE_REWARD;
  receivePlans(18);
  open(panel, 18);
  const list = childAt<UiList>(viewOf(panel), 'lst_item').scrollPane!;
  const left = (list.posY = list.maxY);
  open(panel, 18, true);
  // `left > 0` proves that the list can scroll at all. Otherwise both positions would be 0 and the
  // comparison would show nothing.
  expect([left > 0, list.posY]).toEqual([true, left]);
  open(panel, 18);
  expect(list.posY).toBe(0);
});

it('ignores taps at first on a page that opens automatically after everything on the last one was claimed', () => {
  const FIRST_STEPS = 21;
  receivePlans(22);
  // Three steps are claimed from the start, so changing the fourth from 1 to 2 completes the
  // activity.
  const steps = (status: number) => ({ 1: { status: 2 }, 2: { status: 2 }, 3: { status: 2 }, 4: { status } });
  receiveActivity(FIRST_STEPS, steps(1));
  openPanel(P.ACTIVITY, { defaultActID: FIRST_STEPS });
  world.advance(1000);
  receiveActivity(FIRST_STEPS, steps(2));
  world.advance(500);
  const page = childAt(viewOf(P.ACTIVITY), 'TimeExchange');
  // Has to be read before the clock moves on: the page refuses taps half a second after the
  // update, but accepts them a second later.
  const early = page.touchable;
  world.advance(1000);
  expect([early, page.touchable]).toEqual([false, true]);
  ManageBasis.PanelManage.hidePanel(P.ACTIVITY);
});

it('keeps the selected tab when a tab before it disappears', () => {
  const PACKS = 62;
  const packs = { 11001: { status: 0 }, 12001: { status: 0 }, 13001: { status: 1 } };
  receiveActivity(PACKS, packs);
  openPanel(P.ACTIVITY, { defaultActID: PACKS });
  world.advance(1000);
  const page = childAt<Page<'Activity/GiftPay'>>(viewOf(P.ACTIVITY), 'GiftPay');
  const titles = page.view.getChild('lst_item');
  world.tap(titles.rowAt(2)!);
  receiveActivity(PACKS, { ...packs, 11001: { status: 2 } });
  world.advance(1000);
  // Compares the title, not the index: once the first pack is claimed its tab goes, and the chosen
  // pack moves up from index 2.
  expect(titles.rowAt(titles.selectedIndex)!.getChild('title').text).toBe('For your level');
  ManageBasis.PanelManage.hidePanel(P.ACTIVITY);
  receivePlans(22);
  // Opened without an id while other activities are held, the window must return to the one shown
  // last.
  openPanel(P.ACTIVITY);
  expect((ManageBasis.PanelManage.getPanelById(P.ACTIVITY) as BaseActivity).m_actID).toBe(PACKS);
});
