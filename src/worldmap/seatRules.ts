import { splitList } from '../core/splitList';

// Rules for the offices (official posts that players hold in cities); client and server share them.

/** Type of the lowest offices. */
export const WATCHMAN = 9;

/** Id of the lowest officer rank. */
export const LOWEST_RANK = 101;

/** What a request about offices does, or what the server reports without a request. */
export enum OfficeAction {
  /** Requests all offices of all cities. */
  ALL,
  SEAT_CHANGED,
  /** The player's own record as an officer has changed. */
  OWN_CHANGED,
  /** Requests a single office with the teams that defend it. */
  LOOK,
  CHALLENGE,
  /** Revives heroes that have fallen in challenges. */
  REVIVE,
  /** Result of a challenge. */
  OUTCOME = 7,
  LEAVE,
  /** The additional pay of a favoured city has changed. */
  FAVOUR_CHANGED,
  /** Takes the player to the next officer rank. */
  RISE,
  /** Collects the pay. */
  COLLECT,
  BUY_REVIVALS,
}

/** Source of an officer's pay. The value also selects the look of the list row that shows this pay. */
export enum Income {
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

/** Lists what an officer is paid each minute, with the source of each item. */
export function incomeLines({ money, rank, favour, legion }: Paid): IncomeLine[] {
  const linesFrom = (source: Income, rewards?: string) => splitList(rewards).map((reward) => ({ reward, source }));
  return [
    ...linesFrom(Income.SEAT, money),
    ...linesFrom(Income.RANK, rank),
    ...linesFrom(Income.FAVOUR, favour),
    ...linesFrom(Income.LEGION, legion),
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

/** A fight of a challenge. */
interface SeatFight {
  isWon: boolean;
  /** Id of the battle report; "0" if the fight has not taken place. */
  report: string;
}

/**
 * Reads the result of a challenge for an office: "attacker,name,defender,name,time,kind;fight;fight;…", in which a fight
 * is "attacker's heroes,defender's heroes,won,report". A fight without these fields is null.
 */
export function readOutcome(text: string): { attacker: number; fights: (SeatFight | null)[] } {
  const [head, ...fightTexts] = text.replace(/;+$/, '').split(';');
  const [attacker] = head.split(',');
  const fights = fightTexts.map(readFight);
  // The report 0 means that this fight and those after it have not taken place.
  const firstNotFought = fights.findIndex((fight) => fight && Number(fight.report) === 0);
  return { attacker: Number(attacker), fights: firstNotFought < 0 ? fights : fights.slice(0, firstNotFought) };
}

/** Reads "attacker's heroes,defender's heroes,won,report". Null if fields are missing. */
function readFight(text: string): SeatFight | null {
  const [, , won, report] = text.split(',');
  return report === undefined ? null : { isWon: Number(won) > 0, report };
}

export function isPostWon(fights: readonly ({ isWon: boolean } | null)[]): boolean {
  const knownFights = fights.filter((fight) => fight !== null);
  return knownFights.filter(({ isWon }) => isWon).length > knownFights.length / 2;
}
