import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { rankBy } from '../core/Standings';

export interface Report {
  reUid: number;
  oppositeName: string;
  lv: number;
  challengeValid: string;
  winValid: string;
  rankChange: number;
  /** Milliseconds. */
  battTime: number;
  reportId: number;
  battleType: number;
}

interface Climber {
  stage: number;
  /** The best place in this stage, 0 for none. */
  best: number;
  /** By how many places the last battle moved him. */
  change: number;
  /** Who is on offer. */
  offered: number[];
  /** Defeats that he has not looked at. */
  defeats: number;
  /** Who beat him last: he will be offered him for his revenge. */
  beatenBy: number;
}

const beginner = (): Climber => ({ stage: 1, best: 0, change: 0, offered: [], defeats: 0, beatenBy: 0 });

/** What the arena keeps of a lord beside his place. */
export const climberOf = (player: Player): Climber => player.slice('arena', beginner);

/** Those who have come up to a stage and not won a place there yet, by stage. */
export const WAITING = 22_101;
rankBy(WAITING, (player) => {
  const { stage, best } = player.look('arena', beginner);
  return isComputerPlayer(player.uid) || stage === 1 || best ? null : { score: [stage], shown: null };
});

const MOST_REPORTS = 30;

/** Battles of the arena, or of a temple. */
export const arenaReports = (player: Player, temple = 0): Report[] =>
  player.slice(temple ? `templeReports${temple}` : 'arenaReports', () => ({ list: [] as Report[] })).list;

export function addReport(player: Player, report: Report, temple = 0): void {
  const list = arenaReports(player, temple);
  list.push(report);
  list.splice(0, list.length - MOST_REPORTS);
}
