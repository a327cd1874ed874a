/*
 * Checks the wheel's arithmetic with plain numbers, then the list of winners and the featured
 * hero's name on real components. The last two tests start the panels first, and the list test
 * moves time on by hand.
 */
import { expect, it } from 'vitest';
import '../../activity/register';
import { runActivity } from '../../activity/testing/runActivity';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { UiPackage } from '../../engine/ui/UiPackage';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { rollRecords } from './rollRecords';
import { firstStep, stepProgress } from './wheel';
import { turnTo } from './WheelFrame';

// From 3 to 0 the target is not ahead, so the frame takes 16 + (0 - 3 + 16) = 29 steps. Equal
// places give two full turns, 32.
it.each([
  [0, 3, 19],
  [3, 0, 29],
  [5, 5, 32],
])('from place %i to %i the frame makes a full turn, %i steps in all', (from, to, steps) => {
  const { visits, duration } = turnTo(from, to, 60);
  expect([visits.length - 1, visits.at(-1)!.place]).toEqual([steps, to]);
  const [beforeLast, last] = visits.slice(-2);
  expect(last.at - beforeLast.at).toBeGreaterThan(visits[1].at);
  // The stay on the last place is the longest: 60 + 5 * 50 = 310 ms.
  expect(duration - last.at).toBe(310);
});

it('shows the five steps that include the next one to claim, with their progress', () => {
  const targets = [5, 10, 20, 50, 100, 150, 200];
  // With five claimed, the group would begin at 5, but 7 - 5 = 2 is the last start that fills all
  // five places.
  expect([0, 4, 5, 7].map((taken) => firstStep(7, (index) => index < taken))).toEqual([0, 0, 2, 2]);
  // 15 draws fill two sections, 14 + 20, and half of the third, 10 more, which makes 44.
  expect([0, 5, 15, 100, 900].map((draws) => stepProgress(targets, 0, draws))).toEqual([0, 14, 44, 100, 100]);
  expect(stepProgress(targets, 2, 10)).toBe(0);
});

it('keeps the list of winners moving after updates', () => {
  const world = startPanels();
  const list = UiPackage.createComponent('RecruitLimitedTime/HeroRecruit')!.getChild('lst_info');
  const draw = () => rollRecords(list, list, ['Anna', 'Ben', 'Cleo', 'Dan', 'Eve', 'Finn', 'Gus', 'Hal'], 3);
  draw();
  const first = list.getFirstChildInView();
  for (let second = 0; second < 8; second++) {
    world.advance(1000);
    // Updates come every second, so a loop restarted by each of them would never reach an interval
    // longer than that.
    draw();
  }
  expect(list.getFirstChildInView()).not.toBe(first);
});

it('shows the hero that the server features now', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  const activityId = 32;
  const activity = runActivity(activityId);
  openPanel(PanelManageIdx.ACTIVITY_RECRUIT, { tab: activityId });
  // The panel is opened only once, so each new name has to arrive through the update event.
  const names = [[], ['70008'], ['70009']].map((featured) => {
    activity.aryGMReplace = featured;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    return childAt(viewOf(PanelManageIdx.ACTIVITY_RECRUIT), 'btn_hero/text_name').text;
  });
  expect(names).toEqual(['', 'Brannoc', 'Ragnhild']);
});
