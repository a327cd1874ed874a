import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { CityState } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import { numberSetting, setting } from '../core/tables';
import { type City, cityRow } from './cities';
import { sendCity } from './cityRecords';

// After a war for a city, some legions and players may not attack it again for a while (`isProtectedFrom`).
//
// A new owner is protected from all legions. An owner who has kept the city is protected only from the defeated legion:
// otherwise he could let friends attack to be protected from his enemies. A former owner who retakes the city within a
// day does not count as a new one.
//
// The city keeps three lists for this, each with uids and the time until which an entry counts: `turnedAway` has the
// defeated legions, `feints` players who left a war without a fight, and `losers` the former owners.

/** Protects a city after a war. `isLegionSpared`: the defeated legion may attack again at once. */
export function protectAfterWar(
  server: GameServer,
  city: City,
  { attacker, previousOwner, isLegionSpared }: { attacker: number; previousOwner: number; isLegionSpared: boolean },
): void {
  const wasNpcAttack = !attacker;
  if (wasNpcAttack || hasNewHolder(server, city, previousOwner)) {
    protect(server, city);
    return;
  }
  // If the attackers have retaken their city, the previous owner was defeated.
  const isRetaken = city.owner !== previousOwner;
  const defeatedLegion = isRetaken ? previousOwner : attacker;
  if (defeatedLegion && !isLegionSpared)
    city.turnedAway = withEntry(server, city.turnedAway, defeatedLegion, endOfProtection(server, city));
  Object.assign(city, { state: CityState.PEACE, until: 0, attacker: 0 });
  sendCity(server, city);
}

/** Protects a city from attacks of all legions for a while. */
function protect(server: GameServer, city: City): void {
  Object.assign(city, { state: CityState.PROTECTED, until: endOfProtection(server, city), attacker: 0 });
  sendCity(server, city);
}

/** When a protection that begins now ends, in server seconds. Its duration depends on the city's grade. */
const endOfProtection = ({ now }: GameServer, { id }: City): number => {
  const secondsByGrade = splitList(setting(Setting.PROTECTION_BY_GRADE), ':').map(Number);
  return Math.floor(now + (secondsByGrade[cityRow(id).cityType - 1] ?? 0));
};

/** Players may not attack the city for a while, because they left their last attack on it without a fight. */
export function keepAway(server: GameServer, city: City, players: readonly number[]): void {
  const until = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  for (const uid of players) city.feints = withEntry(server, city.feints, uid, until);
}

/** Whether the city has another owner than `previousOwner`, and one who is really new (see above). */
export const hasNewHolder = ({ now }: GameServer, { owner, losers = {} }: City, previousOwner: number): boolean =>
  owner !== previousOwner && !(losers[owner] > now);

/** If the owner has changed, remembers the previous one for a day. `hasNewHolder` uses this in later wars. */
export function rememberFormerOwner(server: GameServer, city: City, previousOwner: number): void {
  if (city.owner !== previousOwner)
    city.losers = withEntry(server, city.losers, previousOwner, Math.floor(server.now) + DAY);
}

/** Returns `all` with an entry for `uid` that is valid until `until`, and without the entries that have expired. */
const withEntry = ({ now }: GameServer, all: Record<string, number> = {}, uid: number, until: number) => ({
  ...Object.fromEntries(Object.entries(all).filter(([, end]) => end > now)),
  [uid]: until,
});
