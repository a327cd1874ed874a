import { HOUR } from '../../src/core/day';
import { Legends } from '../../src/events/godHeroRules';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellKey } from '../../src/fieldmap/grid';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { row, setting } from '../core/tables';
import { randomCell } from './land';
import { type March, FULL_HEALTH } from './March';
import { groupOwner, holderOf, sendSite } from './marches';
import { addSite, changeSite, removeSite, siteAt } from './sites';

// Legendary heroes appear on the treasure map in waves. Their health is the same for all players, and each strike
// lowers it.
//
// The course of a wave: `bringWave` puts its heroes on the map, and `strikeLegend` is called when a team reaches one of
// them. All heroes should fall within a day, but not so soon that players who come in the evening find none. So
// `healthAfter` limits the strikes, and computer players attack heroes who have more than `mostHealth`.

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

interface Hero {
  /** Row in `HLMAPELEMENT`. */
  element: number;
  /** Key of his cell on the map. */
  key: number;
  /** From `FULL_HEALTH` down to 0 when he is beaten. */
  health: number;
  /** Damage that strikes did not do because of the limits in `healthAfter`. */
  spared?: number;
}

export interface Hunt {
  /** When the hunt began, in server seconds. */
  start: number;
  /** Row of the current wave in `GODHERO`. */
  wave: number;
  /** When the current wave appeared, in server seconds. */
  came: number;
  heroes: Hero[];
  /** By player uid. `ts` is when the score last changed, in milliseconds. */
  scores: Record<string, { score: number; ts: number }>;
}

export const huntsOf = (server: GameServer) => server.world.slice('legends', () => ({}) as Record<number, Hunt>);

type StrikeListener = (server: GameServer, type: Legends, march: March, isBeaten: boolean) => void;
const strikeListeners: StrikeListener[] = [];
/** Adds a listener for strikes at legendary heroes. */
export const onStrike = (listener: StrikeListener): void => void strikeListeners.push(listener);

/**
 * Puts the heroes of a new wave on the map, in place of those of the previous wave. `came` is when the wave was due,
 * `life` the strength that beats each hero.
 */
export function bringWave(server: GameServer, type: Legends, wave: number, came: number, life: number): void {
  const hunt = huntsOf(server)[type];
  clearWave(server, type);
  hunt.wave = wave;
  hunt.came = came;
  hunt.heroes = splitList(row('GODHERO', wave)!.instanceids).map((id) => {
    const element = Number(id);
    const { x, y } = randomCell((cell) => !siteAt(server, cell) && !holderOf(server, cell));
    const key = cellKey(x, y);
    addSite(server, key, { id: element, left: 0, health: FULL_HEALTH, opened: [], legend: { type, life, wave } });
    sendSite(server, key);
    return { element, key, health: FULL_HEALTH };
  });
}

/**
 * A team strikes at the legendary hero on its target cell. His health is the same for all players, who beat him
 * together. Returns the reward for the strike.
 */
export function strikeLegend(server: GameServer, march: March, strength: number, now: number): string {
  const site = siteAt(server, march.target)!;
  const { health: healthBefore } = site;
  const { type, life: strengthToBeat } = site.legend!;
  const key = cellKey(march.target.x, march.target.y);
  const hunt = huntsOf(server)[type];
  const damage = FULL_HEALTH * (strength / strengthToBeat);
  const healthLeft = healthAfter(server, hunt, healthBefore, damage, now);

  const hero = hunt.heroes.find((one) => one.key === key)!;
  hero.health = healthLeft;
  // What the strike could not take counts in the evening, see `lastHeroToFall`.
  const damageDone = healthBefore - healthLeft;
  hero.spared = (hero.spared ?? 0) + damage - damageDone;

  const playerScore = (hunt.scores[march.leader.uid] ??= { score: 0, ts: 0 });
  playerScore.score += Math.round(strength);
  playerScore.ts = Math.floor(now * 1000);

  const isBeaten = !healthLeft;
  if (isBeaten) removeSite(server, key);
  else changeSite(server, key, { health: healthLeft });
  for (const notify of strikeListeners) notify(server, type, march, isBeaten);
  return rewardOfStrike(server, march);
}

