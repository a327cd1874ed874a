import { heroesInTeam } from '../battle/contestants';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer } from '../core/Player';
import { powerOf, teamPower } from '../heroes/heroPower';
import { type Holder, contestOf } from './ringContest';
import { alwaysCounts, victoryWorth } from './victories';

// Which victories in the contest for the rings count. Weak attackers must neither tire a strong holder nor bring points
// by losing on purpose.

type Team = Pick<Holder, 'uid' | 'heroes'>;

function strengthOf(server: GameServer, { uid, heroes }: Team): number {
  const player = existingPlayer(server, uid);
  return powerOf(player, heroesInTeam(player, heroes));
}

/** An attack tires a player only if the attacker has at least this share of his strength. */
const TIRING_SHARE = 0.25;

/**
 * Whether an attack tires the holder. Every attack tires a computer player, so that many weak players can drive out a
 * strong one. A player is tired only by attackers with at least `TIRING_SHARE` of his strength.
 */
export const isTiringAttack = (server: GameServer, attacker: Team, holder: Team): boolean =>
  isComputerPlayer(holder.uid) || strengthOf(server, attacker) >= TIRING_SHARE * strengthOf(server, holder);

/** Most victories over weaker players that bring points: in one evening, and while a team holds the same ring. */
const MAX_OVER_WEAKER = 30;
const MAX_OVER_WEAKER_PER_RING = 2;

/**
 * Counts a victory and returns the share of its points that the winner gets, from 0 to 1. Friends could help by losing
 * on purpose, so victories over weaker players are limited. `isTiring`: whether the attack tires the holder of the
 * ring.
 */
export function countVictory(
  server: GameServer,
  winner: Team & Pick<Holder, 'overWeaker'>,
  loser: Team,
  { isTiring = true } = {},
): number {
  if (isComputerPlayer(loser.uid)) return 1;
  const bestTeamPower = ({ uid }: Team) => teamPower(existingPlayer(server, uid));
  const bestWinnerPower = bestTeamPower(winner);
  // Many players use their second or third team here, so their best teams show whether they are equal.
  const isEqual = isTiring && alwaysCounts(loser.uid, bestTeamPower(loser) / bestWinnerPower);
  if (isEqual) return 1;

  const contest = contestOf(server);
  const relativePower = strengthOf(server, loser) / bestWinnerPower;
  const isMuchWeaker = relativePower < TIRING_SHARE;
  // Each further victory over the same much weaker player brings less.
  if (isMuchWeaker) return victoryWorth((contest.victories ??= {}), winner.uid, loser.uid, relativePower);

  // Victories over other weaker players bring all points or none. The limits apply to all these players together, so
  // that several friends who lose on purpose bring no more points than one.
  winner.overWeaker = (winner.overWeaker ?? 0) + 1;
  if (winner.overWeaker > MAX_OVER_WEAKER_PER_RING) return 0;
  const victoriesOfEvening = (contest.overWeaker ??= {});
  victoriesOfEvening[winner.uid] = (victoriesOfEvening[winner.uid] ?? 0) + 1;
  return victoriesOfEvening[winner.uid] <= MAX_OVER_WEAKER ? 1 : 0;
}
