import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { type Hours, hoursOf } from './escortRules';

// Hours of the day in which carts with goods bring double rewards.

/** Hours with double rewards on the day of `time`, or `day` days later. */
function doubleHoursOf(time: number, day = 0): Hours[] {
  return hoursOf(TemplateReader.getGameConfig(Setting.ESCORT_DOUBLE_HOURS), TimeUtil.getMidNightTime(time, day));
}

/** The hours with double rewards that contain `time`; both times are 0 if there are none. */
export function getDoubleHours(time: number): Hours {
  const none = { startTime: 0, endTime: 0 };
  return doubleHoursOf(time).find(({ startTime, endTime }) => time >= startTime && time < endTime) ?? none;
}

export function IsDoubleHours(time = CharData.time): boolean {
  return getDoubleHours(time).startTime > 0;
}

/** The next hours with double rewards that have not begun yet. */
export function getRecentDoubleHours(time: number): { startTime: number; startStr: string; endStr: string } {
  const next = [...doubleHoursOf(time), ...doubleHoursOf(time, 1)].find(({ startTime }) => startTime > time);
  const clockText = (at = 0) => (at ? TimeUtil.getDateTimeStr(at, TimeUtil.hm) : '');
  return { startTime: next?.startTime ?? 0, startStr: clockText(next?.startTime), endStr: clockText(next?.endTime) };
}
