import { marchesOf } from './marches';
import { changeWar, type Round, warOf } from './warState';
import { isSeasonOn } from '../core/season';
import { Contest } from '../core/warCalendar';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import type { DeepReadonly } from '../core/Slices';
import { give } from '../player/rewards';
import { scoreOf, scoreRows, scoreRow, awardsFor } from './warScores';
import { ownSide, mapOf, scoreMap } from './kingWarPlace';

// Requests for the players' scores in the king war, now and in past wars, and for the rewards of these scores.

/** A player who has a team in the war is listed even before his first point. */
on('ProtoFactionKing_FactionKingScoreInfoReq', (_request, context) => {
  const { server, player } = context;
  const ownTeam = ownSide(context) && marchesOf(server, player, mapOf(context))[0];
  if (ownTeam) scoreOf(server, ownTeam);
  return { playerScoreInfo: scoreRows(server) };
});

/** The scores of a past war, by group. */
const groupsOfRound = ({ groups, ranks, scores }: DeepReadonly<Round>) =>
  (groups ?? [ranks]).map((sides, i) => ({
    scoreData: scores.filter(({ legion }) => sides.includes(legion)).map((score) => scoreRow(score, i + 1)),
  }));

/**
 * Scores of the past wars of one contest. Contests are never mixed: `legion` is a legion's uid in wars of legions, but
 * a server's id in wars of servers.
 */
const scoresOf = (server: GameServer, wanted: Contest) => {
  const rounds = warOf(server).rounds.filter(({ contest = Contest.LEGIONS }) => contest === wanted);
  // Clients count both rounds and groups from 1.
  const numbered = <T>(list: T[]) => Object.fromEntries(list.map((entry, i) => [i + 1, entry]));
  return { scoreData: numbered(rounds.map((round) => ({ groupData: numbered(groupsOfRound(round)) }))) };
};

on('ProtoFactionKing_FactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, isSeasonOn(server) ? Contest.SERVERS : Contest.LEGIONS),
);

on('ProtoCrossFactionKing_CrossFactionKingGetHisScoreDataReq', (_request, { server }) =>
  scoresOf(server, Contest.FOUR_SERVERS),
);

/** Gives the player a reward for his points in the current war. */
on('ProtoFactionKing_FactionKingGetScoreAwardReq', ({ awardId }, context) => {
  const { server, player } = context;
  const map = scoreMap(context);
  const playerScore = map === undefined ? undefined : changeWar(server, map).scores[player.uid];
  const award = playerScore && awardsFor(server, playerScore).find(({ id }) => id === awardId);
  need(award);
  playerScore.awarded.push(awardId);
  give(context, award.rewards);
  return { awardId, rewardStr: award.rewards };
});
