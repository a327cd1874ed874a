import { splitList } from '../core/splitList';

// Rules for the offices (official posts that players hold in cities); client and server share them.

/** What a request about offices does, or what the server reports without a request. */
export enum OfficeAction {
  ALL,
  SEAT_CHANGED,
  OWN_CHANGED,
  LOOK,
  CHALLENGE,
  REVIVE,
  OUTCOME = 7,
  LEAVE,
  FAVOUR_CHANGED,
  RISE,
  COLLECT,
  BUY_REVIVALS,
}

/** Source of an officer's pay. The value also selects the look of the list row that shows this pay. */
enum Income {
  SEAT,
  FAVOUR,
  RANK,
  LEGION,
}

export interface IncomeLine {
  /** Pay per minute: "type:id:count". */
  reward: string;
  source: Income;
}

/** Pay per minute of an officer, by source. */
export interface Paid {
  money?: string;
  rank?: string;
  favour?: string;
  /** Paid only in a city of the holder's own legion. */
  legion?: string;
}

export function incomeLines({ money, rank, favour, legion }: Paid): IncomeLine[] {
  const lines = (source: Income, text?: string) => splitList(text).map((reward) => ({ reward, source }));
  return [
    ...lines(Income.SEAT, money),
    ...lines(Income.RANK, rank),
    ...lines(Income.FAVOUR, favour),
    ...lines(Income.LEGION, legion),
  ];
}

export const postsOf = (city: { officerid?: string } | undefined): number[] => splitList(city?.officerid).map(Number);
/** Number of teams with which a player challenges the holder of an office: as many as defend it. */
export const teamsFor = (post: { npc: string }): number => splitList(post.npc).length;
export const postType = (post: number): number => post % 10;

/**
 * Whether all offices (players' official posts in cities) are closed at that hour, so that no player can take or leave
 * one. `setting`: "from,until".
 */
export function isRestHour(hour: number, setting: string): boolean {
  const [from, until] = setting.split(',').map(Number);
  return from <= hour && hour < until;
}

/** Id of the buff for officers of one legion in the same city; 0 for a single officer. */
export const legionBuffOf = (officers: number): number => (officers < 2 ? 0 : 50001 + officers - 2);

/** One fight of a challenge, from "attacker's heroes,defender's heroes,won,report". */
interface SeatFight {
  isWon: boolean;
  /** Id of the battle report; "0" if the fight has not taken place. */
  report: string;
}

/** Reads "attacker,name,defender,name,time,kind;fight;…". A fight without data is null. */
export function readOutcome(text: string): { attacker: number; fights: (SeatFight | null)[] } {
  const [head, ...parts] = text.replace(/;+$/, '').split(';');
  const fights: (SeatFight | null)[] = [];
  for (const part of parts) {
    const [, , won, report] = part.split(',');
    if (Number(report) === 0) break;
    fights.push(report === undefined ? null : { isWon: Number(won) > 0, report });
  }
  return { attacker: Number(head.split(',')[0]), fights };
}

export function isPostWon(fights: readonly ({ isWon: boolean } | null)[]): boolean {
  const knownFights = fights.filter((fight) => fight !== null);
  return knownFights.filter(({ isWon }) => isWon).length > knownFights.length / 2;
}