/** The reward for a strike. Empty for computer players, and after the player's last rewarded strike of the day. */
function rewardOfStrike(server: GameServer, march: March): string {
  const owner = groupOwner(server, march);
  if (!owner || !countUpTo(dailyCountsOf(owner, server.now), 'legends', REWARDED_STRIKES)) return '';
  const rareRewards = splitList(setting(Setting.LEGEND_REWARDS));
  const isRare = Math.random() < RARE_CHANCE;
  return isRare ? rareRewards[Math.floor(Math.random() * rareRewards.length)] : COMMON_REWARD;
}

/**
 * The health of a legendary hero after a strike. He keeps some health for players who come later (see `leastHealth`),
 * and a strike takes at most 5 % of what he can lose.
 */
function healthAfter(server: GameServer, hunt: Hunt, health: number, damage: number, now: number): number {
  const keptHealth = leastHealth(server, hunt, now);
  if (server.lords) {
    // A hero who already has less than `keptHealth` loses nothing.
    const lowestHealth = Math.min(health, keptHealth);
    return Math.max(lowestHealth, health - Math.min(damage, FULL_HEALTH * LARGEST_DAMAGE));
  }
  // If there are no computer players, only the last hero keeps health. All others can fall with a single strike.
  if (!keptHealth) return Math.max(0, health - damage);
  // Half of the last hero's health is always open to strikes, so that each strike lowers it.
  const lowestHealth = Math.min(health / 2, keptHealth);
  const mostDamage = (health - lowestHealth) * LARGEST_DAMAGE;
  return Math.max(lowestHealth, health - Math.min(damage, mostDamage));
}

/**
 * The health below which strikes cannot bring a legendary hero yet, so that players who come later in the day still
 * find one. With computer players, all heroes keep some health if there are many hunters. Without computer players,
 * only the last hero does.
 */
function leastHealth(server: GameServer, hunt: Hunt, now: number): number {
  const hasManyHunters = Object.keys(hunt.scores).length > FEW_HUNTERS;
  const isLastHero = hunt.heroes.filter(({ health }) => health).length === 1;
  const keepsHealth = server.lords ? hasManyHunters : isLastHero;
  return keepsHealth ? mostHealth(server, hunt, now) / 2 : 0;
}

/**
 * The most health that a legendary hero should have at this time. It falls steadily, so that all heroes are beaten
 * within a day: computer players attack those who have more.
 */
export function mostHealth({ lords }: GameServer, { came }: Hunt, now: number): number {
  const seconds = lords ? SECONDS_OF_HEALTH.together : SECONDS_OF_HEALTH.alone;
  return FULL_HEALTH * Math.max(0, 1 - (now - came) / seconds);
}

/**
 * The last hero of a wave if he falls now without a strike: without computer players, in the evening, if past strikes
 * would have beaten him (`spared`). So no player needs to strike at that moment.
 */
export function lastHeroToFall(server: GameServer, hunt: Hunt): Hero | undefined {
  if (server.lords || mostHealth(server, hunt, server.now)) return undefined;
  return hunt.heroes.find(({ health, spared = 0 }) => health && spared >= health);
}

/** Removes a fallen hero from the map. */
export function removeHero(server: GameServer, hero: Hero): void {
  hero.health = 0;
  removeSite(server, hero.key);
  sendSite(server, hero.key);
}

/** Removes the legendary heroes who have not been beaten. */
export function clearWave(server: GameServer, type: Legends): void {
  const hunt = huntsOf(server)[type];
  for (const { key, health } of hunt.heroes) {
    const isBeaten = !health;
    if (isBeaten) continue;
    removeSite(server, key);
    sendSite(server, key);
  }
  hunt.heroes = [];
}
