import { MINUTE, startOfGameDay } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { placeOf, postAt, seatsOf, holderOf } from './seats';
import { renewPay } from './seatPay';
import { table, numberSetting } from '../core/tables';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { OfficeAction } from '../../src/worldmap/seatRules';
import { gameDay } from '../core/daily';
import { computerPlayersReady } from '../lords/presence';
import { leaveSeat } from './seatHolders';
import { everySecond } from '../core/seconds';
import { takeFirstPosts } from './seatComputerPlayers';

// What happens to posts (offices in cities) without a request: computer players take the first posts of a new world,
// each day other cities are favoured and pay their officers more, and terms end.

everySecond(function* (server) {
  const now = Math.floor(server.now);
  const seats = seatsOf(server);
  if (!seats.isSettled && server.computerPlayers && computerPlayersReady(server)) yield* takeFirstPosts(server);
  if (seats.day !== gameDay(now)) {
    // After a stop of several days, the first missed day needs its favoured cities too: officers may have earned pay on
    // that day. No term lasts beyond it, so later missed days do not matter.
    if (seats.day && seats.day + 1 < gameDay(now)) drawFavours(server, seats.day + 1);
    drawFavours(server, gameDay(now));
  }
  if (now % MINUTE) return;
  for (const [key, seat] of Object.entries(seats.all)) {
    yield;
    const holder = holderOf(server, seat);
    if (!holder) continue;
    if (now >= seat.since + postAt(key)!.time) leaveSeat(server, holder, now);
    else renewPay(server, key);
  }
});

/** Begins a new day for the favoured cities, and changes the pay of their officers. */
function drawFavours(server: GameServer, day: number): void {
  const seats = seatsOf(server);
  const before = seats.favours;
  seats.day = day;
  seats.favours = favoursFor(day);
  const changedCities = new Set([...Object.keys(before), ...Object.keys(seats.favours)].map(Number));
  // The new pay applies from the start of the day, also if the server was stopped then.
  for (const postKey of Object.keys(seats.all)) {
    const [cityId] = placeOf(postKey);
    if (changedCities.has(cityId)) renewPay(server, postKey, startOfGameDay(day));
  }
  for (const cityId of changedCities)
    server.pushToAll('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.FAVOUR_CHANGED,
      cityId,
      grace: seats.favours[cityId] ?? 0,
    });
}

/** Posts whose pay the officers of favoured cities can receive in addition. */
const FAVOUR_POSTS = [101, 102, 103];

/** Draws the favoured cities of a day, and for each one the post whose pay its officers receive in addition. */
function favoursFor(day: number): Record<number, number> {
  const random = seeded(day);
  const cities = [...table('CITY').values()].filter((city) => city.officerid).map(({ id }) => id);
  const favours: Record<number, number> = {};
  for (let i = numberSetting(Setting.FAVOURED_CITIES); i > 0; i--) {
    const [city] = cities.splice(Math.floor(random() * cities.length), 1);
    favours[city] = FAVOUR_POSTS[Math.floor(random() * FAVOUR_POSTS.length)];
  }
  return favours;
}
