import { platform } from '../engine/Platform';
import { DAY, midnight, HOUR, MINUTE } from './day';
import { GameConfig } from './GameConfig';
import { GameDataConfig } from './GameDataConfig';

interface Format {
  /** Whether year, month, day, hour, minute and second are written: 1 for yes, 0 for no, in this order. */
  format: readonly number[];
  /** Row of `strArr` to write after the numbers: 0 for separators such as "-" and ":", 1 for abbreviated units. */
  isChs: 0 | 1;
}

// Positions in `Format.format`.
const DAY_FIELD = 2;
const HOUR_FIELD = 3;
const MINUTE_FIELD = 4;
const SECOND_FIELD = 5;

/** Units of durations, which have no years and months. */
const DURATION_UNITS: [field: number, unitSeconds: number][] = [
  [DAY_FIELD, DAY],
  [HOUR_FIELD, HOUR],
  [MINUTE_FIELD, MINUTE],
  [SECOND_FIELD, 1],
];

/**
 * Dates, clock times and durations. Times are unix seconds. Read all calendar fields through this class, because it
 * converts them to the server's time zone.
 */
export class TimeUtil {
  static readonly hms = 'hms';
  static readonly ymd = 'ymd';
  static readonly ymd_hms = 'ymd_hms';
  static readonly ymd_hm = 'ymd_hm';
  static readonly YMD_hm = 'YMD_hm';
  static readonly ms = 'ms';
  static readonly hm = 'hm';

  static readonly formatObj: Readonly<Record<string, Format>> = {
    hms: { format: [0, 0, 0, 1, 1, 1], isChs: 0 },
    ymd: { format: [1, 1, 1, 0, 0, 0], isChs: 0 },
    ymd_hms: { format: [1, 1, 1, 1, 1, 1], isChs: 0 },
    ymd_hm: { format: [1, 1, 1, 1, 1, 0], isChs: 0 },
    YMD_hm: { format: [1, 1, 1, 1, 1, 0], isChs: 1 },
    ms: { format: [0, 0, 0, 0, 1, 1], isChs: 0 },
    hm: { format: [0, 0, 0, 1, 1, 0], isChs: 0 },
  };
  /** Texts after year, month, day, hour, minute and second: plain separators, or abbreviated units. */
  static readonly strArr: readonly (readonly string[])[] = [
    ['-', '-', '', ':', ':', ''],
    ['y ', 'm ', 'd', 'h ', 'min', 's'],
  ];

  /**
   * The date object that all operations share; each operation sets it first. Its UTC fields hold the server's local
   * time.
   */
  static readonly date = new Date(0);
  private static serverTime = 0;
  private static serverTimeSince = 0;

  /** The device's clock in seconds. Use it only to measure intervals. */
  static get curTimeStamp(): number {
    return platform.now() / 1000;
  }

  /** The server's time in seconds, calculated from the last time that the server has sent. */
  static get curStimeStamp(): number {
    const passed = TimeUtil.curTimeStamp - TimeUtil.serverTimeSince;
    return TimeUtil.serverTime ? Math.floor(TimeUtil.serverTime + passed) : Math.floor(TimeUtil.curTimeStamp);
  }

  static refTimeStampVal(seconds: number): void {
    TimeUtil.serverTime = seconds;
    TimeUtil.serverTimeSince = TimeUtil.curTimeStamp;
  }

  static setTime(date: Date, milliseconds: number): void {
    date.setTime(milliseconds + GameConfig.serverZone * 3600000);
  }

  /** Returns the unix time, in milliseconds, of a date that was set by `setTime`. */
  private static timeOf(date: Date): number {
    return date.getTime() - GameConfig.serverZone * 3600000;
  }

  static getFullYear(date: Date): number {
    return date.getUTCFullYear();
  }

  /** The month: 0 for January to 11 for December. */
  static getMonth(date: Date): number {
    return date.getUTCMonth();
  }

  static getDate(date: Date): number {
    return date.getUTCDate();
  }

  /** The weekday: 0 for Sunday to 6 for Saturday. */
  static getDay(date: Date): number {
    return date.getUTCDay();
  }

  static getHours(date: Date): number {
    return date.getUTCHours();
  }

  static getMinutes(date: Date): number {
    return date.getUTCMinutes();
  }

  static getSeconds(date: Date): number {
    return date.getUTCSeconds();
  }

  static setDate(date: Date, day: number): void {
    date.setUTCDate(day);
  }

