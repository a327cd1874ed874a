import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Page } from '../../src/core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { lookOfRun, ofRun, type RunRecords } from '../activities/runRecords';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';
import type { GameServer } from '../core/GameServer';
import { everyLegion, type Legion, membershipOf, ofLegion } from './legions';

// Activities in which legions compete

/** The deed that brings points in a contest, by the page that shows the contest. */
const DEED_OF_CONTEST: Record<number, Deed | undefined> = {
  [PanelManageIdx.ACTIVITY_LEGION_RANK]: Deed.EARNED_POINTS,
  [PanelManageIdx.ACTIVITY_BATTLEFIELD_RANK]: Deed.BATTLE_WON,
  [Page.LEGION_RANK]: Deed.EARNED_POINTS,
  [Page.BATTLEFIELD_RANK]: Deed.BATTLE_WON,
};

interface Score {
  start: number;
  score: number;
  /** When the legion reached its score, in server seconds. */
  ts: number;
}

export const runningContests = (server: GameServer, deed: Deed): Run[] =>
  runningActivities({ server, now: server.now }, ({ panelid }) => DEED_OF_CONTEST[panelid] === deed).filter((run) =>
    isRunning(run, server.now),
  );

/** Scores of earlier contests are kept: members who have been away can still claim the rewards. */
const scoresOf = (server: GameServer, legion: number) =>
  ofLegion<RunRecords<Score>>(server, legion, 'contests', () => ({}));
const noScore = ({ start }: Run): Score => ({ start, score: 0, ts: 0 });

export const scoreOf = (server: GameServer, legion: number, run: Run): Readonly<Score> =>
  lookOfRun(scoresOf(server, legion), run) ?? noScore(run);

export function addScore(server: GameServer, legion: number, run: Run, points: number): void {
  const record = ofRun(scoresOf(server, legion), run, () => noScore(run));
  record.score += points;
  record.ts = Math.floor(server.now);
}

/** Legions with points, the best first. Of legions with equal points, the first to reach them leads. */
export const legionsByScore = (server: GameServer, run: Run): { legion: Legion; score: number; ts: number }[] =>
  everyLegion(server)
    .map((legion) => ({ legion, ...scoreOf(server, legion.uid, run) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.ts - b.ts);

/** Ranking of the contest that counts points and is running now, with its first `count` places. Empty without one. */
export function contestRanking({ server, player }: Context, type: number, count: number) {
  const [run] = runningContests(server, Deed.EARNED_POINTS);
  const places = (run ? legionsByScore(server, run) : []).map(({ legion, score }, i) => ({
    rank: i + 1,
    playerUid: legion.uid,
    param: `${legion.name}:${score}`,
  }));
  const own = places.find(({ playerUid }) => playerUid === membershipOf(player).legion);
  // The type is negative, but the message has an unsigned field for it.
  return { type: type >>> 0, templateRank: places.slice(0, count), own };
}
