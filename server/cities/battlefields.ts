import { type City } from './cities';
import { sendCity } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { Lines } from './lines';
import { isGuard } from './Fighter';
import { FIRST_GUARD, guardOf, isDefeated, recruitOf } from './cityTroops';
import { sendToWatchers } from './warReports';
import { applyDuel } from './cityDuels';

// The battlefields of cities (`Lines`). A battlefield is not saved: a restart rebuilds it from `city.troops`.

/** The battlefield of each city. A restart rebuilds it from `city.troops`. */
export const battlefields = new WeakMap<City, Lines>();
/** The time since which a war has had no attackers, in server seconds. */
export const withoutAttackersSince = new WeakMap<City, number>();

/** Creates the number by which clients know a troop on the battlefield. */
export const nextNumber = (server: GameServer) => ++server.world.slice('cityWars', () => ({ made: 0 })).made;

/** Returns the city's battlefield, after adding new troops and guards and removing those that have left. */
export function linesOf(server: GameServer, city: City): Lines {
  const lines = battlefields.get(city) ?? createLines(server, city);
  const ableTroops = city.troops.filter((troop) => !isDefeated(server, troop));
  for (const troop of ableTroops) troop.uid ??= nextNumber(server);
  const ableNumbers = new Set(ableTroops.map(({ uid }) => uid));
  const numbersBefore = new Set(lines.fighters.map(({ uid }) => uid));

  const goneFighters = lines.fighters.filter(({ player, uid }) => player && !ableNumbers.has(uid));
  for (const fighter of goneFighters) lines.leave(fighter);

  const newTroops = ableTroops.filter(({ uid }) => !numbersBefore.has(uid!));
  for (const troop of newTroops) lines.join(recruitOf(server, troop));

  // Add the guards that the city has regained since the last call. Each one gets the first number that is not taken.
  let missingGuards = city.garrison - lines.fighters.filter(isGuard).length;
  for (let number = 0; missingGuards > 0; number++) {
    if (numbersBefore.has(FIRST_GUARD + number)) continue;
    lines.join(guardOf(city, number));
    missingGuards--;
  }
  lines.postGuards();
  return lines;
}

/** Creates an empty battlefield for a city. */
function createLines(server: GameServer, city: City): Lines {
  const lines = new Lines(
    (name, news) => sendToWatchers(server, city, name, news),
    (loser, winner) => applyDuel(server, city, loser, winner),
    ({ legion }) => 1 + attackBonus(city, legion),
  );
  battlefields.set(city, lines);
  return lines;
}

/** Additional strength that a legion has from its skills in this war, as a share: 0.1 is 10 percent. */
const attackBonus = (city: City, legion: number): number => {
  const props = (city.skills?.[legion]?.props ?? []).map((prop) => prop.split('_'));
  // Shares are in hundredths of a percent: "atk_500_20".
  return props.reduce((sum, [key, share]) => sum + (key === 'atk' ? Number(share) / 10_000 : 0), 0);
};

/** Lowers the level of the city and replaces its guards by weaker ones. */
export function lowerLevel(server: GameServer, city: City, levels: number): void {
  city.level -= levels;
  const lines = linesOf(server, city);
  for (const guard of lines.fighters.filter(isGuard)) lines.leave(guard);
  // Adds new guards, whose strength depends on the level.
  linesOf(server, city);
  sendCity(server, city);
}

export function removeBattlefield(city: City): void {
  battlefields.delete(city);
  withoutAttackersSince.delete(city);
}
