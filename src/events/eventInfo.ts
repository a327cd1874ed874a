import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';

// What the event dialog shows in its list for an event: a state and a short text. The texts are in the columns `now`,
// `today`, `wait` and others of the event's table row, with a place for a time.

export type EventRow = RowOf<typeof TemplateReader.EVENT>;

/** State of an event in the list. The values are the pages of the controller `notice`. */
export enum Notice {
  ANOTHER_DAY,
  TODAY,
  NEXT,
  RUNS,
  BEGINS,
  ENDS,
}

export interface EventInfo {
  state: Notice;
  text: string;
  isDouble?: boolean;
}

/** How the list of events finds what it shows for an event. */
export interface ListedEvent {
  /** Whether the event has a red dot. */
  hasNews(): boolean;
  /** Whether the event is listed. An event without this function is always listed. */
  isHeld?(): boolean;
  /** Time at which the event opens next: -1 if it is open now, 0 if the time is unknown. */
  opensAt?(row: EventRow, now: number): number;
  info?(row: EventRow, now: number, isNext: boolean): EventInfo;
}

/** Result of `opensAt` for an event that is open now. */
export const OPEN_NOW = -1;

interface Announcement {
  start: number;
  now: number;
  /** Whether this event begins before all others. */
  isNext: boolean;
  /** Text for an event that begins today. */
  todayText: string;
  otherDayText: string;
}

/**
 * What the list shows for an event that has not begun. The next event of all has a countdown. The other ones show their
 * time today or, if they begin on another day, that day.
 */
export function infoBeforeStart(
  row: EventRow,
  { start, now, isNext, todayText, otherDayText }: Announcement,
): EventInfo {
  if (!TimeUtil.isSameDay(start, now)) return { state: Notice.ANOTHER_DAY, text: otherDayText };
  if (isNext) return { state: Notice.NEXT, text: fill(row.wait, leftUntil(start, now)) };
  return { state: Notice.TODAY, text: todayText };
}

export const fill = (text: string, ...values: unknown[]) => TemplateReader.formate2(text, values);

export const leftUntil = (time: number, now: number) => ComFunConfig.frameTime(Math.max(0, time - now));
