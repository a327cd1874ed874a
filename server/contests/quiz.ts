import { ArrayUtil } from '../../src/core/ArrayUtil';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { onActivityEnd } from '../activities/endings';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { rankLogs } from '../activities/activityMessages';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { membershipOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { everySecond } from '../core/seconds';
import { existingRow, numberSetting } from '../core/tables';
import { translate } from '../core/translation';
import { awardFor } from '../social/rankPrizes';
import {
  OVER,
  type Round,
  scoresOf,
  roundOf,
  ranking,
  connectionsIn,
  pushToContestants,
  rankingFor,
} from './quizRound';
import { positionIn, randomQuadrant } from './quizPositions';

// The quiz: contestants answer by standing in one of four quadrants, each of which has an answer.
//
// The course of a quiz, which the callback of `everySecond` directs: `askQuestion` sends a question, players move until
// its time is over, and `countAnswers` gives the points. After the last question, `finishQuiz` mails the prizes.

/** Probability that a computer player knows the answer. */
const RIGHT_ANSWER_CHANCE = 0.55;
const RIGHT_ANSWER = 0;
const ANSWERS = [RIGHT_ANSWER, 1, 2, 3];
const RANK_REWARDS = 24;

everySecond((server) => {
  const run = quizRunOf(server);
  if (!run || !isRunning(run, server.now)) return;
  const round = roundOf(server, run);
  const answerSeconds = numberSetting(Setting.QUIZ_ANSWER_TIME);
  const questionSeconds = answerSeconds + numberSetting(Setting.QUIZ_PAUSE);
  const passedSeconds = server.now - run.start;
  const questionIndex = Math.floor(passedSeconds / questionSeconds);
  const isAnswerShown = passedSeconds % questionSeconds >= answerSeconds;
  // Each question has two steps: players choose, then they see the answer. Nothing happens between these steps.
  const step = `${questionIndex}:${isAnswerShown}`;
  if (round.lastStep === step || round.lastStep === OVER) return;
  if (questionIndex >= numberSetting(Setting.QUIZ_QUESTIONS)) {
    finishQuiz(server, run, round);
    return;
  }

  const askedAt = run.start + questionIndex * questionSeconds;
  const isNewQuestion = round.question?.index !== questionIndex + 1;
  if (isNewQuestion) askQuestion(server, round, questionIndex, askedAt);
  // Clients show the answer as soon as `qdt` has a second time.
  if (isAnswerShown) round.question!.qdt = [Math.floor(askedAt), Math.floor(askedAt + answerSeconds)];
  round.lastStep = step;
  // Clients with an open ranking request it as soon as they receive the answer, so the points must be counted first.
  if (isAnswerShown) countAnswers(server, round);
  pushToContestants(server, round, 'ProtoQuest_QuestStateSysReq', { questInfo: round.question });
});

export const quizRunOf = (server: GameServer) =>
  runningActivities({ server, now: server.now }).find((run) => run.define.panelid === PanelManageIdx.ACTIVITY_QA);

/** Draws the next question, puts its answers into random quadrants and lets the computer players answer. */
function askQuestion(server: GameServer, round: Round, questionIndex: number, askedAt: number): void {
  round.answers = ArrayUtil.shuffle([...ANSWERS]);
  const id = round.questions[questionIndex % round.questions.length];
  // Clients count questions from 1.
  round.question = { qdt: [Math.floor(askedAt)], id, index: questionIndex + 1, answers: round.answers };

  // Computer players go to the right answer if they know it, otherwise to any.
  const rightQuadrant = round.answers.indexOf(RIGHT_ANSWER) + 1;
  const computerPlayers = [...round.contestants.values()].filter(({ player }) => isComputerPlayer(player.uid));
  const moves = computerPlayers.map((contestant) => {
    const knowsAnswer = Math.random() < RIGHT_ANSWER_CHANCE;
    contestant.quadrant = knowsAnswer ? rightQuadrant : randomQuadrant();
    contestant.pos = positionIn(contestant.quadrant, contestant.number);
    return { playerUid: contestant.player.uid, pos: contestant.pos };
  });
  pushToContestants(server, round, 'ProtoQuest_QuestMoveAndAnswerReq', { moves });
}

/** Gives points for right answers to the contestants who are present, and sends each player the leaders. */
function countAnswers(server: GameServer, round: Round): void {
  const { id, index } = round.question!;
  const questionNumber = index!;
  const saved = scoresOf(server);
  // After a restart the same question is shown once more, but must not bring points again.
  const isAlreadyCounted = saved.scored === questionNumber;
  if (isAlreadyCounted) return;
  saved.scored = questionNumber;

  const pointsForAnswer = existingRow('QUESTIONSANSWERS', id!).score;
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

/** Mails the prizes and saves the ranking, which players can see until the next quiz. */
function finishQuiz(server: GameServer, run: Run, round: Round): void {
  round.lastStep = OVER;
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

/** Finishes a quiz that was interrupted by a stop of the server. */
onActivityEnd(PanelManageIdx.ACTIVITY_QA, (server, run) => {
  const round = roundOf(server, run);
  if (round.lastStep !== OVER && Object.keys(scoresOf(server).points).length) finishQuiz(server, run, round);
});
