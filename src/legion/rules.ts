import { DAY, DAY_TURN } from '../core/day';
import { splitList } from '../core/splitList';

export enum Job {
  LEADER = 1,
  DEPUTY,
  CAPTAIN,
  MEMBER,
}

/** How posts are given: by those whose post allows it, or by the leader and by contest. */
export enum JobSystem {
  APPOINTMENT = 1,
  CONTEST,
}

/** Posts of either kind have seats for those who gave most and for those who are strongest. */
export enum SeatKind {
  CONTRIBUTION,
  POWER,
}

/** What a member still gets today. A post pays once a day: whoever comes to it later has a member's wage until tomorrow. */
export enum Wage {
  OF_POST,
  TAKEN,
  OF_MEMBER,
}

export const NAME_LENGTH = { min: 2, max: 12 };
export const TAG_LENGTH = 3;
/** Signs that only the king's legion flies. */
export const KING_SIGNS = ['101', '102'];
export const NOTICE_LENGTH = 200;
/** Gold for founding a legion, and for another name. */
export const NAME_PRICE = 500;
export const MOST_APPLICATIONS = 5;

/** The start of the game day that holds a time, and its end. */
export function dayAround(now: number, midnight: number): [start: number, end: number] {
  const turn = midnight + DAY_TURN;
  const start = now < turn ? turn - DAY : turn;
  return [start, start + DAY];
}

/** Seconds before another legion takes somebody who has left so many. */
export function exitPause(pauses: string, left: number): number {
  const list = splitList(pauses).map(Number);
  return list[Math.min(left, list.length - 1)] ?? 0;
}

/** How many seats a post has of each kind; the leader has one. "1:1,2:4,3:6" */
export function seatsOf(jobnum: string, job: Job): number {
  const seats = Number(splitList(jobnum)[job - 1]?.split(':')[1] ?? 0);
  return job === Job.LEADER ? seats : Math.floor(seats / 2);
}

interface Holder {
  job: Job;
  kind: SeatKind;
  site: number;
}

/** Who sits where, by place. Whoever has no seat of his own, or one that is taken, gets the first that is free. */
export function seated<T extends Holder>(members: readonly T[], job: Job, kind: SeatKind, count: number): (T | null)[] {
  const seats = Array<T | null>(count).fill(null);
  const waiting: T[] = [];
  for (const member of members) {
    if (member.job !== job || (job !== Job.LEADER && member.kind !== kind)) continue;
    if (seats[member.site - 1] === null) seats[member.site - 1] = member;
    else waiting.push(member);
  }
  for (const member of waiting) {
    const free = seats.indexOf(null);
    if (free >= 0) seats[free] = member;
  }
  return seats;
}

/** Power over others is not for newcomers: so long a member waits before he takes a post by himself. */
const NEWCOMER = 3 * DAY;

export const isNewcomer = (joined: number, now: number): boolean => now < joined + NEWCOMER;

/** When a member may take or fight for a seat of a kind; `last`: when he did so before. */
export const nextContest = (last: number, pause: number, joined: number): number =>
  Math.max(last + pause, joined + NEWCOMER);

/** Where a lord leads whom nobody plays, these are his alone: he would win nothing back. */
const LEFT_TO_LORDS = ['kick', 'drop'];

export const isLeftToLord = (isLedByLord: boolean, right: string): boolean =>
  isLedByLord && LEFT_TO_LORDS.includes(right);

/** Of a crusade: nobody is dismissed meanwhile, since he would lose his part in it. `ended`: 0 until its battle is over. */
export const isUnderWay = (start: number, ended: number, now: number): boolean => start <= now && !ended;

interface Absence {
  /** Nobody plays him. */
  isLord: boolean;
  job: Job;
  online: boolean;
  seen: number;
}

const AWAY: Record<number, number> = { [Job.DEPUTY]: 2 * DAY, [Job.CAPTAIN]: 2 * DAY, [Job.MEMBER]: 3 * DAY };

/**
 * Whoever stands highest of those who are there may take the place of a leader who stays away. Lords whom nobody plays are always there:
 * they don't take it, and where one of them leads he stays.
 */
export function mayImpeach(own: { job: Job; joined: number }, members: readonly Absence[], now: number): boolean {
  const leader = members.find(({ job }) => job === Job.LEADER);
  if (!leader || leader.isLord || own.job <= Job.LEADER || isNewcomer(own.joined, now)) return false;
  return members
    .filter(({ isLord, job }) => job < own.job && !isLord)
    .every(({ online, seen }) => !online && now - seen >= AWAY[own.job]);
}

/** "type:id:count,…" of so many hours, with what a post adds in 10000ths. `period`: the seconds that the counts are meant for. */
export function hourlyYield(rewards: string, bonus: number, period: number, hours: number): string {
  return splitList(rewards)
    .map((entry) => entry.split(':'))
    .map(([type, id, count]) => {
      const gained = Math.floor((Number(count) * (10000 + bonus) * 3600 * hours) / (10000 * period));
      return `${type}:${id}:${gained}`;
    })
    .join(',');
}
