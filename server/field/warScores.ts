import { scoreAwardKind } from '../../src/fieldmap/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import { Contest } from '../core/warCalendar';
import { type Row, table, numberSetting } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';
import { KING_WAR, WAR_MAPS } from './land';
import { type March, placeAt } from './March';
import { sendToWatchers } from './fieldWatchers';
import { changeWar, contestOf, type ScoreKind, mapIndex, phases, type Score, SCORES, warOf } from './warState';
import { Setting } from '../../src/core/settings';
import { cellAt } from '../../src/fieldmap/grid';
import { victoryWorth } from '../contests/victories';
import { marchesOn } from './marches';
import { WarNotice, announce } from './warNews';

// The points that players earn in the king war, and the rewards for them.

/**
 * Points that players earn: `beacon` for each second on a beacon, `grail` for each second with the grail, `hunt` for
 * each level of a beaten monster.
 */
export const POINTS = { beacon: 1, grail: 3, kill: 50, chest: 100, hunt: 20 };

/** The score of a march's owner. Without one, he starts with 0 points. */
export function scoreOf(server: GameServer, { leader, map }: Pick<March, 'leader' | 'map'>): Score {
  const { uid, name, head, side } = leader;
  return (changeWar(server, map).scores[uid] ??= {
    uid,
    name,
    icon: head,
    legion: side,
    boxes: 0,
    time: 0,
    awarded: [],
    holyGrailScore: 0,
    battleScore: 0,
    collectScore: 0,
    hunterScore: 0,
  });
}

/** Adds points to a player's score, until the fighting ends. */
export function addPoints(server: GameServer, march: March, kind: ScoreKind, points: number): void {
  if (!points || server.now >= phases(warOf(server)).fightEnds) return;
  const playerScore = scoreOf(server, march);
  playerScore[kind] += points;
  playerScore.time = Math.floor(server.now);
}

export const totalOf = (score: DeepReadonly<Score>): number => SCORES.reduce((sum, kind) => sum + score[kind], 0);

/** Rewards for points that the player has reached and not yet claimed. */
export function awardsFor(server: GameServer, playerScore: DeepReadonly<Score>): Row<'DYNASTY_AWARD'>[] {
  const kind = scoreAwardKind(contestOf(server) === Contest.FOUR_SERVERS);
  const points = totalOf(playerScore);
  return [...table('DYNASTY_AWARD').values()].filter(
    ({ id, type, integral }) => type === kind && points >= integral && !playerScore.awarded.includes(id),
  );
}

/** Sends the scores that have changed in this second. Players on either map receive the scores of both groups. */
export function sendScores(server: GameServer): void {
  const changed = scoreRows(server, ({ time }) => time === Math.floor(server.now));
  if (changed.length)
    sendToWatchers(server, WAR_MAPS, 'ProtoFactionKing_FactionKingScoreInfoReq', { playerScoreInfo: changed });
}

/** The scores on both maps for clients. With `isWanted`, only those for which it returns true. */
export const scoreRows = (server: GameServer, isWanted: (score: DeepReadonly<Score>) => boolean = () => true) =>
  WAR_MAPS.flatMap((map) =>
    Object.values(warOf(server, map).scores)
      .filter(isWanted)
      .map((score) => scoreRow(score, mapIndex(server, map))),
  );

export const scoreRow = (
  score: DeepReadonly<Score>,
  groupId = KING_WAR,
): Init<Messages['ProtoFactionKing.PlayerScoreInfo']> => ({
  playerUid: score.uid,
  playerName: score.name,
  icon: score.icon,
  groupId,
  factionUid: score.legion,
  ownScore: totalOf(score),
  ...Object.fromEntries(SCORES.map((kind) => [kind, score[kind]])),
  boxNum: score.boxes,
  awardId: score.awarded.at(-1) ?? 0,
  scoreTime: score.time,
});

// Victories over other teams

/** Id in `NOTICE` of the message that a team has won many fights. All players who have the map open receive it. */
const MANY_KILLS_NOTICE = 3002;
const KEPT_DEFEATS = 30;

/** The winner gets points, and the grail if the loser had it. All players who have the map open receive the news. */
export function rewardVictory(server: GameServer, loser: March, winner: March): void {
  addPoints(server, winner, 'battleScore', pointsForVictory(server, winner, loser));

  const news = loser.grail ? WarNotice.GRAIL_LOST : WarNotice.BEATEN;
  announce(server, loser.map, news, winner.leader.name, loser.leader.name);
  // A round number of victories of one team, such as every tenth, is also announced.
  const isRoundNumber = winner.kills % numberSetting(Setting.KILLS_MARKED) === 0;
  if (isRoundNumber)
    sendToWatchers(server, [winner.map], 'ProtoChat_ChatPushNoticeReq', {
      noticeId: MANY_KILLS_NOTICE,
      textParams: [winner.leader.name, String(winner.kills)],
    });

  // Clients show the places of the last defeats on the map.
  const { x, y } = placeAt(loser, server.now);
  const war = changeWar(server, loser.map);
  war.fallen = [...(war.fallen ?? []), cellAt(x, y)].slice(-KEPT_DEFEATS);

  // Changed last, because the news say whether the loser had the grail.
  if (loser.grail) [loser.grail, winner.grail] = [false, true];
}

/** Points for a victory over another team. Victories over weak teams, or again over the same player, bring fewer. */
function pointsForVictory(server: GameServer, winner: March, loser: March): number {
  const victories = (changeWar(server, winner.map).victories ??= {});
  const powers = Object.values(marchesOn(server, winner.map)).map(({ power }) => power);
  const medianPower = powers.sort((a, b) => a - b)[(powers.length - 1) >> 1];
  const strength = loser.power / medianPower;
  return Math.round(POINTS.kill * victoryWorth(victories, winner.leader.uid, loser.leader.uid, strength));
}
