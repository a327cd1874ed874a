import { DAY, GAME_DAY_START } from '../core/day';
import { splitList } from '../core/splitList';

export enum Job {
  LEADER = 1,
  DEPUTY,
  CAPTAIN,
  MEMBER,
}

/** How posts are filled: by members with the right to appoint, or by the leader and by contests. */
export enum JobSystem {
  APPOINTMENT = 1,
  CONTEST,
}

/**
 * Seats (the places of a legion post) are separate for the members with the highest contribution and for the strongest
 * ones.
 */
export enum SeatKind {
  CONTRIBUTION,
  POWER,
}

/**
 * Wage that a member can still claim today. A post is paid once a day: a new holder gets a member's wage until the next
 * day.
 */
export enum Wage {
  POST_WAGE,
  CLAIMED,
  MEMBER_WAGE,
}

export const NAME_LENGTH = { min: 2, max: 12 };
export const TAG_LENGTH = 3;
/** Ids of the signs that are reserved for the king's legion. */
export const KING_SIGNS = ['101', '102'];
export const NOTICE_LENGTH = 200;
/** Price in gold for founding or renaming a legion. */
export const NAME_PRICE = 500;
export const MOST_APPLICATIONS = 5;

/** Start and end of the game day that contains `now`. */
export function dayAround(now: number, midnight: number): [start: number, end: number] {
  const turn = midnight + GAME_DAY_START;
  const start = now < turn ? turn - DAY : turn;
  return [start, start + DAY];
}

/** Seconds that a player must wait after leaving a legion. `left` is the number of legions that he had left before. */
export function exitPause(pauses: string, left: number): number {
  const list = splitList(pauses).map(Number);
  return list[Math.min(left, list.length - 1)] ?? 0;
}

/** Number of seats that a post has of each kind; the leader has one. `jobnum` has the form "1:1,2:4,3:6". */
export function seatsOf(jobnum: string, job: Job): number {
  const seats = Number(splitList(jobnum)[job - 1]?.split(':')[1] ?? 0);
  return job === Job.LEADER ? seats : Math.floor(seats / 2);
}

interface Holder {
  job: Job;
  kind: SeatKind;
  site: number;
}

/**
 * The holders of a post's seats, by index. A member without a valid seat, or whose seat is taken, gets the first free
 * one.
 */
export function seatHolders<T extends Holder>(
  members: readonly T[],
  job: Job,
  kind: SeatKind,
  count: number,
): (T | null)[] {
  const seats = Array<T | null>(count).fill(null);
  const waiting: T[] = [];
  for (const member of members) {
    if (member.job !== job || (job !== Job.LEADER && member.kind !== kind)) continue;
    if (seats[member.site - 1] === null) seats[member.site - 1] = member;
    else waiting.push(member);
  }
  for (const member of waiting) {
    const freeSeat = seats.indexOf(null);
    if (freeSeat >= 0) seats[freeSeat] = member;
  }
  return seats;
}

/** Seconds that a new member must wait before he can take a post by himself. */
const NEWCOMER_SECONDS = 3 * DAY;

export const isNewcomer = (joined: number, now: number): boolean => now < joined + NEWCOMER_SECONDS;

/** Time from which a member can take or contest a seat of a kind. `last` is the time of his previous contest for it. */
export const nextContest = (last: number, pause: number, joined: number): number =>
  Math.max(last + pause, joined + NEWCOMER_SECONDS);

/**
 * Rights that players lose while the legion's leader is a computer player: to remove members and to give up cities.
 * Such a leader would not repair the damage.
 */
const RESERVED_FOR_LEADER = ['kick', 'drop'];

export const isReservedForLeader = (isLedByLord: boolean, right: string): boolean =>
  isLedByLord && RESERVED_FOR_LEADER.includes(right);

/**
 * Whether the battle of a crusade (planned attack on a city) is in progress. During it no member can be dismissed,
 * since he would lose his reward. `ended` is 0 until the battle is over.
 */
export const isUnderWay = (start: number, ended: number, now: number): boolean => start <= now && !ended;

interface Absence {
  /** Whether this is a computer player. */
  isLord: boolean;
  job: Job;
  online: boolean;
  seen: number;
}

const ABSENCE_SECONDS: Record<number, number> = {
  [Job.DEPUTY]: 2 * DAY,
  [Job.CAPTAIN]: 2 * DAY,
  [Job.MEMBER]: 3 * DAY,
};

/**
 * Whether a member can replace an absent leader. He can if all members above him have been away too. Computer players
 * count neither as absent nor as candidates, and a leader who is one cannot be replaced.
 */
export function mayImpeach(own: { job: Job; joined: number }, members: readonly Absence[], now: number): boolean {
  const leader = members.find(({ job }) => job === Job.LEADER);
  if (!leader || leader.isLord || own.job <= Job.LEADER || isNewcomer(own.joined, now)) return false;
  return members
    .filter(({ isLord, job }) => job < own.job && !isLord)
    .every(({ online, seen }) => !online && now - seen >= ABSENCE_SECONDS[own.job]);
}

/**
 * Resources "type:id:count,…" for a number of hours. `bonus` is the bonus of the post in ten-thousandths; `period` is
 * the number of seconds for which the counts in the table apply.
 */
export function hourlyYield(rewards: string, bonus: number, period: number, hours: number): string {
  return splitList(rewards)
    .map((entry) => entry.split(':'))
    .map(([type, id, count]) => {
      const gained = Math.floor((Number(count) * (10000 + bonus) * 3600 * hours) / (10000 * period));
      return `${type}:${id}:${gained}`;
    })
    .join(',');
}

/** Kinds of missions for the next legion level, with the form of their `param`. */
export enum LevelMission {
  /** `param` is "count,level:level…": number of cities to hold, and the values of `cityType` that count. */
  HOLD_CITIES = 1003,
  /** `param` is "count,level": number of wars to win, and the `cityType` of the cities that count. */
  WIN_CITY_WARS = 1004,
  MEMBERS = 1018,
  POWER = 1021,
}
/** Level missions whose `param` is the id of a city. */
export const CITY_MISSIONS = [1001, 1002];
/** Level missions whose `param` is "count,city". */
export const COUNTED_CITY_MISSIONS = [1011, 1012, 1013, 1014, 1015];

/** Values of `type` in the table of prestige rewards. */
export enum PrestigeReward {
  LEGION = 1,
  WEEKLY_BOX,
}
