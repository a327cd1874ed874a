import { splitList } from '../core/splitList';

// What client and server know alike of the posts in cities.

/** What the one request for offices does, and what the server says unasked. */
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

/** Where the pay of a post comes from; also the look of its line. */
enum Income {
  SEAT,
  FAVOUR,
  RANK,
  LEGION,
}

export interface IncomeLine {
  /** "type:id:count" for each minute. */
  reward: string;
  source: Income;
}

/** What the holder of a post is paid for. */
export interface Paid {
  money?: string;
  rank?: string;
  favour?: string;
  /** Only in a city of the holder's own legion. */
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
/** As many teams as defend a post have to challenge it. */
export const teamsFor = (post: { npc: string }): number => splitList(post.npc).length;
export const postType = (post: number): number => post % 10;

/** All posts rest for some hours of the day: "from,until". */
export function isRestHour(hour: number, setting: string): boolean {
  const [from, until] = setting.split(',').map(Number);
  return from <= hour && hour < until;
}

/** What strengthens officers of one legion who sit in the same city; 0 for a single one. */
export const brotherhood = (officers: number): number => (officers < 2 ? 0 : 50001 + officers - 2);

/** A fight for a post: "attacker's heroes,defender's heroes,won,report". */
interface SeatFight {
  isWon: boolean;
  /** 0: it has not taken place. */
  report: string;
}

/** The fights of a challenge by their teams, after "attacker,name,defender,name,time,kind"; null where nothing is told. */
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
  const known = fights.filter((fight) => fight !== null);
  return known.filter(({ isWon }) => isWon).length > known.length / 2;
}
