import { FightKind, MarchStatus } from '../../src/fieldmap/rules';
import { countKills } from '../tasks/tasksOfKills';
import { KillKind } from '../../src/tasks/KillKind';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { TREASURE } from './land';
import { logFight } from './log';
import { Goal, healthOf, type March, Next, placeAt, FULL_HEALTH } from './March';
import { saveMarch } from './marchUpdates';
import { saveWounds } from './potions';
import { rulesOf } from './marchRules';
import { storeGathered } from './gathering';

// Fights of marches: who wins, how much health both lose, and what they do next. Clients show the result (`showFight`).

/** Two marches fight, and the stronger one wins. Clients of both players show the fight; then the loser returns home. */
export function fight(server: GameServer, attacker: March, defender: March, now: number, kind = FightKind.MARCH): void {
  for (const march of [attacker, defender]) storeGathered(server, march, now);

  // If one of them has pursued the other, the pursuit is over. What a march does next depends on whom it has pursued, so
  // `nextAfter` comes first.
  const attackerNext = nextAfter(attacker, defender);
  const defenderNext = nextAfter(defender, attacker);
  if (attacker.follows === defender.key) attacker.follows = '';
  if (defender.follows === attacker.key) defender.follows = '';
  if (attacker.goal === Goal.TEAM) delete attacker.goal;

  const attackerStrength = strengthOf(attacker) * luck();
  const defenderStrength = strengthOf(defender);
  const won = attackerStrength >= defenderStrength;
  const [winner, loser] = won ? [attacker, defender] : [defender, attacker];
  const winnerStrength = Math.max(attackerStrength, defenderStrength);
  const loserStrength = Math.min(attackerStrength, defenderStrength);
  // The winner loses more health the stronger his enemy was. At least 1, because both may have no strength.
  hurt(server, winner, (LARGEST_LOSS_OF_WINNER * loserStrength) / Math.max(winnerStrength, 1));
  hurt(server, loser, ALL_HEALTH);

  winner.kills++;
  countKilledSoldiers(server, winner.leader.uid);
  rulesOf(winner).beaten?.(server, loser, winner);
  if (attacker.map === TREASURE) logFight(server, attacker, defender, winner, now);

  const kindForDefender = kind === FightKind.FROM_AMBUSH ? FightKind.AMBUSHED : kind;
  showFight(server, attacker, now, { kind, won, against: defender.key }, attackerNext);
  showFight(server, defender, now, { kind: kindForDefender, won: !won, against: attacker.key }, defenderNext);
}

/** What a march does after a fight with another one. */
function nextAfter({ status, next, follows, map }: March, other: March): Next {
  const wasGoingHome = status === MarchStatus.RETURNS || (status === MarchStatus.FIGHTS && next === Next.GO_HOME);
  // On the treasure map, a march that pursued another one has no other target, so it returns home.
  const isPursuitDone = follows === other.key && map === TREASURE;
  return wasGoingHome || isPursuitDone ? Next.GO_HOME : Next.CONTINUE;
}

/** Soldiers that count as killed for each defeated team. */
const SOLDIERS_OF_TEAM = 100;

/** Counts the soldiers of a team that this player has defeated. */
export function countKilledSoldiers(server: GameServer, uid: number): void {
  const winner = server.playerByUid(uid);
  if (winner) changePlayer(server, winner, (context) => countKills(context, KillKind.FIELD_MAP, SOLDIERS_OF_TEAM));
}

// Shared by all fights, also those with monsters

/** An attacker's strength changes at random by up to this share, up or down. */
const LARGEST_LUCK = 0.15;

/** Random factor for an attacker's strength. */
export const luck = () => 1 + LARGEST_LUCK * (2 * Math.random() - 1);

/** Strength of a march in a fight: its power, less its wounds. */
export const strengthOf = (march: March): number => (march.power * healthOf(march)) / FULL_HEALTH;

/** Largest share of its health that the winner of a fight loses. */
export const LARGEST_LOSS_OF_WINNER = 0.7;
/** Value of `share` with which `hurt` leaves no health. */
export const ALL_HEALTH = 1;

/** Takes this share of their health from all heroes of a march. */
export function hurt(server: GameServer, march: March, share: number): void {
  for (const member of march.team) member.health = Math.max(0, Math.floor(member.health * (1 - share)));
  saveWounds(server, march);
}

/** Seconds for which clients show a fight. */
export const FIGHT_SECONDS = 4;

/** Stops a march while clients show its fight. Then it continues with `next`, or returns home if it has lost. */
export function showFight(
  server: GameServer,
  march: March,
  now: number,
  fight: NonNullable<March['fight']>,
  next: Next,
): void {
  saveMarch(server, march, {
    at: placeAt(march, now),
    status: MarchStatus.FIGHTS,
    way: [],
    since: now,
    until: now + FIGHT_SECONDS,
    fight,
    next: fight.won ? next : Next.GO_HOME,
  });
}
