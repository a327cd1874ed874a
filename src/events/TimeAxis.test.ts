/*
 * Checks the event calendar through what it draws: the date at the head of its first column, the
 * marked bar, and the text for an event's hours. The page tests replace the activity lookup with
 * one that finds nothing, then drive the page by timer events and taps.
 */
import { expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { childAt, pageOf, rowOf, startPanels } from '../ui/framework/testing/panels';
import { hoursText } from './calendarDetail';
import { TimeAxis } from './TimeAxis';
import { ENDLESS } from './TimeAxisItem';
import { partOf } from '../core/testing/partOf';

it('the calendar begins with yesterday, and moves on if it is open at midnight', () => {
  startPanels();
  ManageBasis.ActivityLogic = partOf({ getDataByDefineType: () => null, getDataByPlanID: () => null });
  const clock = vi.spyOn(CharData, 'time', 'get');
  const page = new TimeAxis();
  const firstDay = () => childAt(rowOf(page.m_comBase, 'list_day', 0), 'text_day').text;
  clock.mockReturnValue(TimeUtil.dateToTimestamp('2026-05-06 23:59:59'));
  page.onDisplay();
  // Read before the clock moves, because the next tick redraws the same row.
  const before = firstDay();
  clock.mockReturnValue(TimeUtil.dateToTimestamp('2026-05-07 00:00:00'));
  // The tick compares the start of the calendar with yesterday's midnight, which is now 5/6
  // instead of 5/5.
  GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
  expect([before, firstDay()]).toEqual(['5/5', '5/6']);
});

it('marks only the bar of the described event, also after a tap on another one', () => {
  startPanels();
  ManageBasis.ActivityLogic = partOf({ getDataByDefineType: () => null, getDataByPlanID: () => null });
  const page = new TimeAxis();
  page.onDisplay();
  const barOf = (row: number) => childAt(rowOf(page.m_comBase, 'list_plan', row), 'btn_item1');
  const marks = () => [0, 1].map((row) => pageOf(childAt(barOf(row), 'bar_day'), 'c_chosen'));
  const before = marks();
  // The tap changes the chosen event and refreshes the whole list, so the first row loses its mark
  // too.
  barOf(1).event('click');
  expect([before, marks()]).toEqual([
    [1, 0],
    [0, 1],
  ]);
});

it('shows the hours of an event. The bar ends one second before the event', () => {
  startPanels();
  const at = (time: string) => TimeUtil.dateToTimestamp(`2026-05-06 ${time}`);
  const hours = (tStar: number, tEnd: number) => hoursText({ tStar, tEnd, wStar: 1, wEnd: 1 });
  // An end of 20:59:59 is shown as 21:00, while two zeros give no text.
  expect([hours(at('20:00:00'), at('20:59:59')), hours(ENDLESS, ENDLESS), hours(0, 0)]).toEqual([
    '20:00–21:00',
    'All week',
    '',
  ]);
});
