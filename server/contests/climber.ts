import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { rankBy } from '../core/Standings';

/** A battle as the reports of one of the two players show it. */
export interface Report {
  reUid: number;
  oppositeName: string;
  lv: number;
  /** "true" if the player was the attacker. */
  challengeValid: string;
  /** "true" if the player has won. */
  winValid: string;
  rankChange: number;
  /** Time of the battle in milliseconds. */
  battTime: number;
  reportId: number;
  battleType: number;
}

export interface Climber {
  stage: number;
  /** Best place so far in the ranking of this arena stage (league), 0 for none. */
  best: number;
  /** Places gained by the last battle. Negative if places were lost. */
  change: number;
  /** Uids of the opponents whom the player can attack now. */
  offered: number[];
  /** Defeats since the player last opened his battle reports. */
  defeats: number;
  /** Uid of the player who beat him last and is offered for revenge, 0 for none. */
  beatenBy: number;
}

const newClimber = (): Climber => ({ stage: 1, best: 0, change: 0, offered: [], defeats: 0, beatenBy: 0 });

/** A player's state in the arena. His place is stored in the ladder, the ranking of his stage. */
export const climberOf = (player: Player): Climber => player.slice('arena', newClimber);

/**
 * Ranking of players who have moved up a stage (league) of the arena and have not yet won a place there. The score is
 * the stage.
 */
export const UNPLACED_RANKING = 22_101;
rankBy(UNPLACED_RANKING, (player) => {
  const { stage, best } = player.look('arena', newClimber);
  return isComputerPlayer(player.uid) || stage === 1 || best ? null : { score: [stage], shown: null };
});

const MOST_REPORTS = 30;

/** Battle reports of the arena, or of the pantheon's temple `temple`. */
export const arenaReports = (player: Player, temple = 0): Report[] =>
  player.slice(temple ? `templeReports${temple}` : 'arenaReports', () => ({ list: [] as Report[] })).list;

export function addReport(player: Player, report: Report, temple = 0): void {
  const list = arenaReports(player, temple);
  list.push(report);
  list.splice(0, list.length - MOST_REPORTS);
}
