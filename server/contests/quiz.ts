import { ArrayUtil } from '../../src/core/ArrayUtil';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { RequestName } from '../../src/proto/Proto';
import { onActivityEnd } from '../activities/endings';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { rankLogs } from '../activities/activityMessages';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { computerPlayersOf } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { meetsCondition } from '../player/functions';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { awardFor } from '../social/rankPrizes';

// The quiz: contestants answer by standing in one of four quadrants, each of which has an answer.
//
// The course of a quiz, which the callback of `everySecond` directs: `askQuestion` sends a question, players move until
// its time is over, and `countAnswers` gives the points. After the last question, `finishQuiz` mails the prizes.

const QUADRANTS = 4;
/** Number of computer players in the quiz. */
const COMPUTER_PLAYERS = 9;
/** Probability that a computer player knows the answer. */
const RIGHT_ANSWER_CHANCE = 0.55;
const LEADERS_SHOWN = 3;
/** Kinds of rankings that are sent to clients. */
const WHOLE_RANKING = 0;
const SHORT_RANKING = 1;
const RIGHT_ANSWER = 0;
const ANSWERS = [RIGHT_ANSWER, 1, 2, 3];
const RANK_REWARDS = 24;
const ENTERED = 0;
const LEFT = 1;
const OVER = 'over';

