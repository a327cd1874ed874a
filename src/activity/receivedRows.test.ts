/*
 * Opens real activity windows on progress built by hand, and checks what they draw. The first
 * group gives each window a few rows and reads one list, text or button from it, so a window that
 * drew its whole table would fail. The second group points an activity at tables that do not
 * exist, and expects the window to refuse to open. Both rely on the panels and the global
 * `ManageBasis` that are set up once before all cases.
 */
import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { connection } from '../core/testing/sentRequests';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { HeroData } from '../hero/heroes/HeroData';
import { CampData } from '../hero/troops/CampData';
import { BagData } from '../items/BagData';
import '../player/testing/player';
import { childAt, loadPanelCode, startPanels, table } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { ActivityParam } from './ActivityParam';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPointsShop } from './pages/ActivityPointsShop';
import { runActivity } from './testing/runActivity';
import { ActivityBattlefieldCollection } from './battlefield/ActivityBattlefieldCollection';
import { ActivityAwake } from './windows/ActivityAwake';
import { ActivityCityGlory } from './windows/ActivityCityGlory';
import { ActivityCrossServerTask } from './windows/ActivityCrossServerTask';
import { ActivityPayFirst } from './windows/ActivityPayFirst';
import { ActivityThreeDayTarget } from './windows/ActivityThreeDayTarget';
import { ActivityTreasureExp } from './windows/treasure';

beforeAll(async () => {
  await loadPanelCode();
  startPanels({ PreheatShop: table('id item') }, { isColorGoldSwitch: () => false });
  // The windows reach logic and connection through this global object, so both must be in place
  // before the first window is created. Requests then go to the test's own connection.
  Object.assign(ManageBasis, { ActivityLogic: ActivityLogic.inst, GameSocket: connection });
  Object.assign(ManageBasis.classes, { BagData, CampData, HeroData });
});

/**
 * Builds the progress of an activity from a short form. `901: [1, 30, 20]` becomes row 901 with
 * status 1, `proc` '30' and `totalproc` '20', while `[]` means status 0 and 0 of 1. Ids return to
 * numbers because `Object.entries` yields them as text, and a map finds no number under a text
 * key.
 */
const receivedRows = (states: Record<number, [status?: number, count?: number, goal?: number]>) =>
  new Map(
    Object.entries(states).map(([id, [status = 0, count = 0, goal = 1]]) => [
      Number(id),
      { status, leftNum: 1, proc: String(count), totalproc: String(goal) },
    ]),
  );
const rowsIn = (view: UiComponent, list: string) => childAt<UiList>(view, list).numItems;
const textIn = (view: UiComponent, path: string) => childAt(view, path).text;

// Rows outside the part that is looked at are included on purpose: the awakening gets three rows,
// but its list of points must show two.
it.each<[string, number, new () => any, Parameters<typeof receivedRows>[0], (view: UiComponent) => unknown, unknown]>([
  ['points of an awakening', 100, ActivityAwake, { 11101: [], 20001: [], 20002: [] }, (view) => rowsIn(view, 'com_points/lst_rewards'), 2], // prettier-ignore
  ['reward boxes of the city glory', 25, ActivityCityGlory, { 901: [1, 30, 20], 902: [0, 30, 50] }, (view) => textIn(view, 'com_under/text_number'), '30/150'], // prettier-ignore
  ['goods with a row', 74, ActivityPointsShop, { 1: [], 11: [], 12: [] }, (view) => rowsIn(view, 'lst_exchange'), 2],
  ['tasks of the treasure hunt', 76, ActivityTreasureExp, { 20001: [] }, (view) => rowsIn(view, 'lst_act'), 1],
  ['steps of payment', 17, ActivityPayFirst, { 1: [], 2: [] }, (view) => childAt(view, 'btn_tab2').visible, false],
  ['a day without a shop', 83, ActivityCrossServerTask, { 11001: [] }, (view) => rowsIn(view, 'lst_tab2'), 3],
])('shows only rows that the server has sent: %s', (_what, plan, Window, states, look, shown) => {
  const { panel: panelID } = runActivity(plan, { mapItem: receivedRows(states) });
  const window = Object.assign(new Window(), { panelID });
  window.onDisplay(Object.assign(new ActivityParam(), { tab: plan, defaultActID: plan, activityId: plan, type: 1 }));
  expect(look(window.m_comBase)).toBe(shown);
});

it.each([
  [19, ActivityThreeDayTarget],
  [83, ActivityCrossServerTask],
  [101, ActivityBattlefieldCollection],
])('does not open activity %i if its tables are missing', (plan, Window) => {
  const activity = runActivity(plan);
  // Replaces the definition with a changed copy, because writing to the original object could
  // carry the unknown table names over into other cases.
  activity.temActivityDefine = { ...activity.temActivityDefine, template: 'Unknown,Unknown,Unknown' };
  // `toBe(false)` is strict: a window that returns nothing fails too.
  expect(new Window().onDisplay(Object.assign(new ActivityParam(), { tab: plan }))).toBe(false);
});
