import { ArrayUtil } from '../../src/core/ArrayUtil';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { RequestName } from '../../src/proto/Proto';
import { type Run } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import { computerPlayersOf } from '../lords/computerPlayers';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { table } from '../core/tables';

// The contestants of a quiz, their places in the quadrants, and their points.

interface Contestant {
  player: Player;
  /** Whether the contestant is in the quiz now. If he leaves, he keeps his points. */
  isHere: boolean;
  /** Number of the contestant's position within his quadrant, see `spotIn`. */
  place: number;
  pos: string;
  /**
   * Quadrant in which the contestant stands, from 1 to 4. Its number is that of his answer. If he does not move, it is
   * also his answer to the next question.
   */
  quadrant: number;
  points: number;
  /**
   * Number of the question that brought his last points. Of two contestants with equal points the earlier one leads.
   */
  lastPointsAt: number;
}

export interface Round {
  start: number;
  contestants: Map<number, Contestant>;
  /** Ids of the questions, in the order in which they are asked. */
  questions: number[];
  /** The state that was sent last, as "question:isAnswerShown", or `OVER`. */
  lastState: string;
  /** The current question as clients receive it; null before the first one. */
  state: Init<Messages['ProtoQuest.QuestInfo']> | null;
  /** Number of the answer in each quadrant. */
  answers: number[];
}

export const OVER = 'over';

export const rounds = new WeakMap<GameServer, Round>();

/** The state of a quiz. The first call draws the order of the questions and adds some computer players. */
export function roundOf(server: GameServer, run: Run): Round {
  const currentRound = rounds.get(server);
  if (currentRound?.start === run.start) return currentRound;
  const questions = ArrayUtil.shuffle([...table('QUESTIONSANSWERS').values()].map(({ id }) => id));
  const contestants = new Map(
    computerPlayersOf(server)
      .slice(0, COMPUTER_PLAYERS)
      .map((player, place) => [player.uid, newContestant(player, place, { isHere: true })]),
  );
  const round = { start: run.start, contestants, questions, lastState: '', state: null, answers: [] };
  restoreScores(server, round);
  rounds.set(server, round);
  return round;
}

export function newContestant(player: Player, place: number, { isHere = false } = {}): Contestant {
  const quadrant = randomQuadrant();
  return { player, isHere, place, quadrant, pos: spotIn(quadrant, place), points: 0, lastPointsAt: 0 };
}

// Places in the quadrants

/** Number of computer players in the quiz. */
const COMPUTER_PLAYERS = 9;
const COLUMNS = 3;

/**
 * Position of a contestant within a quadrant, as "x,y". Each `place` has its own position, so that names do not cover
 * each other. The area under the ranking stays free.
 */
export function spotIn(quadrant: number, place: number): string {
  const isComputerPlayerPlace = place < COMPUTER_PLAYERS;
  const x = isComputerPlayerPlace ? 0.06 + 0.112 * (place % COLUMNS) : 0.39 + 0.06 * (place % 2);
  const y = isComputerPlayerPlace ? 0.08 + 0.14 * Math.floor(place / COLUMNS) : 0.08;
  return `${(quadrant % 2 === 1 ? -x : x).toFixed(3)},${(quadrant < 3 ? -y : y + 0.03).toFixed(3)}`;
}

const QUADRANTS = 4;

export const randomQuadrant = () => 1 + Math.floor(Math.random() * QUADRANTS);

// Scores

/** Scores that survive a restart of the server: points by uid, and in `scored` the last question that was counted. */
const noScores = () => ({
  start: 0,
  isOver: false,
  scored: 0,
  points: {} as Record<number, number>,
  since: {} as Record<number, number>,
});

export const scoresOf = ({ world }: GameServer) => world.slice('quiz', noScores);

/** Gives contestants back their points after a restart of the server. Deletes the saved points of an earlier quiz. */
function restoreScores(server: GameServer, round: Round): void {
  const { start, contestants } = round;
  const saved = scoresOf(server);
  const isOfEarlierQuiz = saved.start !== start;
  if (isOfEarlierQuiz) {
    Object.assign(saved, noScores(), { start });
    return;
  }
  if (saved.isOver) round.lastState = OVER;
  for (const [uid, points] of Object.entries(saved.points)) {
    const player = server.playerByUid(Number(uid))!;
    const contestant = contestants.get(player.uid) ?? newContestant(player, contestants.size);
    Object.assign(contestant, { points, lastPointsAt: saved.since?.[player.uid] ?? 0 });
    contestants.set(player.uid, contestant);
  }
}

/** Contestants with points, best first. Contestants without points get no place. */
export function ranking({ contestants }: Round): Contestant[] {
  return [...contestants.values()]
    .filter(({ points }) => points)
    .sort((a, b) => b.points - a.points || a.lastPointsAt - b.lastPointsAt);
}

const LEADERS_SHOWN = 3;
/** Kinds of rankings that are sent to clients. */
const WHOLE_RANKING = 0;
const SHORT_RANKING = 1;

/** The ranking, or only its leaders, with the place and points of the player who receives it. */
export function rankingFor(round: Round, uid: number, { onlyLeaders = false } = {}) {
  const ranks = ranking(round);
  const ownIndex = ranks.findIndex(({ player }) => player.uid === uid);
  return {
    ranks: ranks.slice(0, onlyLeaders ? LEADERS_SHOWN : undefined).map(({ player, points }) => ({
      playerUid: player.uid,
      name: profileOf(player).name,
      defId: profileOf(player).icon,
      point: points,
      factionId: membershipOf(player).legion,
    })),
    rank: ownIndex + 1,
    point: ranks[ownIndex]?.points ?? 0,
    type: onlyLeaders ? SHORT_RANKING : WHOLE_RANKING,
  };
}

// Messages to the contestants

/** Connections of all players who are in the quiz now. */
export const connectionsIn = (server: GameServer, { contestants }: Round) =>
  [...server.everyone].filter(({ player }) => player && contestants.get(player.uid)?.isHere);

export function pushToContestants<N extends RequestName>(
  server: GameServer,
  round: Round,
  name: N,
  body: object,
): void {
  for (const connection of connectionsIn(server, round)) connection.push(name, body);
}

export const playerRecord = ({ player, pos }: Contestant) => ({
  playerUid: player.uid,
  name: profileOf(player).name,
  defId: profileOf(player).icon,
  pos,
});
