import { HOUR } from '../../src/core/day';
import { Legends } from '../../src/events/godHeroRules';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellKey } from '../../src/fieldmap/grid';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { row, setting } from '../core/tables';
import { anywhere } from './land';
import type { March } from './March';
import { groupOwner, holderOf, sendSite } from './marches';
import { addSite, changeSite, removeSite, siteAt } from './sites';

// Heroes of legend stand on the treasure map in waves. Every strike counts: where lords live, nobody beats one alone.

/** Their health when they come. */
export const WHOLE_HEALTH = 10_000;
/** So many strikes of a day bring something; now and then it is something rare. */
const REWARDED = 10;
const RARE = 0.25;
const COMMON = '3:10002:3000';

/** So long they stand at most. Where there are no lords to beat them at night, players do it in the evening. */
const LAST = { together: 22 * HOUR, alone: 17 * HOUR };
/** So much of it one strike takes at most where lords live: whoever is stronger than those who were measured comes later. */
const MOST_AT_ONCE = 0.05;
/** More hunters than these leave something to those who come later in the day. */
const FEW = 10;

export interface Hunt {
  /** When it began, in server seconds. */
  start: number;
  /** The row of the wave that is there. */
  wave: number;
  came: number;
  /** `spared` is what strikes would have taken, too, had nothing been left for those who come later. */
  heroes: { element: number; key: number; health: number; spared?: number }[];
  scores: Record<string, { score: number; ts: number }>;
}

export const huntsOf = (server: GameServer) => server.world.slice('legends', () => ({}) as Record<number, Hunt>);

type Struck = (server: GameServer, type: Legends, march: March, isBeaten: boolean) => void;
const hearers: Struck[] = [];
/** Hears of every strike at one of them. */
export const onStrike = (hear: Struck): void => void hearers.push(hear);

/** Puts up a wave in place of the last one. */
export function bringWave(server: GameServer, type: Legends, wave: number, came: number, life: number): void {
  const hunt = huntsOf(server)[type];
  clearWave(server, type);
  hunt.wave = wave;
  hunt.came = came;
  hunt.heroes = splitList(row('GODHERO', wave)!.instanceids).map((element) => {
    const cell = anywhere((place) => !siteAt(server, place) && !holderOf(server, place));
    const key = cellKey(cell.x, cell.y);
    addSite(server, key, {
      id: Number(element),
      left: 0,
      health: WHOLE_HEALTH,
      opened: [],
      legend: { type, life, wave },
    });
    sendSite(server, key);
    return { element: Number(element), key, health: WHOLE_HEALTH };
  });
}

export function clearWave(server: GameServer, type: Legends): void {
  const hunt = huntsOf(server)[type];
  for (const { key, health } of hunt.heroes) {
    if (!health) continue;
    removeSite(server, key);
    sendSite(server, key);
  }
  hunt.heroes = [];
}

/** What may be left of their health: lords see to it. What players do they need not do. */
export const mostHealth = ({ lords }: GameServer, { came }: Hunt, now: number): number =>
  WHOLE_HEALTH * Math.max(0, 1 - (now - came) / (lords ? LAST.together : LAST.alone));

/** Where many hunt them they bear more, so that everybody finds them whenever he comes; without lords the last one does. */
function leastHealth(server: GameServer, hunt: Hunt, now: number): number {
  const bearsMore = server.lords
    ? Object.keys(hunt.scores).length > FEW
    : hunt.heroes.filter(({ health }) => health).length === 1;
  return bearsMore ? mostHealth(server, hunt, now) / 2 : 0;
}

/**
 * Without lords the last one falls in the evening if players have done enough by then, also when none of them is there. Says whether it
 * has fallen now.
 */
export function letLastFall(server: GameServer, hunt: Hunt): boolean {
  if (server.lords || mostHealth(server, hunt, server.now)) return false;
  const last = hunt.heroes.find(({ health, spared = 0 }) => health && spared >= health);
  if (!last) return false;
  last.health = 0;
  removeSite(server, last.key);
  sendSite(server, last.key);
  return true;
}

/** What the strike brings. */
export function strikeLegend(server: GameServer, march: March, strength: number, now: number): string {
  const site = siteAt(server, march.target)!;
  const { type, life } = site.legend!;
  const key = cellKey(march.target.x, march.target.y);
  const hunt = huntsOf(server)[type];
  // Without lords one strike can beat a hero; of the last one each is still seen to take something, however little he has left.
  const least = Math.min(server.lords ? site.health : site.health / 2, leastHealth(server, hunt, now));
  const taken = WHOLE_HEALTH * (strength / life);
  const most = server.lords ? WHOLE_HEALTH * MOST_AT_ONCE : least ? (site.health - least) * MOST_AT_ONCE : WHOLE_HEALTH;
  const health = Math.max(least, site.health - Math.min(taken, most));
  const hero = hunt.heroes.find((one) => one.key === key)!;
  Object.assign(hero, { health, spared: (hero.spared ?? 0) + taken - (site.health - health) });
  const own = (hunt.scores[march.leader.uid] ??= { score: 0, ts: 0 });
  own.score = own.score + Math.round(strength);
  own.ts = Math.floor(now * 1000);
  if (health) changeSite(server, key, { health });
  else removeSite(server, key);
  for (const hear of hearers) hear(server, type, march, !health);
  return prizeOf(server, march);
}

function prizeOf(server: GameServer, march: March): string {
  const owner = groupOwner(server, march);
  if (!owner || !countUpTo(dailyCountsOf(owner, server.now), 'legends', REWARDED)) return '';
  const rare = splitList(setting(Setting.LEGEND_REWARDS));
  return Math.random() < RARE ? rare[Math.floor(Math.random() * rare.length)] : COMMON;
}
