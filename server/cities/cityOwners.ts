import { fameOf } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import { legionByUid } from '../legion/legions';
import { table } from '../core/tables';
import { sendCity } from './cityRecords';
import { type City, stockOf, citiesOf } from './cities';

// The owner and the stock of a city. Other files learn here of a new owner, and of the beginning and the end of a war
// (`onCity`).

/** Takes goods from the city's stock. `percent`: their share of the city's capacity. */
export function takeStock(server: GameServer, city: City, percent: number): void {
  const remaining = stockOf(city, server.now) - percent;
  city.stock = remaining;
  city.givenUp = Math.floor(server.now);
  sendCity(server, city);
}

interface EndOfWar {
  attacker: number;
  previousOwner: number;
  /** The attackers have won the battle. An NPC army wins without taking the city. */
  won: boolean;
  taken: boolean;
  /** No attacker came, or all of them left before the first fight. */
  isUnfought: boolean;
}

interface CityWatcher {
  /**
   * The war has begun: troops fight from now on. `by`: the player whose attack began it; 0 if it began in another way.
   */
  began?(server: GameServer, city: City, by: number): void;
  /** The war is over, and the city already has its new owner. Groups that no watcher sends home stay in the city. */
  ended?(server: GameServer, city: City, war: EndOfWar): void;
  /** Called before the city is given to a new owner without a battle: all groups in it must return home. */
  cleared?(server: GameServer, city: City): void;
  /** The city has a new owner, for any reason. `before`: the former owner. */
  changedHands?(server: GameServer, city: City, before: number): void;
}
export const watchers: CityWatcher[] = [];

export function onCity(watcher: CityWatcher): void {
  watchers.push(watcher);
}

/** Value of `City.givenUp` while the stock is full. */
const STOCK_IS_FULL = 0;

/**
 * Changes the owner of a city; with `owner` 0 the city has none. The troops in the city and a running war are not
 * affected.
 */
export function changeOwner(server: GameServer, city: City, owner: number): void {
  const previousOwner = city.owner;
  city.owner = owner;
  // A new owner gets a full stock. Without an owner, the stock is emptied and begins to refill.
  city.givenUp = owner ? STOCK_IS_FULL : Math.floor(server.now);
  // Ignored while the stock is full.
  city.stock = 0;
  // The fame of a legion depends on the number of its cities.
  for (const uid of [previousOwner, owner]) {
    const legion = legionByUid(server, uid);
    if (legion) legion.fame = fameOf(table('FACTION_FAME').values(), citiesOf(server, uid).length);
  }
  for (const { changedHands } of watchers) changedHands?.(server, city, previousOwner);
  sendCity(server, city);
}
