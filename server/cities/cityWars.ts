import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { CityState } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionByUid } from '../legion/legions';
import { everySecond } from '../core/seconds';
import { numberSetting, setting } from '../core/tables';
import { sendCity } from './cityRecords';
import { changeOwner, watchers } from './cityOwners';
import { type City, citiesOfWorld, cityRow, isNormal, isSmall, isAtWar } from './cities';

// Wars for cities: `declareWar`, `beginWar` and `endWar`, after which the city is protected for a while. `cityBattles`
// lets the troops fight in between.
//
// After a war, the city remembers some of those who fought for it, by uid and until when:
// - `turnedAway`: defeated legions, which may not attack it again;
// - `feints`: players who began a war for a small city and left without a fight. They may not attack it again;
// - `losers`: former owners. If one of them retakes the city, only the legion that it has defeated is kept away.

// The course of a war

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
  // Any member can begin a war for a small city. If he leaves it without a fight, only he is kept away from the city for a
  // while, not his legion.
  const playersToBlock = isUnfought && isSmall(city) ? attackersWhoLeft(city) : [];
  const endOfBlock = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  for (const uid of playersToBlock) city.feints = withEntry(server, city.feints, uid, endOfBlock);
  const isLegionSpared = playersToBlock.length > 0;

  // The watchers send the result and pay prizes. For that, they need what `forgetWar` deletes. `battleEnds` also frees
  // the city if the conqueror has no room for it or no road to it.
  for (const { ended } of watchers) ended?.(server, city, { attacker, previousOwner, won, taken, isUnfought });
  forgetWar(city);
  rememberFormerOwner(server, city, previousOwner);
  protectAfterWar(server, city, { attacker, previousOwner, isLegionSpared });
}

/** Players who have called groups back from their attack on the city. */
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

// Protection after a war

/**
 * Protects a city after a war. A new owner is protected from all legions. An owner who has kept the city is protected
 * only from the defeated legion; otherwise he could let friends attack to be protected from his enemies.
 * `isLegionSpared`: the defeated legion may attack again at once.
 */
function protectAfterWar(
  server: GameServer,
  city: City,
  { attacker, previousOwner, isLegionSpared }: { attacker: number; previousOwner: number; isLegionSpared: boolean },
): void {
  const wasNpcAttack = !attacker;
  if (wasNpcAttack || hasNewHolder(server, city, previousOwner)) {
    protect(server, city);
    return;
  }
  // A legion that retakes its city within a day does not count as a new owner. Then the previous owner was defeated.
  const isRetaken = city.owner !== previousOwner;
  const defeatedLegion = isRetaken ? previousOwner : attacker;
  if (defeatedLegion && !isLegionSpared)
    city.turnedAway = withEntry(server, city.turnedAway, defeatedLegion, endOfProtection(server, city));
  Object.assign(city, { state: CityState.PEACE, until: 0, attacker: 0 });
  sendCity(server, city);
}

/** Protects a city from attacks of all legions for a while. */
export function protect(server: GameServer, city: City): void {
  Object.assign(city, { state: CityState.PROTECTED, until: endOfProtection(server, city), attacker: 0 });
  sendCity(server, city);
}

/** When a protection that begins now ends, in server seconds. Its duration depends on the city's grade. */
const endOfProtection = ({ now }: GameServer, { id }: City): number => {
  const secondsByGrade = splitList(setting(Setting.PROTECTION_BY_GRADE), ':').map(Number);
  return Math.floor(now + (secondsByGrade[cityRow(id).cityType - 1] ?? 0));
};

// Owners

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

/**
 * Whether the city has another owner than `previousOwner`, and one who is really new: a former owner who retakes it
 * within a day does not count.
 */
export const hasNewHolder = ({ now }: GameServer, { owner, losers = {} }: City, previousOwner: number): boolean =>
  owner !== previousOwner && !(losers[owner] > now);

/** If the owner has changed, remembers the previous one for a day. `hasNewHolder` uses this in later wars. */
function rememberFormerOwner(server: GameServer, city: City, previousOwner: number): void {
  if (city.owner !== previousOwner)
    city.losers = withEntry(server, city.losers, previousOwner, Math.floor(server.now) + DAY);
}

/** Returns `all` with an entry for `uid` that is valid until `until`, and without the entries that have expired. */
const withEntry = ({ now }: GameServer, all: Record<string, number> = {}, uid: number, until: number) => ({
  ...Object.fromEntries(Object.entries(all).filter(([, end]) => end > now)),
  [uid]: until,
});

/** Begins declared wars and ends protections when their time has come. `cityBattles.ts` ends the wars. */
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