  static setHours(date: Date, hours: number, minutes?: number, seconds?: number, milliseconds?: number): number {
    date.setUTCHours(
      hours,
      minutes ?? date.getUTCMinutes(),
      seconds ?? date.getUTCSeconds(),
      milliseconds ?? date.getUTCMilliseconds(),
    );
    return TimeUtil.timeOf(date);
  }

  static setMinutes(date: Date, minutes: number): void {
    date.setUTCMinutes(minutes);
  }

  static setSeconds(date: Date, seconds: number): void {
    date.setUTCSeconds(seconds);
  }

  static setMilliseconds(date: Date, milliseconds: number): void {
    date.setUTCMilliseconds(milliseconds);
  }

  private static at(seconds: number): Date {
    TimeUtil.setTime(TimeUtil.date, seconds * 1000);
    return TimeUtil.date;
  }

  /**
   * Writes a date and clock time in a format of `formatObj`: with `key` 'ymd_hm', "2024-03-01 08:05". Without `pad`,
   * "2024-3-1 8:5".
   */
  static getDateTimeStr(seconds: number, key: string, pad = true): string {
    // The `format` of 'ymd_hm' is [1, 1, 1, 1, 1, 0]: year to minute, without the seconds.
    const entry = formatOf(key);
    if (!entry) return '';
    const date = TimeUtil.at(seconds);
    const values = [
      TimeUtil.getFullYear(date),
      TimeUtil.getMonth(date) + 1,
      TimeUtil.getDate(date),
      TimeUtil.getHours(date),
      TimeUtil.getMinutes(date),
      TimeUtil.getSeconds(date),
    ];
    const fieldTexts = values.map((value, field) => {
      const isShown = entry.format[field];
      if (!isShown) return '';
      const blankBeforeClockTime = field === DAY_FIELD ? ' ' : '';
      return padded(value, pad) + separator(entry, field) + blankBeforeClockTime;
    });
    return fieldTexts.join('');
  }

  /**
   * Writes a duration in a format of `formatObj`: with `key` 'hms', 65 seconds are "00:01:05". With `skip`, leading zeros
   * are left out ("01:05"). Without `pad`, "1:5".
   */
  static getTimeStr(seconds: number, key: string, skip = true, pad = true): string {
    const entry = formatOf(key);
    if (!entry) return '';
    let remaining = Math.max(0, Math.floor(seconds));
    let text = '';
    for (const [field, unitSeconds] of DURATION_UNITS) {
      const isShown = entry.format[field];
      if (!isShown) continue;
      const value = Math.floor(remaining / unitSeconds);
      remaining -= value * unitSeconds;
      // The seconds are always written, so that no time left is "00".
      const isLeadingZero = !value && !text && field !== SECOND_FIELD;
      if (!skip || !isLeadingZero) text += padded(value, pad) + separator(entry, field);
    }
    return text;
  }

  /** Midnight of the day that contains the time, moved by whole days. */
  static getMidNightTime(seconds = TimeUtil.curStimeStamp, dayOffset = 0): number {
    return midnight(seconds) + dayOffset * DAY;
  }

  /** The given clock time on the day that contains `seconds`, as unix seconds. */
  static getAppointTime(
    seconds: number,
    hour: number | string,
    minute: number | string = 0,
    second: number | string = 0,
  ): number {
    return TimeUtil.getMidNightTime(seconds) + Number(hour) * 3600 + Number(minute) * 60 + Number(second);
  }

  static getTodayTimeStamp(hour: number | string, minute: number | string = 0, second: number | string = 0): number {
    return TimeUtil.getAppointTime(TimeUtil.curStimeStamp, hour, minute, second);
  }

  static getTimeStamp(hour: number | string, minute: number | string = 0, second: number | string = 0): number {
    return TimeUtil.getTodayTimeStamp(hour, minute, second);
  }

  static getTimeHours(seconds: number): number {
    return TimeUtil.getHours(TimeUtil.at(seconds));
  }

  static getTimeMinutes(seconds: number): number {
    return TimeUtil.getMinutes(TimeUtil.at(seconds));
  }

  static getTimeSeconds(seconds: number): number {
    return TimeUtil.getSeconds(TimeUtil.at(seconds));
  }

  static getTimeDate(seconds: number): number {
    return TimeUtil.getDate(TimeUtil.at(seconds));
  }

