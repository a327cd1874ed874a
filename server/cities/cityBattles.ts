import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { Party } from '../../src/citywar/war/lineRules';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { recoveryTime } from '../../src/worldmap/cityRules';
import { type City, cityById, cityRow, everyCity, isAtWar, isNormal } from './cities';
import { endWar } from './cityWars';
import { sendCity } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { changeGroup } from '../troops/groups';
import { Lines } from './lines';
import { ownerOf } from './cityTroops';
import { tryStep } from '../core/atOnce';
import { everySecond } from '../core/seconds';
import { numberSetting } from '../core/tables';
import { endOfTruce } from './truce';
import { isInTruce } from './warRules';
import { sendCounts, watchedCityIds } from './warReports';
import { withoutAttackersSince, linesOf } from './battlefields';
import './battleEnds';

// The wars for cities, second by second. `runWarSecond` lets the troops walk and fight on the city's battlefield
// (`Lines`), which calls `applyDuel` after each duel. When one side has won or the time is up, `endWar` decides who
// owns the city, and `battleEnds` sends the troops home. During a truce, `pauseWar` interrupts the war.
//
// A war ends at `city.until`, but not while attackers are present. When the last one has gone, at the time in
// `withoutAttackersSince`, they have some minutes to return (`endWithoutAttackers`). After `city.open` they have only
// one. A truce moves all these times by the length of the pause.

/**
 * Runs the wars, pauses them during a truce, and lets cities at peace regain their guards. After each war, `yield` lets
 * the server answer requests.
 */
everySecond(function* (server) {
  const watchedCities = new Set([...server.everyone].map(({ player }) => player && watchedCityIds.get(player)));
  for (const { id } of everyCity(server)) {
    const city = cityById(server, id)!;
    if (isAtWar(city) && !isInTruce(server, city) && !isPaused(server, city)) {
      tryStep(server, () => runWarSecond(server, city));
      yield;
      continue;
    }
    const { defNum: mostGuards } = cityRow(city.id);
    const secondsPerGuard = Math.round(recoveryTime(cityRow(city.id), city.owner) / 1000);
    if (isAtWar(city)) tryStep(server, () => pauseWar(server, city));
    else if (city.garrison < mostGuards && Math.floor(server.now) % secondsPerGuard === 0) city.garrison++;
    if (watchedCities.has(city.id)) sendCounts(server, city, linesOf(server, city));
  }
});

const isPaused = ({ now }: GameServer, { pause }: City): boolean => !!pause && pause.until > now;

/** Runs one second of a war: the groups walk and fight, and the war ends if one side has won or time is up. */
function runWarSecond(server: GameServer, city: City): void {
  // The truce for which the war was paused is over.
  if (city.pause) resumeWar(server, city, city.pause);
  const lines = linesOf(server, city);
  lines.step(server.now);
  const isAttacked = lines.fightersOf(Party.ATTACK).length > 0;
  // Only groups that do not count as fighting can be called home without a defeat.
  if (isAttacked) markAsFighting(server, city, lines);
  else markAsIdle(server, city);
  sendCounts(server, city, lines);

  // The war ends some time after its last attacker has gone, unless attackers come again. Players see that time.
  if (isAttacked) withoutAttackersSince.delete(city);
  else if (!withoutAttackersSince.has(city)) {
    withoutAttackersSince.set(city, server.now);
    const isCrusade = !isNormal(city.id);
    // Crusades end at a fixed time.
    if (!isCrusade) city.until = endWithoutAttackers(city);
    sendCity(server, city);
  }

  const isDefended = lines.fightersOf(Party.DEFENCE).length > 0;
  const haveAttackersWon = isAttacked && !isDefended;
  if (haveAttackersWon || isWarOver(server, city, isAttacked)) endWar(server, city, haveAttackersWon);
}

/** Groups that have entered the battlefield count as fighting: leaving now would be a defeat. */
function markAsFighting(server: GameServer, city: City, { field: fighters }: Lines): void {
  for (const fighter of fighters) {
    const troop = city.troops.find(({ uid }) => uid === fighter.uid);
    const { player, group } = troop ? ownerOf(server, troop) : { player: null, group: null };
    if (group?.second === HeroCityWarState.NORMAL)
      changeGroup(server, player!, group, { second: HeroCityWarState.COMBAT, fightsSince: server.now });
  }
}

/** Groups without enemies no longer count as fighting: the player may call them home and send them again. */
function markAsIdle(server: GameServer, city: City): void {
  for (const troop of city.troops) {
    const { player, group } = ownerOf(server, troop);
    if (group?.second === HeroCityWarState.COMBAT)
      changeGroup(server, player!, group, { second: HeroCityWarState.NORMAL });
  }
}

/** Whether the war ends now without a victory of the attackers. */
function isWarOver({ now }: GameServer, city: City, isAttacked: boolean): boolean {
  const isCrusade = !isNormal(city.id);
  // A war does not end by time while attackers are present, except a crusade (an attack planned for a fixed hour).
  if (isAttacked) return isCrusade && now >= city.until;
  // Against an NPC army the war continues while more armies follow the defeated one.
  if (city.army) return !city.army.more;
  return now >= Math.min(city.until, endWithoutAttackers(city));
}

/**
 * Seconds that attackers always have to send a new group after losing their last one, however long the war has lasted.
 */
const SECONDS_FOR_LAST_ATTACK = MINUTE;

/** When the war ends if no attackers come, in server seconds; -1 while attackers are present, as clients expect it. */
export function endWithoutAttackers(city: City): number {
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt === undefined) return -1;
  const since = Math.floor(attackersLeftAt);
  const usualEnd = since + numberSetting(Setting.WAR_LOST_AFTER);
  // After `open`, attackers have less time: otherwise friends of the owner could keep others away by one sham attack
  // after another.
  const latestEnd = Math.max(city.open ?? Infinity, since + SECONDS_FOR_LAST_ATTACK);
  return Math.min(usualEnd, latestEnd);
}

/** Seconds between the end of a truce and the continuation of a war, in which both sides may send troops. */
const SECONDS_TO_MUSTER = MINUTE;

/** Pauses a war during a truce: players cannot send troops then, so no city may be lost. */
function pauseWar(server: GameServer, city: City): void {
  if (isPaused(server, city)) return;
  // If the server was stopped between two truces, the war did not resume after the first one: its pause continues.
  const { pause: earlierPause } = city;
  const pausedSince = earlierPause?.since ?? Math.floor(server.now);
  // An owner who has lost his last defender just before the truce gets time to send new ones.
  const resumesAt = endOfTruce(server) + SECONDS_TO_MUSTER;
  city.pause = { since: pausedSince, until: resumesAt };
  linesOf(server, city).withdrawAll();
  markAsIdle(server, city);
  sendCity(server, city);
}

/** Resumes a paused war. Its deadlines move by the length of the pause. */
function resumeWar(server: GameServer, city: City, { since: pausedAt }: NonNullable<City['pause']>): void {
  const pauseSeconds = Math.floor(server.now) - pausedAt;
  city.until += pauseSeconds;
  if (city.open) city.open += pauseSeconds;
  const attackersLeftAt = withoutAttackersSince.get(city);
  if (attackersLeftAt !== undefined) withoutAttackersSince.set(city, attackersLeftAt + pauseSeconds);
  delete city.pause;
  sendCity(server, city);
}