interface Contestant {
  player: Player;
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

interface Round {
  start: number;
  contestants: Map<number, Contestant>;
  questions: number[];
  /** The state that was sent last, as "question:isAnswerShown", or `OVER`. */
  lastState: string;
  state: Init<Messages['ProtoQuest.QuestInfo']> | null;
  /** Number of the answer in each quadrant. */
  answers: number[];
}

const rounds = new WeakMap<GameServer, Round>();

/** Scores that survive a restart of the server: points by uid, and in `scored` the last question that was counted. */
const noScores = () => ({
  start: 0,
  isOver: false,
  scored: 0,
  points: {} as Record<number, number>,
  since: {} as Record<number, number>,
});
const scoresOf = ({ world }: GameServer) => world.slice('quiz', noScores);

const COLUMNS = 3;

/**
 * Position of a contestant within a quadrant, as "x,y". Each `place` has its own position, so that names do not cover
 * each other. The area under the ranking stays free.
 */
function spotIn(quadrant: number, place: number): string {
  const isComputerPlayerPlace = place < COMPUTER_PLAYERS;
  const x = isComputerPlayerPlace ? 0.06 + 0.112 * (place % COLUMNS) : 0.39 + 0.06 * (place % 2);
  const y = isComputerPlayerPlace ? 0.08 + 0.14 * Math.floor(place / COLUMNS) : 0.08;
  return `${(quadrant % 2 === 1 ? -x : x).toFixed(3)},${(quadrant < 3 ? -y : y + 0.03).toFixed(3)}`;
}

const randomQuadrant = () => 1 + Math.floor(Math.random() * QUADRANTS);

function newContestant(player: Player, place: number, { isHere = false } = {}): Contestant {
  const quadrant = randomQuadrant();
  return { player, isHere, place, quadrant, pos: spotIn(quadrant, place), points: 0, lastPointsAt: 0 };
}

/** The state of a quiz. The first call draws the order of the questions and adds some computer players. */
function roundOf(server: GameServer, run: Run): Round {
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

const playerRecord = ({ player, pos }: Contestant) => ({
  playerUid: player.uid,
  name: profileOf(player).name,
  defId: profileOf(player).icon,
  pos,
});

/** Connections of all players who are in the quiz now. */
const connectionsIn = (server: GameServer, { contestants }: Round) =>
  [...server.everyone].filter(({ player }) => player && contestants.get(player.uid)?.isHere);

function pushToContestants<N extends RequestName>(server: GameServer, round: Round, name: N, body: object): void {
  for (const connection of connectionsIn(server, round)) connection.push(name, body);
}

/** Contestants with points, best first. Contestants without points get no place. */
function ranking({ contestants }: Round): Contestant[] {
  return [...contestants.values()]
    .filter(({ points }) => points)
    .sort((a, b) => b.points - a.points || a.lastPointsAt - b.lastPointsAt);
}

/** The ranking, or only its leaders, with the place and points of the player who receives it. */
function rankingFor(round: Round, uid: number, { onlyLeaders = false } = {}) {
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

/** Gives points for right answers to the contestants who are present, and sends each player the leaders. */
function countAnswers(server: GameServer, round: Round): void {
  const { id, index } = round.state!;
  const questionNumber = index!;
  const saved = scoresOf(server);
  // After a restart the same question is shown once more, but must not bring points again.
  const isAlreadyCounted = saved.scored === questionNumber;
  if (isAlreadyCounted) return;
  saved.scored = questionNumber;

  const pointsForAnswer = row('QUESTIONSANSWERS', id!)!.score;
  for (const contestant of round.contestants.values()) {
    // Contestants answer by standing in the quadrant of an answer.
    const isRight = round.answers[contestant.quadrant - 1] === RIGHT_ANSWER;
    if (!contestant.isHere || !isRight) continue;
    contestant.points += pointsForAnswer;
    contestant.lastPointsAt = questionNumber;
    const { uid } = contestant.player;
    saved.points[uid] = contestant.points;
    // Missing in worlds of older servers.
    (saved.since ??= {})[uid] = questionNumber;
  }

  for (const connection of connectionsIn(server, round))
    connection.push('ProtoQuest_QuestRankReq', rankingFor(round, connection.player!.uid, { onlyLeaders: true }));
}

/** Draws the next question, puts its answers into random quadrants and lets the computer players answer. */
function askQuestion(server: GameServer, round: Round, index: number, askedAt: number): void {
  round.answers = ArrayUtil.shuffle([...ANSWERS]);
  const id = round.questions[index % round.questions.length];
  // Clients count questions from 1.
  round.state = { qdt: [Math.floor(askedAt)], id, index: index + 1, answers: round.answers };

  // Computer players go to the right answer if they know it, otherwise to any.
  const rightQuadrant = round.answers.indexOf(RIGHT_ANSWER) + 1;
  const computerPlayers = [...round.contestants.values()].filter(({ player }) => isComputerPlayer(player.uid));
  const moves = computerPlayers.map((contestant) => {
    const knowsAnswer = Math.random() < RIGHT_ANSWER_CHANCE;
    contestant.quadrant = knowsAnswer ? rightQuadrant : randomQuadrant();
    contestant.pos = spotIn(contestant.quadrant, contestant.place);
    return { playerUid: contestant.player.uid, pos: contestant.pos };
  });
  pushToContestants(server, round, 'ProtoQuest_QuestMoveAndAnswerReq', { moves });
}

/** Mails the prizes and saves the ranking, which players can see until the next quiz. */
function finishQuiz(server: GameServer, run: Run, round: Round): void {
  round.lastState = OVER;
  scoresOf(server).isOver = true;

  const ranks = ranking(round);
  // Clients read the ranking as "portrait,name,points,legion,uid;…".
  const rows = ranks.slice(0, numberSetting(Setting.QUIZ_PLACES)).map(({ player, points }) => {
    const { icon, name } = profileOf(player);
    return [icon, name, points, membershipOf(player).legion || '', player.uid].join(',');
  });
  rankLogs(server)[run.plan.id] = rows.join(';');

  ranks.forEach(({ player, points }, i) => {
    const place = i + 1;
    const award = awardFor(RANK_REWARDS, place);
    if (!award || isComputerPlayer(player.uid)) return;
    const text = translate('You came in as number {s1} with {s2} points.', place, points);
    const letter = { kind: MailKind.SYSTEM, title: run.plan.name, text, sender: translate('The Chancellor') };
    sendLater(server, { uid: player.uid, letter: { ...letter, rewards: award.reward } });
  });
}

const quizRunOf = (server: GameServer) =>
  runningActivities({ server, now: server.now }).find((run) => run.define.panelid === PanelManageIdx.ACTIVITY_QA);

everySecond((server) => {
  const run = quizRunOf(server);
  if (!run || !isRunning(run, server.now)) return;
  const round = roundOf(server, run);
  const answerSeconds = numberSetting(Setting.QUIZ_ANSWER_TIME);
  const questionSeconds = answerSeconds + numberSetting(Setting.QUIZ_PAUSE);
  const passedSeconds = server.now - run.start;
  const index = Math.floor(passedSeconds / questionSeconds);
  const isAnswerShown = passedSeconds % questionSeconds >= answerSeconds;
  const state = `${index}:${isAnswerShown}`;
  if (round.lastState === state || round.lastState === OVER) return;
  if (index >= numberSetting(Setting.QUIZ_QUESTIONS)) {
    finishQuiz(server, run, round);
    return;
  }

  const askedAt = run.start + index * questionSeconds;
  const isNewQuestion = round.state?.index !== index + 1;
  if (isNewQuestion) askQuestion(server, round, index, askedAt);
  if (isAnswerShown) round.state!.qdt = [Math.floor(askedAt), Math.floor(askedAt + answerSeconds)];
  round.lastState = state;
  // Clients with an open ranking request it as soon as they receive the answer, so the points must be counted first.
  if (isAnswerShown) countAnswers(server, round);
  pushToContestants(server, round, 'ProtoQuest_QuestStateSysReq', { questInfo: round.state });
});

/** Finishes a quiz that was interrupted by a stop of the server. */
onActivityEnd(PanelManageIdx.ACTIVITY_QA, (server, run) => {
  const round = roundOf(server, run);
  if (round.lastState !== OVER && Object.keys(scoresOf(server).points).length) finishQuiz(server, run, round);
});

/** The current round. It exists before the first question, so that players can enter early. */
function needRound(server: GameServer): Round {
  const run = quizRunOf(server);
  need(run, Text.IS_OVER);
  return roundOf(server, run);
}

on('ProtoQuest_QuestEnterReq', (_request, context) => {
  const { server, player } = context;
  const round = needRound(server);
  need(meetsCondition(player, quizRunOf(server)!.plan.level1), Text.NOT_OPEN);
  const contestant = round.contestants.get(player.uid) ?? newContestant(player, round.contestants.size);
  round.contestants.set(player.uid, contestant);
  if (!contestant.isHere)
    pushToContestants(server, round, 'ProtoQuest_QuestAddCharReq', { type: ENTERED, player: playerRecord(contestant) });
  contestant.isHere = true;
  if (round.state) context.pushAfter('ProtoQuest_QuestStateSysReq', { questInfo: round.state });
  context.pushAfter('ProtoQuest_QuestRankReq', rankingFor(round, player.uid, { onlyLeaders: true }));
  return { players: [...round.contestants.values()].filter(({ isHere }) => isHere).map(playerRecord) };
});

function leaveQuiz(server: GameServer, player: Player): void {
  const round = rounds.get(server);
  const contestant = round?.contestants.get(player.uid);
  if (!contestant?.isHere) return;
  contestant.isHere = false;
  pushToContestants(server, round!, 'ProtoQuest_QuestAddCharReq', { type: LEFT, player: playerRecord(contestant) });
}

on('ProtoQuest_QuestQuitReq', (_request, { server, player }) => leaveQuiz(server, player));
onPlayerOffline(({ server, player }) => leaveQuiz(server, player));

/** The answer is the quadrant in which the player stands. The request's `answer` is ignored. */
on('ProtoQuest_QuestMoveAndAnswerReq', ({ pos }, { server, player }) => {
  const round = needRound(server);
  const contestant = round.contestants.get(player.uid);
  // Fractions of the arena's size, from its centre.
  const [x, y] = pos.split(',').map(Number);
  need(contestant && Math.abs(x) <= 0.5 && Math.abs(y) <= 0.5);
  contestant.pos = `${x},${y}`;
  // `qdt` has a second time while the answer is shown. Moves then no longer change the player's answer.
  const canStillAnswer = round.state?.qdt?.length === 1;
  if (canStillAnswer) contestant.quadrant = (x > 0 ? 2 : 1) + (y > 0 ? 2 : 0);
  const moves = [{ playerUid: player.uid, pos: contestant.pos }];
  for (const connection of connectionsIn(server, round))
    if (connection.player !== player) connection.push('ProtoQuest_QuestMoveAndAnswerReq', { moves });
  return { moves };
});

on('ProtoQuest_QuestRankReq', (_request, { server, player }) => rankingFor(needRound(server), player.uid));
