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
/** Lords of the world who take part, and how often they know the answer. */
const LORDS = 9;
const WISDOM = 0.55;
const LEADERS = 3;
const SHORT_RANKING = 1;
const AWARDS = 24;
const ENTERED = 0;
const LEFT = 1;
const OVER = 'over';

interface Contestant {
  player: Player;
  isHere: boolean;
  /** Among the others in a quarter. */
  place: number;
  pos: string;
  /** Kept over the questions: whoever stands still answers again. */
  quadrant: number;
  points: number;
  /** The question with which he had so many. */
  since: number;
}

interface Round {
  start: number;
  contestants: Map<number, Contestant>;
  questions: number[];
  /** What was told last: the number of the question, and whether its answer is shown. */
  told: string;
  state: Init<Messages['ProtoQuest.QuestInfo']> | null;
  answers: number[];
}

const rounds = new WeakMap<GameServer, Round>();

/** What a restart of the server leaves of a round: the points by uid, and how many questions have brought them. */
const noScores = () => ({
  start: 0,
  isOver: false,
  scored: 0,
  points: {} as Record<number, number>,
  since: {} as Record<number, number>,
});
const scoresOf = ({ world }: GameServer) => world.slice('quiz', noScores);

const COLUMNS = 3;

/** Each has a spot of his own in the quarter, so that names can be read and the leaders' board stays clear. */
function spotIn(quadrant: number, place: number): string {
  const isLord = place < LORDS;
  const x = isLord ? 0.06 + 0.112 * (place % COLUMNS) : 0.39 + 0.06 * (place % 2);
  const y = isLord ? 0.08 + 0.14 * Math.floor(place / COLUMNS) : 0.08;
  return `${(quadrant % 2 === 1 ? -x : x).toFixed(3)},${(quadrant < 3 ? -y : y + 0.03).toFixed(3)}`;
}

function contestant(player: Player, isHere: boolean, place: number): Contestant {
  const quadrant = 1 + Math.floor(Math.random() * QUADRANTS);
  return { player, isHere, place, quadrant, pos: spotIn(quadrant, place), points: 0, since: 0 };
}

function roundOf(server: GameServer, run: Run): Round {
  const known = rounds.get(server);
  if (known?.start === run.start) return known;
  const questions = ArrayUtil.shuffle([...table('QUESTIONSANSWERS').values()].map(({ id }) => id));
  const contestants = new Map(
    computerPlayersOf(server)
      .slice(0, LORDS)
      .map((lord, place) => [lord.uid, contestant(lord, true, place)]),
  );
  const before = scoresOf(server);
  if (before.start !== run.start) Object.assign(before, noScores(), { start: run.start });
  for (const [uid, points] of Object.entries(before.points)) {
    const player = server.playerByUid(Number(uid))!;
    const own = contestants.get(player.uid) ?? contestant(player, false, contestants.size);
    contestants.set(player.uid, Object.assign(own, { points, since: before.since?.[player.uid] ?? 0 }));
  }
  const told = before.isOver ? OVER : '';
  const round = { start: run.start, contestants, questions, told, state: null, answers: [] };
  rounds.set(server, round);
  return round;
}

const playerRecord = ({ player, pos }: Contestant) => ({
  playerUid: player.uid,
  name: profileOf(player).name,
  defId: profileOf(player).icon,
  pos,
});

/** To everybody who stands in the arena. */
function tell<N extends RequestName>(server: GameServer, round: Round, name: N, body: object): void {
  for (const line of server.everyone)
    if (line.player && round.contestants.get(line.player.uid)?.isHere) line.push(name, body);
}

/** Only those who have scored have a place: anybody may look in. */
function ranking({ contestants }: Round): Contestant[] {
  return [...contestants.values()]
    .filter(({ points }) => points)
    .sort((a, b) => b.points - a.points || a.since - b.since);
}

function rankingFor(round: Round, uid: number, most = Infinity) {
  const all = ranking(round);
  const own = all.findIndex(({ player }) => player.uid === uid);
  return {
    ranks: all.slice(0, most).map(({ player, points }) => ({
      playerUid: player.uid,
      name: profileOf(player).name,
      defId: profileOf(player).icon,
      point: points,
      factionId: membershipOf(player).legion,
    })),
    rank: own + 1,
    point: all[own]?.points ?? 0,
    type: most === Infinity ? 0 : SHORT_RANKING,
  };
}

/** Right answers of those who are there score, and everybody sees who leads. */
function score(server: GameServer, round: Round): void {
  const { id, index } = round.state!;
  const scores = scoresOf(server);
  // After a restart the same question is shown once more.
  if (scores.scored === index) return;
  scores.scored = index!;
  const points = row('QUESTIONSANSWERS', id!)!.score;
  const since = (scores.since ??= {});
  for (const one of round.contestants.values())
    if (one.isHere && round.answers[one.quadrant - 1] === 0) {
      scores.points[one.player.uid] = one.points += points;
      since[one.player.uid] = one.since = index!;
    }
  for (const line of server.everyone) {
    const uid = line.player?.uid ?? 0;
    if (round.contestants.get(uid)?.isHere) line.push('ProtoQuest_QuestRankReq', rankingFor(round, uid, LEADERS));
  }
}

function ask(server: GameServer, round: Round, index: number, asked: number): void {
  const wrong = ArrayUtil.shuffle(Array.from({ length: WRONG_ANSWERS }, (_, i) => i + 1));
  round.answers = ArrayUtil.shuffle([0, ...wrong]);
  const id = round.questions[index % round.questions.length];
  round.state = { qdt: [Math.floor(asked)], id, index: index + 1, answers: round.answers };
  const right = round.answers.indexOf(0) + 1;
  const moves = [...round.contestants.values()]
    .filter(({ player }) => server.lords && computerPlayersOf(server).includes(player))
    .map((lord) => {
      lord.quadrant = Math.random() < WISDOM ? right : 1 + Math.floor(Math.random() * QUADRANTS);
      lord.pos = spotIn(lord.quadrant, lord.place);
      return { playerUid: lord.player.uid, pos: lord.pos };
    });
  tell(server, round, 'ProtoQuest_QuestMoveAndAnswerReq', { moves });
}

