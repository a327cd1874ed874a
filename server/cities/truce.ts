import { DAY, HOUR, midnight, MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Truce, truceAround, truceAt } from '../../src/worldmap/cityRules';
import { throneOf } from '../field/throne';
import type { GameServer } from '../core/GameServer';
import { Contest, WAR_MAPS_OPEN_AT, warAt } from '../core/warCalendar';
import { numberSetting, setting } from '../core/tables';

/**
 * The current truce. Cities cannot be attacked at night, and neither shortly before nor during an evening's war for the
 * throne or war between servers.
 */
export function truceOf(server: GameServer): Truce {
  const minutes = Math.floor((server.now - midnight(server.now)) / MINUTE);
  const [from, until, notice] = [Setting.TRUCE_BEGINS, Setting.TRUCE_ENDS, Setting.WAR_NOTICE].map(numberSetting);
  const atNight = truceAt(Math.floor(minutes / 60), minutes % 60, from, until, notice);
  const inEvening = truceAroundWar(server, notice);
  const isAny = (truce: Truce) => atNight === truce || inEvening === truce;
  if (isAny(Truce.ACTIVE)) return Truce.ACTIVE;
  return isAny(Truce.NEAR) ? Truce.NEAR : Truce.NONE;
}

/** Start and length of the truce for this evening's war, in seconds; null without a war. */
function eveningTruce(server: GameServer): [from: number, length: number] | null {
  const warStart = midnight(server.now) + WAR_MAPS_OPEN_AT;
  const war = warAt(server, warStart);
  if (!war) return null;
  // A single legion has no opponent, so there is no war for the throne.
  const isCancelled = war.contest === Contest.LEGIONS && throneOf(server).groups.flat().length < 2;
  if (isCancelled) return null;
  const truceSetting = war.contest === Contest.FOUR_SERVERS ? Setting.FOUR_SERVERS_LOCK : Setting.THRONE_LOCK;
  const [secondsBefore, length] = splitList(setting(truceSetting)).map(Number);
  return [warStart - secondsBefore, length];
}

function truceAroundWar(server: GameServer, notice: number): Truce {
  const evening = eveningTruce(server);
  return evening ? truceAround(server.now, ...evening, notice) : Truce.NONE;
}

/** When the current truce ends, in server seconds. */
export function endOfTruce(server: GameServer): number {
  const [from, length] = eveningTruce(server) ?? [0, 0];
  const isEveningTruce = server.now >= from && server.now <= from + length;
  if (isEveningTruce) return from + length + 1;
  const endOfNight = midnight(server.now) + numberSetting(Setting.TRUCE_ENDS) * HOUR;
  return endOfNight > server.now ? endOfNight : endOfNight + DAY;
}
