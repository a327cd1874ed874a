import { BossActivityID } from '../../src/events/boss/bossRules';
import { type Run } from '../activities/schedule';
import { attributesOf, POWER } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { meanPower } from '../lords/computerPlayers';
import type { Player } from '../core/Player';
import { fightOf } from './bossFight';

// The health of a new world boss. It should fall shortly before the end of the fight, so its health depends on the
// players' strength.

/**
 * Share of the usual damage that the boss on the field map gets: players must march to it, so they attack less often.
 */
const FIELD_MAP_SHARE = 0.2;
/** Seconds between two attacks of computer players. */
export const SECONDS_BETWEEN_COMPUTER_ATTACKS = 2;
/** Share of the fight's duration after which the boss falls if only computer players attack. */
const SHARE_FOR_COMPUTER_PLAYERS = 0.85;
/** Share of the fight's duration after which the boss falls if players do as much damage as in the last fight. */
const SHARE_FOR_PLAYERS = 0.7;
/** Number of attacks of the strongest online player that defeat the boss in a world without computer players. */
const ATTACKS_WITHOUT_COMPUTER_PLAYERS = 25;
const LEAST_POWER = 5000;

/**
 * Health of a new boss. The boss should fall shortly before the end of the fight, whether only computer players attack
 * or players do as much damage as in the last fight.
 */
export function healthFor(server: GameServer, run: Run): number {
  const { id: kind, param } = run.define;
  const fightSeconds = Number(param);

  // A world without computer players gets the damage of a fixed number of attacks.
  const attacks = server.computerPlayers
    ? (fightSeconds / SECONDS_BETWEEN_COMPUTER_ATTACKS) * SHARE_FOR_COMPUTER_PLAYERS
    : ATTACKS_WITHOUT_COMPUTER_PLAYERS;
  // On the field map all computer players attack, whatever their level is.
  const isOnFieldMap = kind === BossActivityID.RMAPBoss;
  const damagePerAttack = isOnFieldMap ? FIELD_MAP_SHARE * typicalPower(server) : typicalPower(server, mayAttack(run));

  const lastDamagePerSecond = fightOf(server).pace?.[kind] ?? 0;
  const damageByPlayers = lastDamagePerSecond * fightSeconds * SHARE_FOR_PLAYERS;
  return Math.round(Math.max(attacks * damagePerAttack, damageByPlayers));
}

/** Mean power of computer players, or the power of the strongest online player in a world without them. */
export function typicalPower(server: GameServer, isCounted?: (computerPlayer: Player) => boolean): number {
  return (
    meanPower(server, Math.random, isCounted) ||
    Math.max(LEAST_POWER, ...[...server.everyone].map(({ player }) => (player ? attributesOf(player)[POWER] : 0)))
  );
}

/** Whether a player's level is high enough to attack the boss. */
export const mayAttack =
  ({ plan }: Run) =>
  (player: Player): boolean =>
    meetsCondition(player, plan.level1);
