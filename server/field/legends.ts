import { HOUR } from '../../src/core/day';
import { Legends } from '../../src/events/godHeroRules';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellKey } from '../../src/fieldmap/grid';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { row, setting } from '../core/tables';
import { randomCell } from './land';
import type { March } from './March';
import { groupOwner, holderOf, sendSite } from './marches';
import { addSite, changeSite, removeSite, siteAt } from './sites';

// Legendary heroes appear on the treasure map in waves. Their health is the same for all players, and each strike
// lowers it.

/** Health of a hero who has just appeared. */
export const WHOLE_HEALTH = 10_000;
/** Strikes per day for which a player gets a reward, and the chance that this reward is a rare one. */
const REWARDED_STRIKES = 10;
const RARE_CHANCE = 0.25;
const COMMON_REWARD = '3:10002:3000';

/**
 * Seconds after which all heroes of a wave should be beaten (`mostHealth` is 0). Without computer players (`alone`)
 * that is in the evening, when players are online.
 */
const SECONDS_OF_HEALTH = { together: 22 * HOUR, alone: 17 * HOUR };
/** Largest share of health that one strike takes, so that very strong players do not beat a hero too soon. */
const LARGEST_DAMAGE = 0.05;
/** With more hunters than this, heroes keep some health for players who come later in the day. */
const FEW_HUNTERS = 10;

export interface Hunt {
  /** When the hunt began, in server seconds. */
  start: number;
  /** Row of the current wave in `GODHERO`. */
  wave: number;
  /** When the current wave appeared, in server seconds. */
  came: number;
  /** `spared` is the damage that strikes did not do because of the limits in `strikeLegend`. */
  heroes: { element: number; key: number; health: number; spared?: number }[];
  scores: Record<string, { score: number; ts: number }>;
}

export const huntsOf = (server: GameServer) => server.world.slice('legends', () => ({}) as Record<number, Hunt>);

type StrikeListener = (server: GameServer, type: Legends, march: March, isBeaten: boolean) => void;
const strikeListeners: StrikeListener[] = [];
/** Adds a listener for strikes at legendary heroes. */
export const onStrike = (hear: StrikeListener): void => void strikeListeners.push(hear);

/** Puts the heroes of a new wave on the map, in place of those of the previous wave. */
export function bringWave(server: GameServer, type: Legends, wave: number, came: number, life: number): void {
  const hunt = huntsOf(server)[type];
  clearWave(server, type);
  hunt.wave = wave;
  hunt.came = came;
  hunt.heroes = splitList(row('GODHERO', wave)!.instanceids).map((element) => {
    const cell = randomCell((place) => !siteAt(server, place) && !holderOf(server, place));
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

/**
 * The most health that a legendary hero should have at this time. It falls steadily, so that all heroes are beaten
 * within a day: computer players attack those who have more.
 */
export const mostHealth = ({ lords }: GameServer, { came }: Hunt, now: number): number =>
  WHOLE_HEALTH * Math.max(0, 1 - (now - came) / (lords ? SECONDS_OF_HEALTH.together : SECONDS_OF_HEALTH.alone));

/**
 * The health below which strikes cannot bring a legendary hero yet, so that players who come later in the day still
 * find one. With computer players, all heroes keep some health if there are many hunters. Without computer players,
 * only the last hero does.
 */
function leastHealth(server: GameServer, hunt: Hunt, now: number): number {
  const bearsMore = server.lords
    ? Object.keys(hunt.scores).length > FEW_HUNTERS
    : hunt.heroes.filter(({ health }) => health).length === 1;
  return bearsMore ? mostHealth(server, hunt, now) / 2 : 0;
}

/**
 * Without computer players, removes the last hero in the evening if past strikes would have beaten him (`spared`). No
 * player needs to strike at that moment. Returns whether the hero has fallen now.
 */
export function removeLastHero(server: GameServer, hunt: Hunt): boolean {
  if (server.lords || mostHealth(server, hunt, server.now)) return false;
  const last = hunt.heroes.find(({ health, spared = 0 }) => health && spared >= health);
  if (!last) return false;
  last.health = 0;
  removeSite(server, last.key);
  sendSite(server, last.key);
  return true;
}

/** Applies a strike to the hero and returns the reward for it. */
export function strikeLegend(server: GameServer, march: March, strength: number, now: number): string {
  const site = siteAt(server, march.target)!;
  const { type, life } = site.legend!;
  const key = cellKey(march.target.x, march.target.y);
  const hunt = huntsOf(server)[type];
  // The strike leaves the hero at least this health. Without computer players it takes at most half of what the hero
  // has, so that each strike at the last hero lowers his health.
  const least = Math.min(server.lords ? site.health : site.health / 2, leastHealth(server, hunt, now));
  const taken = WHOLE_HEALTH * (strength / life);
  const most = server.lords
    ? WHOLE_HEALTH * LARGEST_DAMAGE
    : least
      ? (site.health - least) * LARGEST_DAMAGE
      : WHOLE_HEALTH;
  const health = Math.max(least, site.health - Math.min(taken, most));
  const hero = hunt.heroes.find((one) => one.key === key)!;
  Object.assign(hero, { health, spared: (hero.spared ?? 0) + taken - (site.health - health) });
  const playerScore = (hunt.scores[march.leader.uid] ??= { score: 0, ts: 0 });
  playerScore.score = playerScore.score + Math.round(strength);
  playerScore.ts = Math.floor(now * 1000);
  if (health) changeSite(server, key, { health });
  else removeSite(server, key);
  for (const hear of strikeListeners) hear(server, type, march, !health);
  return prizeOf(server, march);
}

function prizeOf(server: GameServer, march: March): string {
  const owner = groupOwner(server, march);
  if (!owner || !countUpTo(dailyCountsOf(owner, server.now), 'legends', REWARDED_STRIKES)) return '';
  const rare = splitList(setting(Setting.LEGEND_REWARDS));
  return Math.random() < RARE_CHANCE ? rare[Math.floor(Math.random() * rare.length)] : COMMON_REWARD;
}
