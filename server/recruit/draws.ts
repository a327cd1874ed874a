import { isTroopPool, POOL_KINDS, UnitGrade } from '../../src/recruit/poolRules';
import { poolEntries, type PoolPlayer, NO_HERO_SET } from '../../src/recruit/poolEntries';
import { PubTab } from '../../src/recruit/PubTab';
import { heroById } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { HERO, parseRewards, TROOP } from '../player/rewards';
import { row } from '../core/tables';
import { GUARANTEES } from './guarantees';
import { recruitsOf, recruitLevel, poolTables } from './recruits';

// Drawing from the pools, which are lists of heroes, troop types and items. An entry is a reward text: "4:1003:1" is
// hero 1003. A draw brings a random entry, but each pool guarantees a good grade after some draws (`guarantees`). The
// player can wish for certain heroes or troop types, which then come first.

interface PoolEntry {
  item: string;
  rate: number;
}

/** Grade of a hero or troop type "type:id:count"; 0 for other rewards. */
function gradeOf(entry: string): number {
  const [{ type, id }] = parseRewards(entry);
  if (type === HERO) return Number(row('HERO', id)?.potential);
  if (type === TROOP) return Number(row('ARMY', id)?.quality);
  return 0;
}

/** A hero or troop type as a reward "type:id:count". */
const entryOf = (tab: PubTab, id: number) => `${isTroopPool(tab) ? TROOP : HERO}:${id}:1`;

interface DrawOptions {
  /** Hero that an event adds to the pool. */
  featured?: number;
  /** Whether the player recruits once, not ten times at once. */
  isSingleDraw?: boolean;
  /** The season's set of heroes that the pool contains (see `heroSetKey`). */
  heroSet?: number;
}

/** Recruits once from a pool (list of heroes, troop types and items) and counts the draw. */
export function drawOne(
  player: Player,
  tab: PubTab,
  poolOwner: PoolPlayer,
  { featured = 0, isSingleDraw = false, heroSet = NO_HERO_SET }: DrawOptions = {},
): string {
  const { totals } = recruitsOf(player);
  const drawsBefore = totals[tab] ?? 0;
  totals[tab] = drawsBefore + 1;

  // Locked heroes are only shown until the player has won their city.
  const pool: PoolEntry[] = poolEntries(poolTables(), poolOwner, POOL_KINDS[tab], heroSet).filter(
    ({ locked }) => !locked,
  );
  const featuredHero = featured ? entryOf(tab, featured) : null;
  const isFeaturedMissing = featuredHero && !pool.some(({ item }) => item === featuredHero);
  if (isFeaturedMissing) pool.push({ item: featuredHero, rate: 1 });

  // The first draw from the senior pool brings a good hero, unless the player draws ten times at once.
  if (tab === PubTab.Senior && isSingleDraw && !drawsBefore) return firstHero(player, pool);
  // Some pools guarantee a good grade after a number of draws. Set if this draw is the one.
  const dueGrade = GUARANTEES[tab]?.find(({ drawsLeft }) => drawsLeft(drawsBefore) === 1)?.grade;
  // During an event, the best grade always brings the hero that it features.
  if (featuredHero && dueGrade === UnitGrade.SSS) return featuredHero;
  const item = dueGrade ? guaranteedEntry(player, tab, pool, dueGrade) : randomEntry(player, tab, pool);
  fulfilWish(player, tab, item);
  return item;
}

const FIRST_CITIES = [1, 2];

/**
 * Recruiting once for the first time brings a good hero whom the player does not own, but not one whom he fights in the
 * first cities.
 */
function firstHero(player: Player, pool: PoolEntry[]): string {
  const enemies = FIRST_CITIES.map((city) => row('CITY', city)?.heroId);
  const newHeroes = pool.filter(({ item }) => {
    const [{ id }] = parseRewards(item);
    return gradeOf(item) >= UnitGrade.S && !heroById(player, id) && !enemies.includes(id);
  });
  return pickEntry(newHeroes.length ? newHeroes : pool);
}

/**
 * An entry of a guaranteed grade: one that the player wishes for, or else a random one. If the pool has no entry of
 * this grade, the best lower grade counts.
 */
function guaranteedEntry(player: Player, tab: PubTab, pool: PoolEntry[], wantedGrade: UnitGrade): string {
  const wishes = recruitsOf(player).wishes[tab] ?? [];
  const openWishes = wishes.filter(({ id, state: isFulfilled }) => id && !isFulfilled);
  // In the pool of the gods, the only wish counts whatever its grade is.
  const isForAnyGrade = tab === PubTab.God;
  const wish = openWishes.find(({ id }) => isForAnyGrade || gradeOf(entryOf(tab, id)) === wantedGrade);
  if (wish) return entryOf(tab, wish.id);
  const bestGrade = Math.max(...pool.map(({ item }) => gradeOf(item)).filter((grade) => grade <= wantedGrade));
  return pickEntry(pool.filter(({ item }) => gradeOf(item) === bestGrade));
}

/** Columns of `PUBFEEDBACK` with the percentage by which a recruit level raises the chance of a grade. */
const BONUS_COLUMNS = {
  [UnitGrade.A]: 'adda',
  [UnitGrade.S]: 'adds',
  [UnitGrade.SS]: 'addss',
  [UnitGrade.SSS]: 'addsss',
} as const;

/** A random entry. In the senior pool, a higher recruit level raises the chance of good grades. */
function randomEntry(player: Player, tab: PubTab, pool: PoolEntry[]): string {
  if (tab !== PubTab.Senior) return pickEntry(pool);
  const level = row('PUBFEEDBACK', recruitLevel(player));
  return pickEntry(pool, (grade) => 1 + (level?.[BONUS_COLUMNS[grade as keyof typeof BONUS_COLUMNS]] ?? 0) / 100);
}

/** Picks a random entry. Its chance is its rate, multiplied by the bonus for its grade. */
function pickEntry(pool: PoolEntry[], bonus: (grade: number) => number = () => 1): string {
  const weights = pool.map(({ item, rate }) => rate * bonus(gradeOf(item)));
  let luck = Math.random() * weights.reduce((sum, weight) => sum + weight, 0);
  const picked = pool.find((_entry, i) => (luck -= weights[i]) < 0);
  // Rounding can leave some luck after the last entry.
  return (picked ?? pool[pool.length - 1]).item;
}

/**
 * Marks the player's wish for this hero or troop type as fulfilled, if he has one. When all wishes are fulfilled, they
 * are deleted: he can then choose new ones.
 */
function fulfilWish(player: Player, tab: PubTab, item: string): void {
  const { wishes: wishesByPool } = recruitsOf(player);
  const wishes = wishesByPool[tab];
  const wish = wishes?.find(({ id, state: isFulfilled }) => !isFulfilled && entryOf(tab, id) === item);
  if (!wish) return;
  wish.state = 1;
  // Slots without a wish have the id 0.
  const isAllFulfilled = wishes.every(({ id, state: isFulfilled }) => !id || isFulfilled);
  if (isAllFulfilled) wishesByPool[tab] = [];
}