/** The best get their prizes by mail, and the ranking stays until the next quiz. */
function finish(server: GameServer, run: Run, round: Round): void {
  round.told = OVER;
  scoresOf(server).isOver = true;
  const all = ranking(round);
  rankLogs(server)[run.plan.id] = all
    .slice(0, numberSetting(Setting.QUIZ_PLACES))
    .map(({ player, points }) =>
      [profileOf(player).icon, profileOf(player).name, points, membershipOf(player).legion || '', player.uid].join(','),
    )
    .join(';');
  all.forEach(({ player, points }, at) => {
    const award = [...table('RANK_AWARD').values()].find(
      ({ type, rankMin, rankMax }) => type === AWARDS && at + 1 >= rankMin && at + 1 <= rankMax,
    );
    if (!award || isComputerPlayer(player.uid)) return;
    const text = translate('You came in as number {s1} with {s2} points.', at + 1, points);
    const letter = { kind: MailKind.SYSTEM, title: run.plan.name, text, sender: translate('The Chancellor') };
    sendLater(server, { uid: player.uid, letter: { ...letter, rewards: award.reward } });
  });
}

const quizOf = (server: GameServer) =>
  runningActivities({ server, now: server.now }).find((run) => run.define.panelid === PanelManageIdx.ACTIVITY_QA);

everySecond((server) => {
  const run = quizOf(server);
  if (!run || !isRunning(run, server.now)) return;
  const round = roundOf(server, run);
  const time = numberSetting(Setting.QUIZ_ANSWER_TIME);
  const pause = numberSetting(Setting.QUIZ_PAUSE);
  const passed = server.now - run.start;
  const index = Math.floor(passed / (time + pause));
  const isShown = passed % (time + pause) >= time;
  const now = `${index}:${isShown}`;
  if (round.told === now || round.told === OVER) return;
  if (index >= numberSetting(Setting.QUIZ_QUESTIONS)) {
    finish(server, run, round);
    return;
  }
  const asked = run.start + index * (time + pause);
  if (round.state?.index !== index + 1) ask(server, round, index, asked);
  if (isShown) round.state!.qdt = [Math.floor(asked), Math.floor(asked + time)];
  round.told = now;
  // Whoever has the ranking open asks for it as soon as he sees the answer.
  if (isShown) score(server, round);
  tell(server, round, 'ProtoQuest_QuestStateSysReq', { questInfo: round.state });
});

/** The server may rest before the last question. */
onActivityEnd(PanelManageIdx.ACTIVITY_QA, (server, run) => {
  const round = roundOf(server, run);
  if (round.told !== OVER && Object.keys(scoresOf(server).points).length) finish(server, run, round);
});

/** Whoever comes early waits in the arena. */
function roundNow(server: GameServer): Round {
  const run = quizOf(server);
  need(run, Text.IS_OVER);
  return roundOf(server, run);
}

on('ProtoQuest_QuestEnterReq', (_request, context) => {
  const { server, player } = context;
  const round = roundNow(server);
  need(meetsCondition(player, quizOf(server)!.plan.level1), Text.NOT_OPEN);
  let own = round.contestants.get(player.uid);
  if (!own) round.contestants.set(player.uid, (own = contestant(player, false, round.contestants.size)));
  if (!own.isHere) tell(server, round, 'ProtoQuest_QuestAddCharReq', { type: ENTERED, player: playerRecord(own) });
  own.isHere = true;
  if (round.state) context.pushAfter('ProtoQuest_QuestStateSysReq', { questInfo: round.state });
  context.pushAfter('ProtoQuest_QuestRankReq', rankingFor(round, player.uid, LEADERS));
  return { players: [...round.contestants.values()].filter(({ isHere }) => isHere).map(playerRecord) };
});

function leave(server: GameServer, player: Player): void {
  const round = rounds.get(server);
  const own = round?.contestants.get(player.uid);
  if (!own?.isHere) return;
  own.isHere = false;
  tell(server, round!, 'ProtoQuest_QuestAddCharReq', { type: LEFT, player: playerRecord(own) });
}

on('ProtoQuest_QuestQuitReq', (_request, { server, player }) => leave(server, player));
onPlayerOffline(({ server, player }) => leave(server, player));

/** Where he stands is what counts, whatever he calls it. */
on('ProtoQuest_QuestMoveAndAnswerReq', ({ pos }, { server, player }) => {
  const round = roundNow(server);
  const own = round.contestants.get(player.uid);
  const [x, y] = pos.split(',').map(Number);
  need(own && Math.abs(x) <= 0.5 && Math.abs(y) <= 0.5);
  own.pos = `${x},${y}`;
  // Once the answer is shown it is too late to walk.
  if (round.state?.qdt?.length === 1) own.quadrant = (x > 0 ? 2 : 1) + (y > 0 ? 2 : 0);
  const moves = [{ playerUid: player.uid, pos: own.pos }];
  for (const line of server.everyone)
    if (line.player !== player && line.player && round.contestants.get(line.player.uid)?.isHere)
      line.push('ProtoQuest_QuestMoveAndAnswerReq', { moves });
  return { moves };
});

on('ProtoQuest_QuestRankReq', (_request, { server, player }) => rankingFor(roundNow(server), player.uid));
