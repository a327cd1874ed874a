import { BEST_CART, hoursOf, rateOf } from '../../src/events/escortRules';
import { midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { cellCentre } from '../../src/fieldmap/grid';
import { MarchKind } from '../../src/fieldmap/rules';
import { wayLength } from '../../src/fieldmap/marches/ways';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { existingRow, setting } from '../core/tables';
import { centreOfArea, placeOfArea, wayTo } from './land';
import { type March } from './March';
import { marchesOf, marchesOn } from './marches';
import { removeMarch } from './marchUpdates';
import { walk } from './marchWays';
import { setMarchRules } from './marchRules';
import { newMarch, placesOfHeroes, USUAL_LOOK } from './marchTeams';
import { tradeOf, sendTrade, cartRecord } from './escortTrade';
import { attackCart } from './cartRaids';

// Escorts are teams that bring a cart to another city. `sendCart` sends an escort on its way, and `arrive` is called
// when it has reached the city: the reward then waits until the owner claims it.

/** Pixels per second. */
const CART_SPEED = 12;

export const cartsOn = (server: GameServer): March[] => Object.values(marchesOn(server)).filter(({ cart }) => cart);

/** Travel times of the carts in milliseconds, the lowest quality first. */
export function marchTimes(): number[] {
  return Array.from({ length: BEST_CART }, (_, i) => {
    const { start, city } = existingRow('EXPRESS', i + 1);
    const way = wayTo(centreOfArea(Number(start)), centreOfArea(city)) ?? [];
    return Math.round((wayLength(way) / CART_SPEED) * 1000);
  });
}

/**
 * Sends a cart with these heroes to the city of its quality. `heroUids` are in the order of their places. Returns false
 * if no route leads to the city.
 */
export function sendCart(server: GameServer, owner: Player, heroUids: readonly string[], quality: number): boolean {
  const { now } = server;
  const { start, city } = existingRow('EXPRESS', quality);
  const heroes = placesOfHeroes(heroUids);
  const escort = newMarch(owner, { uid: 0, heroes, figures: USUAL_LOOK }, placeOfArea(Number(start)), now);
  Object.assign(escort, {
    // The last part of the key makes the march an escort.
    key: `${heroes},${MarchKind.ESCORT}`,
    speed: CART_SPEED,
    cart: newCart(server, owner, quality, now),
  });
  const target = placeOfArea(city);
  return walk(server, escort, cellCentre(target.x, target.y), now, { target });
}

/** A cart that sets out now. Each of the owner's carts of today that is still on the road raises its reward. */
function newCart(server: GameServer, owner: Player, quality: number, now: number): NonNullable<March['cart']> {
  const cartsOnTheRoad = marchesOf(server, owner).filter(
    ({ cart, setOut }) => cart && gameDay(setOut) === gameDay(now),
  );
  const counter = server.world.slice('carts', () => ({ made: 0 }));
  return {
    uid: ++counter.made,
    quality,
    raids: 0,
    rate: rateOf(setting(Setting.ESCORT_RATES), cartsOnTheRoad.length),
    hourRate: isDoubleHour(now) ? 2 : 1,
    extra: existingRow('EXPRESS', quality).reward2,
  };
}

/** Whether a cart that sets out now brings double rewards. */
const isDoubleHour = (now: number): boolean =>
  hoursOf(setting(Setting.ESCORT_DOUBLE_HOURS), midnight(now)).some(
    ({ startTime, endTime }) => now >= startTime && now < endTime,
  );

/** An escort has brought its cart to the city. The reward waits until the owner claims it. */
function arrive(server: GameServer, escort: March): void {
  const { leader, cart } = escort;
  removeMarch(server, escort);
  const owner = isComputerPlayer(leader.uid) ? null : server.playerByUid(leader.uid);
  if (!owner) return;
  const trade = tradeOf(owner);
  trade.arrived.push(cartRecord(escort));
  trade.experience += cart!.quality;
  changePlayer(server, owner, sendTrade);
}

/** An escort has no work at its target and no way home, so `comeHome` and `finish` do the same as `arrive`. */
setMarchRules(MarchKind.ESCORT, { arrive, comeHome: arrive, finish: arrive, caught: attackCart });
