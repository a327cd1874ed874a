import { ArrayUtil } from '../../src/core/ArrayUtil';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { RequestName } from '../../src/proto/Proto';
import { onActivityEnd } from '../activities/endings';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { rankLogs } from '../activities/state';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { computerPlayersOf } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mails';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { meetsCondition } from '../player/functions';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { translate } from '../core/translation';

const QUADRANTS = 4;
const WRONG_ANSWERS = 3;
/** Number of computer players in the quiz. */
const COMPUTER_PLAYERS = 9;
/** Probability that a computer player knows the answer. */
const RIGHT_ANSWER_CHANCE = 0.55;
const LEADERS_SHOWN = 3;
const SHORT_RANKING = 1;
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
  since: number;
}

interface Round {
  start: number;
  contestants: Map<number, Contestant>;
  questions: number[];
  /** The state that was sent last, as "question:isAnswerShown", or `OVER`. */
  lastState: string;
  state: Init<Messages['ProtoQuest.QuestInfo']> | null;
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

function newContestant(player: Player, isHere: boolean, place: number): Contestant {
  const quadrant = 1 + Math.floor(Math.random() * QUADRANTS);
  return { player, isHere, place, quadrant, pos: spotIn(quadrant, place), points: 0, since: 0 };
}

function roundOf(server: GameServer, run: Run): Round {
  const currentRound = rounds.get(server);
  if (currentRound?.start === run.start) return currentRound;
  const questions = ArrayUtil.shuffle([...table('QUESTIONSANSWERS').values()].map(({ id }) => id));
  const contestants = new Map(
    computerPlayersOf(server)
      .slice(0, COMPUTER_PLAYERS)
      .map((player, place) => [player.uid, newContestant(player, true, place)]),
  );
  const saved = scoresOf(server);
  if (saved.start !== run.start) Object.assign(saved, noScores(), { start: run.start });
  for (const [uid, points] of Object.entries(saved.points)) {
    const player = server.playerByUid(Number(uid))!;
    const contestant = contestants.get(player.uid) ?? newContestant(player, false, contestants.size);
    contestants.set(player.uid, Object.assign(contestant, { points, since: saved.since?.[player.uid] ?? 0 }));
  }
  const lastState = saved.isOver ? OVER : '';
  const round = { start: run.start, contestants, questions, lastState, state: null, answers: [] };
  rounds.set(server, round);
  return round;
}

const playerRecord = ({ player, pos }: Contestant) => ({
  playerUid: player.uid,
  name: profileOf(player).name,
  defId: profileOf(player).icon,
  pos,
});

/** Sends a push to all players in the quiz. */
function pushToContestants<N extends RequestName>(server: GameServer, round: Round, name: N, body: object): void {
  for (const connection of server.everyone)
    if (connection.player && round.contestants.get(connection.player.uid)?.isHere) connection.push(name, body);
}

/** Contestants with points, best first. Contestants without points get no place. */
function ranking({ contestants }: Round): Contestant[] {
  return [...contestants.values()]
    .filter(({ points }) => points)
    .sort((a, b) => b.points - a.points || a.since - b.since);
}

function rankingFor(round: Round, uid: number, most = Infinity) {
  const ranks = ranking(round);
  const index = ranks.findIndex(({ player }) => player.uid === uid);
  return {
    ranks: ranks.slice(0, most).map(({ player, points }) => ({
      playerUid: player.uid,
      name: profileOf(player).name,
      defId: profileOf(player).icon,
      point: points,
      factionId: membershipOf(player).legion,
    })),
    rank: index + 1,
    point: ranks[index]?.points ?? 0,
    type: most === Infinity ? 0 : SHORT_RANKING,
  };
}

/** Gives points for right answers to the contestants who are present, and sends each player the leaders. */
function countAnswers(server: GameServer, round: Round): void {
  const { id, index } = round.state!;
  const scores = scoresOf(server);
  // After a restart the same question is shown once more, but must not bring points again.
  if (scores.scored === index) return;
  scores.scored = index!;
  const points = row('QUESTIONSANSWERS', id!)!.score;
  const since = (scores.since ??= {});
  for (const contestant of round.contestants.values())
    if (contestant.isHere && round.answers[contestant.quadrant - 1] === 0) {
      scores.points[contestant.player.uid] = contestant.points += points;
      since[contestant.player.uid] = contestant.since = index!;
    }
  for (const connection of server.everyone) {
    const uid = connection.player?.uid ?? 0;
    if (round.contestants.get(uid)?.isHere)
      connection.push('ProtoQuest_QuestRankReq', rankingFor(round, uid, LEADERS_SHOWN));
  }
}

function askQuestion(server: GameServer, round: Round, index: number, asked: number): void {
  const wrong = ArrayUtil.shuffle(Array.from({ length: WRONG_ANSWERS }, (_, i) => i + 1));
  round.answers = ArrayUtil.shuffle([0, ...wrong]);
  const id = round.questions[index % round.questions.length];
  round.state = { qdt: [Math.floor(asked)], id, index: index + 1, answers: round.answers };
  const right = round.answers.indexOf(0) + 1;
  const moves = [...round.contestants.values()]
    .filter(({ player }) => server.lords && computerPlayersOf(server).includes(player))
    .map((computerPlayer) => {
      computerPlayer.quadrant = Math.random() < RIGHT_ANSWER_CHANCE ? right : 1 + Math.floor(Math.random() * QUADRANTS);
      computerPlayer.pos = spotIn(computerPlayer.quadrant, computerPlayer.place);
      return { playerUid: computerPlayer.player.uid, pos: computerPlayer.pos };
    });
  pushToContestants(server, round, 'ProtoQuest_QuestMoveAndAnswerReq', { moves });
}

/** Mails the prizes and saves the ranking, which players can see until the next quiz. */
function finish(server: GameServer, run: Run, round: Round): void {
  round.lastState = OVER;
  scoresOf(server).isOver = true;
  const ranks = ranking(round);
  rankLogs(server)[run.plan.id] = ranks
    .slice(0, numberSetting(Setting.QUIZ_PLACES))
    .map(({ player, points }) =>
      [profileOf(player).icon, profileOf(player).name, points, membershipOf(player).legion || '', player.uid].join(','),
    )
    .join(';');
  ranks.forEach(({ player, points }, at) => {
    const award = [...table('RANK_AWARD').values()].find(
      ({ type, rankMin, rankMax }) => type === RANK_REWARDS && at + 1 >= rankMin && at + 1 <= rankMax,
    );
    if (!award || isComputerPlayer(player.uid)) return;
    const text = translate('You came in as number {s1} with {s2} points.', at + 1, points);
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
  const time = numberSetting(Setting.QUIZ_ANSWER_TIME);
  const pause = numberSetting(Setting.QUIZ_PAUSE);
  const passed = server.now - run.start;
  const index = Math.floor(passed / (time + pause));
  const isShown = passed % (time + pause) >= time;
  const state = `${index}:${isShown}`;
  if (round.lastState === state || round.lastState === OVER) return;
  if (index >= numberSetting(Setting.QUIZ_QUESTIONS)) {
    finish(server, run, round);
    return;
  }
  const asked = run.start + index * (time + pause);
  if (round.state?.index !== index + 1) askQuestion(server, round, index, asked);
  if (isShown) round.state!.qdt = [Math.floor(asked), Math.floor(asked + time)];
  round.lastState = state;
  // Clients with an open ranking request it as soon as they receive the answer, so the points must be counted first.
  if (isShown) countAnswers(server, round);
  pushToContestants(server, round, 'ProtoQuest_QuestStateSysReq', { questInfo: round.state });
});

/** Finishes a quiz that was interrupted by a stop of the server. */
onActivityEnd(PanelManageIdx.ACTIVITY_QA, (server, run) => {
  const round = roundOf(server, run);
  if (round.lastState !== OVER && Object.keys(scoresOf(server).points).length) finish(server, run, round);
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
  let contestant = round.contestants.get(player.uid);
  if (!contestant)
    round.contestants.set(player.uid, (contestant = newContestant(player, false, round.contestants.size)));
  if (!contestant.isHere)
    pushToContestants(server, round, 'ProtoQuest_QuestAddCharReq', { type: ENTERED, player: playerRecord(contestant) });
  contestant.isHere = true;
  if (round.state) context.pushAfter('ProtoQuest_QuestStateSysReq', { questInfo: round.state });
  context.pushAfter('ProtoQuest_QuestRankReq', rankingFor(round, player.uid, LEADERS_SHOWN));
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
  const [x, y] = pos.split(',').map(Number);
  need(contestant && Math.abs(x) <= 0.5 && Math.abs(y) <= 0.5);
  contestant.pos = `${x},${y}`;
  // `qdt` has a second time while the answer is shown. Moves then no longer change the player's answer.
  if (round.state?.qdt?.length === 1) contestant.quadrant = (x > 0 ? 2 : 1) + (y > 0 ? 2 : 0);
  const moves = [{ playerUid: player.uid, pos: contestant.pos }];
  for (const connection of server.everyone)
    if (connection.player !== player && connection.player && round.contestants.get(connection.player.uid)?.isHere)
      connection.push('ProtoQuest_QuestMoveAndAnswerReq', { moves });
  return { moves };
});

on('ProtoQuest_QuestRankReq', (_request, { server, player }) => rankingFor(needRound(server), player.uid));
