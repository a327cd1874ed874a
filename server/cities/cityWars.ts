import { Setting } from '../../src/core/settings';
import { CityState } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionByUid } from '../legion/legions';
import { everySecond } from '../core/seconds';
import { numberSetting } from '../core/tables';
import { sendCity } from './cityRecords';
import { changeOwner, watchers } from './cityOwners';
import { type City, citiesOfWorld, isNormal, isSmall, isAtWar } from './cities';
import { keepAway, protectAfterWar, rememberFormerOwner } from './cityProtection';

// The course of a war for a city: a legion declares it (`declareWar`), and some time later it begins (`beginWar`). Wars
// for small cities begin at once. `cityBattles` lets the troops fight, and ends the war (`endWar`). After that, the city
// is protected for a while (`cityProtection`).

/** Declares war. The war itself begins after the seconds in `Setting.WAR_NOTICE`. */
export function declareWar(server: GameServer, city: City, attacker: Legion): void {
  const until = Math.floor(server.now + numberSetting(Setting.WAR_NOTICE));
  city.state = CityState.DECLARED;
  city.until = until;
  city.attacker = attacker.uid;
  delete city.army;
  sendCity(server, city);
}

/**
 * Begins a war for a city at once. `attacker`: uid of the legion that attacks, 0 for an NPC army. `by`: the player whose
 * attack begins the war; 0 if it begins in another way.
 */
export function beginWar(server: GameServer, city: City, attacker: number, by = 0): void {
  city.state = CityState.FOUGHT_FOR;
  // The war ends at this time if no attackers are left.
  city.until = Math.floor(server.now + numberSetting(Setting.WAR_LOST_AFTER));
  const isCrusade = !isNormal(city.id);
  // Attackers may return until this time. A crusade has a fixed end instead.
  if (!isCrusade) city.open = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  city.attacker = attacker;
  // A legion's war replaces an NPC army that has not arrived yet.
  if (attacker) delete city.army;
  for (const { began } of watchers) began?.(server, city, by);
  sendCity(server, city);
}

/** Ends a war, after which the city is protected for a while. `won`: the attackers have won. */
export function endWar(server: GameServer, city: City, won: boolean): void {
  const { attacker, owner: previousOwner } = city;
  // An NPC army (`attacker` 0) wins without taking the city, and so does a legion that was disbanded during the war.
  const taken = won && !!legionByUid(server, attacker);
  if (taken) changeOwner(server, city, attacker);

  const isUnfought = !won && attacker > 0 && !city.fought;
  // Any member can begin a war for a small city. If he leaves it without a fight, only he is kept away from the city
  // for a while, not his legion.
  const leavers = isUnfought && isSmall(city) ? attackersWhoLeft(city) : [];
  keepAway(server, city, leavers);

  // The watchers send the result and pay prizes. For that, they need what `forgetWar` deletes. `battleEnds` also frees
  // the city if the conqueror has no room for it or no road to it.
  for (const { ended } of watchers) ended?.(server, city, { attacker, previousOwner, won, taken, isUnfought });
  forgetWar(city);
  rememberFormerOwner(server, city, previousOwner);
  const isLegionSpared = leavers.length > 0;
  protectAfterWar(server, city, { attacker, previousOwner, isLegionSpared });
}

/** Players who have called groups back from their attack on the city. `veterans` also has returned defenders. */
const attackersWhoLeft = ({ veterans = {} }: City): number[] =>
  Object.entries(veterans)
    .filter(([, heroes]) => Object.values(heroes).some(({ defended }) => !defended))
    .map(([uid]) => Number(uid));

/** Deletes everything about a war that is over, except its result. */
function forgetWar(city: City): void {
  // Players' groups may stay in the city. Troops without a `group` came for this war only.
  city.troops = city.troops.filter(({ group }) => group);
  // The calls to the war, and what legions and players did in it.
  city.called = [];
  delete city.calls;
  delete city.skills;
  delete city.fought;
  delete city.veterans;
  // The war's deadlines.
  delete city.pause;
  delete city.open;
}

/** Changes the owner of a city, ends its war and sends all troops home. */
export function handOver(server: GameServer, city: City, owner: number): void {
  const previousOwner = city.owner;
  for (const { cleared } of watchers) cleared?.(server, city);
  forgetWar(city);
  delete city.turnedAway;
  Object.assign(city, { attacker: 0, state: CityState.PEACE, until: 0 });
  changeOwner(server, city, owner);
  rememberFormerOwner(server, city, previousOwner);
}

/** Begins declared wars and ends protections when their time has come. */
everySecond((server) => {
  for (const city of Object.values(citiesOfWorld(server))) {
    const isStateOver = city.until > 0 && city.until <= server.now;
    if (!isStateOver) continue;
    if (city.state === CityState.DECLARED) beginWar(server, city, city.attacker);
    else if (!isAtWar(city)) {
      city.state = CityState.PEACE;
      city.until = 0;
      sendCity(server, city);
    }
  }
});