  /** The month: 1 for January to 12 for December. */
  static getTimeMonth(seconds: number): number {
    return TimeUtil.getMonth(TimeUtil.at(seconds)) + 1;
  }

  /** The weekday: 0 for Sunday to 6 for Saturday. */
  static getTimeDay(seconds: number): number {
    return TimeUtil.getDay(TimeUtil.at(seconds));
  }

  /** The weekday: 1 for Monday to 7 for Sunday. */
  static getTimeDay2(seconds: number): number {
    return TimeUtil.getTimeDay(seconds) || 7;
  }

  static isSameDay(a: number, b: number): boolean {
    return TimeUtil.getMidNightTime(a) === TimeUtil.getMidNightTime(b);
  }

  static isToday(seconds: number): boolean {
    return TimeUtil.isSameDay(seconds, TimeUtil.curStimeStamp);
  }

  /** Whether two times are in the same week. Weeks begin on Monday. */
  static isSameWeek(a: number, b: number): boolean {
    const days = (TimeUtil.getMidNightTime(a) - TimeUtil.getMidNightTime(b)) / DAY;
    return days === TimeUtil.getTimeDay2(a) - TimeUtil.getTimeDay2(b);
  }

  /** Calendar days between two times, whichever comes first. */
  static getTimeDiffDay(a: number, b: number): number {
    return Math.abs(Math.round((TimeUtil.getMidNightTime(a) - TimeUtil.getMidNightTime(b)) / DAY));
  }

  /** Seconds that have passed on the device's clock since `since`. */
  static getTimeDiffToNow(since: number, _seconds = true): number {
    return TimeUtil.curTimeStamp - since;
  }

  /**
   * Unix time of `hour` o'clock on the day that lies `daysBack` days before the next Monday after `seconds`. For
   * example, `daysBack` 1 is the Sunday of the same week.
   */
  static getFixedUnixTime(daysBack: number, hour: number, seconds: number): number {
    const next = seconds + GameDataConfig.WEEKTIME;
    return TimeUtil.getMidNightTime(next, 1 - TimeUtil.getTimeDay2(next) - daysBack) + hour * 3600;
  }

  /** The first time at or after `seconds` that has the given weekday (1 for Monday to 7, 0 is also Sunday) and hour. */
  static getFixedUnixTime2(day: number, hour: number, seconds: number): number {
    const sameWeek = TimeUtil.getMidNightTime(seconds, (day || 7) - TimeUtil.getTimeDay2(seconds)) + hour * 3600;
    if (sameWeek < seconds) return sameWeek + GameDataConfig.WEEKTIME;
    // An `hour` of 24 or more means a later day, so the time of the week before may still be ahead.
    if (sameWeek >= seconds + GameDataConfig.WEEKTIME) return sameWeek - GameDataConfig.WEEKTIME;
    return sameWeek;
  }

  /** A countdown with hours, which may be more than a day: 26:03:09. */
  static numberToTime(seconds: number): string {
    return TimeUtil.getTimeStr(seconds, TimeUtil.hms, false);
  }

  /** A countdown. The hours are left out if less than an hour remains. */
  static numberToTime1(seconds: number): string {
    return TimeUtil.getTimeStr(seconds, seconds >= 3600 ? TimeUtil.hms : TimeUtil.ms, false);
  }

  /**
   * Converts a date of the server's calendar, "2026-05-01 08:00:00", to unix seconds. Slashes are allowed, and the
   * clock time may be missing.
   */
  static dateToTimestamp(text: string): number {
    const fields = text
      .split(/[^\d]+/)
      .filter(Boolean)
      .map(Number);
    if (fields.length < 3) return 0;
    const [year, month, day, hour = 0, minute = 0, second = 0] = fields;
    return Date.UTC(year, month - 1, day, hour, minute, second) / 1000 - GameConfig.serverZone * 3600;
  }
}

function formatOf(key: string): Format | null {
  const entry = Object.hasOwn(TimeUtil.formatObj, key) ? TimeUtil.formatObj[key] : null;
  return entry?.format ? entry : null;
}

function padded(value: number, pad: boolean): string {
  return pad && value < 10 ? `0${value}` : String(value);
}

/** The text behind a number. Units follow every number, but "-" and ":" only stand between two numbers. */
function separator(entry: Format, field: number): string {
  return entry.isChs || entry.format[field + 1] ? TimeUtil.strArr[entry.isChs][field] : '';
}
