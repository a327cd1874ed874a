/*
 * Checks the text formats and calendar arithmetic of TimeUtil. Dates are written in the server's
 * local time, converted to unix seconds and mostly turned back into text, so one set of expected
 * values holds for every tested zone.
 */
import { afterEach, expect, it } from 'vitest';
import { GameConfig } from './GameConfig';
import { TimeUtil } from './TimeUtil';

const at = (text: string) => TimeUtil.dateToTimestamp(text);
const shown = (seconds: number) => TimeUtil.getDateTimeStr(seconds, 'ymd_hms');

afterEach(() => {
  GameConfig.serverZone = 0;
});

it('writes dates and durations in the format of a key', () => {
  const time = at('2026-03-01 08:05:09');
  expect([
    shown(time),
    TimeUtil.getDateTimeStr(time, 'hm'),
    TimeUtil.getDateTimeStr(time, 'none'),
    TimeUtil.getDateTimeStr(time, 'toString'),
  ]).toEqual(['2026-03-01 08:05:09', '08:05', '', '']);
  // A unit missing from the format flows into the next smaller one: 3725 s without hours is 62 min
  // 5 s.
  expect(
    [
      [125, 'hms'],
      [0, 'hms'],
      [3725, 'ms'],
      [90000, 'hms'],
    ].map(([seconds, key]) => TimeUtil.getTimeStr(seconds as number, key as string)),
  ).toEqual(['02:05', '00', '62:05', '25:00:00']);
  expect(TimeUtil.getTimeStr(125, 'hms', false)).toBe('00:02:05');
});

it.each([0, 8, -5])("computes days, weeks and weekly times in the server's time zone (%d h from UTC)", (zone) => {
  // Must precede the `at` calls, which subtract the zone when they run.
  GameConfig.serverZone = zone;
  const sunday = at('2026-03-01 23:59:00');
  const monday = at('2026-03-02 00:01:00');
  expect([
    TimeUtil.isSameDay(sunday, monday),
    TimeUtil.isSameWeek(sunday, monday),
    TimeUtil.isSameWeek(monday, at('2026-03-08 12:00:00')),
  ]).toEqual([false, false, true]);
  // Midnights are compared, so two minutes across midnight count as one day.
  expect([TimeUtil.getTimeDay(sunday), TimeUtil.getTimeDay2(sunday), TimeUtil.getTimeDiffDay(monday, sunday)]).toEqual([
    0, 7, 1,
  ]);
  // Counted back from the next Monday, 9 March.
  expect([shown(TimeUtil.getFixedUnixTime(1, 21, monday)), shown(TimeUtil.getFixedUnixTime(0, 5, monday))]).toEqual([
    '2026-03-08 21:00:00',
    '2026-03-09 05:00:00',
  ]);
  // Monday 00:00 is already a minute past at 00:01, so the last case moves a week ahead.
  expect([
    shown(TimeUtil.getFixedUnixTime2(1, 5, monday)),
    shown(TimeUtil.getFixedUnixTime2(0, 21, sunday)),
    shown(TimeUtil.getFixedUnixTime2(1, 0, monday)),
  ]).toEqual(['2026-03-02 05:00:00', '2026-03-08 21:00:00', '2026-03-09 00:00:00']);
});
