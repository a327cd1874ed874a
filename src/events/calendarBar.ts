import { ResConfig } from '../core/ResConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { hoursText } from './calendarDetail';
import { ENDLESS, type TimeAxisItemData } from './TimeAxisItem';
import { TimeAxisLogic } from './TimeAxisLogic';

// The bars of the events in the calendar.

/** Columns are counted from 1. The first one is yesterday. */
const COLUMN_OF_TODAY = 2;

/** Draws a bar across the days on which an event runs. The bar is filled up to today. */
export function drawBar(
  button: UiOf<'AcEvent/calendar_bar'>,
  span: TimeAxisItemData,
  { name, columnWidth }: { name: string; columnWidth: number },
): void {
  const { wStar: firstColumn, wEnd: lastColumn, tStar: start, tEnd: end } = span;
  const days = lastColumn - firstColumn + 1;
  button.x = columnWidth * (firstColumn - 1);
  button.width = columnWidth * days;
  const bar = button.getChild('bar_day');
  // A bar of one day only has room for its name and hours.
  bar.setPage('c_days', days === 1);
  bar.max = days;
  bar.value = Math.max(0, COLUMN_OF_TODAY - firstColumn + 1);
  const continuesLater = start === ENDLESS || end > TimeAxisLogic.m_tEnd;
  bar.setPage('c_bg', continuesLater);
  bar.setPage('c_state', !isRunning(span));
  bar.getChild('text_name').text = name;
  bar.getChild('text_hours').text = hoursText(span);
}

/** Shows the first two rewards at the end of a bar. A single one stands at the very end. */
export function drawBarRewards(bar: UiOf<'AcEvent/calendar_bar.bar_day'>, rewards: string[]): void {
  const [last, secondLast] = rewards.slice(0, 2).reverse();
  const pictureOfReward = (reward?: string) => (reward ? ResConfig.getUItemIconUrl(reward.split(':')[1]) : '');
  bar.getChild('icon_reward1').url = pictureOfReward(secondLast);
  bar.getChild('icon_reward2').url = pictureOfReward(last);
}

/** Whether an event runs now. An event without start and end times runs on each day of its bar. */
function isRunning({ tStar, tEnd, wStar, wEnd }: TimeAxisItemData): boolean {
  if (tStar === ENDLESS || tEnd === ENDLESS) return wStar <= COLUMN_OF_TODAY && COLUMN_OF_TODAY <= wEnd;
  return tStar <= CharData.time && CharData.time <= tEnd;
}
