import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Truce, truceAround, truceAt } from '../../src/worldmap/cityRules';
import { throneOf } from '../field/throne';
import type { GameServer } from '../core/GameServer';
import { Contest, OPENS_AT, warAt } from '../core/season';
import { numberSetting, setting } from '../core/tables';

/** Cities rest at night, and around the war of an evening. */
export function truce(server: GameServer): Truce {
  const date = new Date(server.now * 1000);
  const [end, start, notice] = [Setting.TRUCE_BEGINS, Setting.TRUCE_ENDS, Setting.WAR_NOTICE].map(numberSetting);
  const all = [truceAt(date.getUTCHours(), date.getUTCMinutes(), end, start, notice), aroundWar(server, notice)];
  return [Truce.RESTS, Truce.NEAR].find((one) => all.includes(one)) ?? Truce.FREE;
}

function aroundWar(server: GameServer, notice: number): Truce {
  const start = Math.floor(server.now / DAY) * DAY + OPENS_AT;
  const war = warAt(server, start);
  // One legion alone has nobody to fight.
  if (!war || (war.contest === Contest.LEGIONS && throneOf(server).groups.flat().length < 2)) return Truce.FREE;
  const lock = war.contest === Contest.FOUR_SERVERS ? Setting.FOUR_SERVERS_LOCK : Setting.THRONE_LOCK;
  const [lead, length] = splitList(setting(lock)).map(Number);
  return truceAround(server.now, start - lead, length, notice);
}
