import { ArrayUtil } from '../../src/core/ArrayUtil';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Run } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import { computerPlayersOf } from '../lords/computerPlayers';
import { existingPlayer, type Player } from '../core/Player';
import { table } from '../core/tables';
import type { RequestName } from '../../src/proto/Proto';
import { membershipOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { COMPUTER_PLAYERS, positionIn, randomQuadrant } from './quizPositions';

// The state of the quiz that is running: its questions, its contestants, and their points. Contestants answer by
// standing in one of four quadrants (`quizPositions`). `quiz` asks the questions, and `quizRequests` lets players
// enter, move and leave.
//
// The first call of `roundOf` creates the state. The points are also saved (`scoresOf`): after a restart of the server,
// `roundOf` gives them back to the contestants, and the quiz continues.

export interface Contestant {
  player: Player;
  /** Whether the contestant is in the quiz now. If he leaves, he keeps his points. */
  isHere: boolean;
  /**
   * Number of the contestant. His position in each quadrant depends on it, so that contestants do not cover each other.
   */
  number: number;
  /** Where he stands, as "x,y" from the centre of the four quadrants. */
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
  /** The current question as clients receive it; null before the first one. */
  question: Init<Messages['ProtoQuest.QuestInfo']> | null;
  /** Number of the current question's answer in each quadrant. */
  answers: number[];
  /** What `quiz` has done last, as "question:isAnswerShown", or `OVER`. */
  lastStep: string;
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
      .map((player, number) => [player.uid, newContestant(player, number, { isHere: true })]),
  );
  const round = { start: run.start, contestants, questions, lastStep: '', question: null, answers: [] };
  restoreScores(server, round);
  rounds.set(server, round);
  return round;
}

/** A new contestant in a random quadrant. `number`: how many others there are. */
export function newContestant(player: Player, number: number, { isHere = false } = {}): Contestant {
  const quadrant = randomQuadrant();
  return { player, isHere, number, quadrant, pos: positionIn(quadrant, number), points: 0, lastPointsAt: 0 };
}

// Scores

/**
 * The saved part of a quiz, which survives a restart of the server: the points by uid, and in `since` the question that
 * brought the last of them. `scored` is the last question that was counted.
 */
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
  if (saved.isOver) round.lastStep = OVER;
  for (const [uid, points] of Object.entries(saved.points)) {
    const player = existingPlayer(server, Number(uid));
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

// What the contestants receive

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
