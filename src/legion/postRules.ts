import { DAY } from '../core/day';
import { splitList } from '../core/splitList';

// Rules for the posts of a legion, which client and server share: who can hold a post, and who can replace whom.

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

/**
 * Number of seats that a post has of each kind; the leader has one. `jobnum` contains all seats as "post:seats", for
 * example "1:1,2:4,3:6".
 */
export function seatsOf(jobnum: string, job: Job): number {
  const allSeats = Number(splitList(jobnum)[job - 1]?.split(':')[1] ?? 0);
  return job === Job.LEADER ? allSeats : Math.floor(allSeats / 2);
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
  const membersWithoutSeat: T[] = [];

  for (const member of members) {
    const isOfKind = job === Job.LEADER || member.kind === kind;
    if (member.job !== job || !isOfKind) continue;
    // Seats count from 1.
    const ownSeat = member.site - 1;
    // `undefined` for a seat that does not exist.
    if (seats[ownSeat] === null) seats[ownSeat] = member;
    else membersWithoutSeat.push(member);
  }

  for (const member of membersWithoutSeat) {
    const freeSeat = seats.indexOf(null);
    if (freeSeat >= 0) seats[freeSeat] = member;
  }
  return seats;
}

/** Seconds that a new member must wait before he can take a post by himself. */
const NEWCOMER_SECONDS = 3 * DAY;

export const isNewcomer = (joined: number, now: number): boolean => now < joined + NEWCOMER_SECONDS;

/** Time from which a member can take or contest a seat of the kind for which he has competed at `lastContest`. */
export const nextContest = (lastContest: number, pause: number, joined: number): number =>
  Math.max(lastContest + pause, joined + NEWCOMER_SECONDS);

/**
 * Rights that players lose while the legion's leader is a computer player: to remove members and to give up cities.
 * Such a leader would not repair the damage.
 */
const RESERVED_FOR_LEADER = ['kick', 'drop'];

export const isReservedForLeader = (isLedByLord: boolean, right: string): boolean =>
  isLedByLord && RESERVED_FOR_LEADER.includes(right);

/** What decides whether a member counts as absent. */
interface Absence {
  /** Whether this is a computer player. */
  isLord: boolean;
  job: Job;
  online: boolean;
  seen: number;
}

/** How long all members above must have been away, by the post of the member who wants to replace the leader. */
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
  if (!leader || leader.isLord) return false;
  if (own.job <= Job.LEADER || isNewcomer(own.joined, now)) return false;
  // A smaller number is a higher post.
  const playersAbove = members.filter(({ isLord, job }) => job < own.job && !isLord);
  return playersAbove.every(({ online, seen }) => !online && now - seen >= ABSENCE_SECONDS[own.job]);
}
