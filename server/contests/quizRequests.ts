import { Text } from '../../src/core/texts';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import type { Player } from '../core/Player';
import { meetsCondition } from '../player/functions';
import { need } from '../core/Refusal';
import {
  type Round,
  rounds,
  newContestant,
  roundOf,
  connectionsIn,
  playerRecord,
  pushToContestants,
  rankingFor,
} from './quizRound';
import { quizRunOf } from './quiz';

// Requests of the players in a quiz: they enter, move to the quadrant of an answer, and leave.

const ENTERED = 0;
const LEFT = 1;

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
  if (round.question) context.pushAfter('ProtoQuest_QuestStateSysReq', { questInfo: round.question });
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
  const canStillAnswer = round.question?.qdt?.length === 1;
  if (canStillAnswer) contestant.quadrant = (x > 0 ? 2 : 1) + (y > 0 ? 2 : 0);
  const moves = [{ playerUid: player.uid, pos: contestant.pos }];
  for (const connection of connectionsIn(server, round))
    if (connection.player !== player) connection.push('ProtoQuest_QuestMoveAndAnswerReq', { moves });
  return { moves };
});

on('ProtoQuest_QuestRankReq', (_request, { server, player }) => rankingFor(needRound(server), player.uid));
