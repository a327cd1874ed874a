import { type Point, cellCentre } from '../../src/fieldmap/grid';
import { distanceBetween, wayLength } from '../../src/fieldmap/marches/ways';
import { STAMINA } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { give, ITEM } from '../player/rewards';
import { TREASURE, wayTo } from './land';
import { Goal, isMoving, type March, placeAt } from './March';
import { Errand, MarchStatus } from '../../src/fieldmap/rules';
import { MarchCard, showCard } from './marchCards';
import { groupOwner } from './marches';
import { saveMarch } from './marchUpdates';
import { siteAt } from './sites';
import { rulesOf } from './marchRules';
import { storeGathered } from './gathering';

// Sends marches to a cell (`walk`), after another march (`chase`), and home (`turnBack`).

/**
 * Starts a march from its current position, with what it has gathered there. `changes`: what else changes with the new
 * way, such as the target, the speed or the status. Returns false if no route leads to `to`.
 */
export function walk(server: GameServer, march: March, to: Point, now: number, changes: Partial<March> = {}): boolean {
  storeGathered(server, march, now);
  const from = placeAt(march, now);
  const isThere = distanceBetween(from, to) < 1;
  const way = isThere ? [from, to] : wayTo(from, to, march.map);
  if (!way) return false;

  // If the monster that the march was sent to is gone, the hunt costs no stamina.
  if (!siteAt(server, march.target)) giveBackStamina(server, march);

  const { target: newTarget, speed = march.speed } = changes;
  const isSentToSite = !!newTarget && march.map === TREASURE && !!siteAt(server, newTarget);
  saveMarch(server, march, {
    status: MarchStatus.MOVES,
    follows: '',
    fight: null,
    ...(newTarget && { goal: isSentToSite ? Goal.SITE : undefined }),
    ...changes,
    way,
    at: from,
    gone: 0,
    since: now,
    until: now + wayLength(way) / speed,
  });
  return true;
}

/** Gives back the stamina that a player paid for a hunt that does not take place. */
function giveBackStamina(server: GameServer, march: March): void {
  const { stamina } = march;
  const owner = stamina ? groupOwner(server, march) : null;
  march.stamina = 0;
  if (owner) changePlayer(server, owner, (context) => give(context, `${ITEM}:${STAMINA}:${stamina}`));
}

// Pursuit

/** Sends a march after a moving one, to the place where the two will meet. Returns false if they cannot meet. */
export function chase(
  server: GameServer,
  march: March,
  pursued: March,
  now: number,
  changes: Partial<March> = {},
): boolean {
  const meeting = meetingOf(march, pursued, now, changes.speed);
  if (!meeting) return false;
  // In the king war, the pursuer continues to the target of the other march after a victory.
  const { key: follows, target } = pursued;
  return walk(server, march, meeting.place, now, { ...changes, follows, target, errand: Errand.GO });
}

/** Longest time until a march meets the one that it pursues. */
const LONGEST_CHASE_SECONDS = 600;
/** How often `meetingOf` computes the meeting place anew, and the error in seconds that it accepts. */
const ROUNDS_TO_MEET = 12;
const MEETING_ERROR = 0.5;

/**
 * Where and when a march would meet another one. Null if no route leads there or the chase would take too long. The
 * other march moves on meanwhile, so the place is found in rounds: each computes the way to where the other march will
 * be at the arrival time of the round before.
 */
export function meetingOf(
  march: March,
  other: March,
  now: number,
  speed = march.speed,
): { place: Point; time: number } | null {
  const from = placeAt(march, now);
  let expectedArrival = now;
  for (let round = 0; round < ROUNDS_TO_MEET; round++) {
    const place = placeAt(other, expectedArrival);
    const way = wayTo(from, place, march.map);
    if (!way) return null;
    const arrival = now + wayLength(way) / speed;
    const isExact = Math.abs(arrival - expectedArrival) < MEETING_ERROR;
    if (isExact) return { place, time: arrival };
    expectedArrival = arrival;
  }
  // An inexact meeting is enough: if the other march is somewhere else, the pursuit continues (see `attackOrGiveUp`).
  const isInTime = expectedArrival - now < LONGEST_CHASE_SECONDS;
  return isInTime ? { place: placeAt(other, expectedArrival), time: expectedArrival } : null;
}

// Return home

/** Sends a march to its home cell. */
export function turnBack(server: GameServer, march: March, now: number): void {
  const target = march.homeCell;
  const home = cellCentre(target.x, target.y);
  // Speed-ups that were paid for end when the march reaches its target.
  const haste = isMoving(march) ? march.haste : 1;
  const changes = { status: MarchStatus.RETURNS, errand: Errand.GO, target, haste, stamina: 0 };
  if (!walk(server, march, home, now, changes)) rulesOf(march).comeHome(server, march, now);
}

/** Ends the errand of a march because its target is gone or cannot be used. The march returns home. */
export function giveUpMarch(server: GameServer, march: March, now: number): void {
  if (march.grail) {
    // The bearer of the grail, which brings points in the king war, stays on the map: at home no enemy could take the
    // grail.
    saveMarch(server, march, {
      status: MarchStatus.STATIONED,
      at: placeAt(march, now),
      way: [],
      since: now,
      until: 0,
      follows: '',
      fight: null,
    });
    return;
  }
  giveBackStamina(server, march);
  turnBack(server, march, now);
  if (march.map === TREASURE) showCard(server, march, MarchCard.TURNS_BACK);
}
