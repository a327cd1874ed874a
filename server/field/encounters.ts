import { type Point } from '../../src/fieldmap/grid';
import { FightKind, MarchStatus } from '../../src/fieldmap/rules';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import type { GameServer } from '../core/GameServer';
import { TREASURE } from './land';
import { healthOf, type March, placeAt, seesFromAmbush } from './March';
import { fightEnds, keeperOf, marchByKey, marchesOn } from './marches';
import { saveMarch } from './marchUpdates';
import { rulesOf } from './marchRules';
import { fight } from './marchFights';
import { chase, giveUpMarch } from './marchWays';

// When marches meet: at a target that another march holds, at the end of a pursuit, or in an ambush. Enemies fight
// (`marchFights`); a march that cannot attack returns home.

/** Seconds after the end of another march's fight at which a waiting march enters the cell. */
const SECONDS_AFTER_FIGHT = 0.1;

/**
 * Handles other marches at the target: fights the pursued march or the one that holds the cell, or waits for the end of
 * a fight there. Returns false if the cell is free.
 */
export function meetOthers(server: GameServer, march: March, now: number): boolean {
  const { map, follows: pursuedKey, target } = march;
  if (pursuedKey) {
    attackOrGiveUp(server, march, marchByKey(server, pursuedKey, map), now);
    return true;
  }

  // While clients still show a fight on the cell, the march waits where it is: only then is it known who holds the cell.
  // A march that has just won its own fight does not wait: a cell can have two winners at once, who would wait for each
  // other forever.
  const hasJustWon = march.status === MarchStatus.FIGHTS;
  const fightEnd = fightEnds(server, target, map);
  if (!hasJustWon && fightEnd > now) {
    const place = placeAt(march, now);
    const until = fightEnd + SECONDS_AFTER_FIGHT;
    saveMarch(server, march, { at: place, way: [place, place], gone: 0, since: now, until });
    return true;
  }

  const holder = keeperOf(server, target, march.leader.server, map);
  const isCellFree = !holder || holder === march;
  if (isCellFree) return false;
  attackOrGiveUp(server, march, holder, now);
  return true;
}

/** A march fights the moving march that it pursues when they are at most this many pixels apart. */
const FIGHT_DISTANCE = 350;

/**
 * A march attacks another one, or gives up if that one is gone, beaten or protected, or belongs to no enemy. If the
 * other one has moved on, the pursuit continues.
 */
function attackOrGiveUp(server: GameServer, march: March, other: March | undefined, now: number): void {
  const isProtected = !!other && other.coverUntil > now;
  const canAttack = other && !isProtected && areEnemies(march, other) && healthOf(other) > 0;
  if (!canAttack) {
    giveUpMarch(server, march, now);
    return;
  }
  const isInReach = !march.follows || distanceBetween(placeAt(march, now), placeAt(other, now)) <= FIGHT_DISTANCE;
  // Carts and the beast have rules of their own for attacks on them.
  const attack = rulesOf(other).caught ?? fight;
  if (isInReach) attack(server, march, other, now);
  else if (!chase(server, march, other, now)) giveUpMarch(server, march, now);
}

/** Whether a march may attack another one: a cart of any other player, a team of another server or side. */
export function areEnemies(march: March, other: March): boolean {
  if (other.cart) return march.leader.uid !== other.leader.uid;
  const isKingWar = march.map !== TREASURE;
  return isKingWar ? march.leader.side !== other.leader.side : march.leader.server !== other.leader.server;
}

/** Marches in ambush attack enemies who come near, except where fights are forbidden. */
export function springAmbushes(server: GameServer, isPeaceful: (place: Point) => boolean): void {
  const { now } = server;
  const marches = Object.values(marchesOn(server));
  const inAmbush = marches.filter(({ status }) => status === MarchStatus.AMBUSHES);
  if (!inAmbush.length) return;
  for (const march of marches) {
    const isProtected = march.coverUntil > now || march.cart || march.beast;
    if (march.status !== MarchStatus.MOVES || isProtected) continue;
    const place = placeAt(march, now);
    const attacker = inAmbush.find((hidden) => areEnemies(hidden, march) && seesFromAmbush(hidden, place));
    if (attacker && !isPeaceful(place)) fight(server, attacker, march, now, FightKind.FROM_AMBUSH);
  }
}
