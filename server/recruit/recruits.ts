import { Setting, type SettingId } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import {
  DRAW_COSTS,
  isTroopPool,
  leftOfPeriod,
  leftOfSteps,
  openChoices,
  openSlots,
  POOL_KINDS,
  poolEntries,
  type PoolPlayer,
  type PoolTables,
  type Wish,
} from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { heroById, heroRows, troopsOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { HERO, parseRewards, TROOP } from '../player/rewards';
import { numberSetting, row, setting, table } from '../core/tables';

interface Recruits {
  /** How often the player has drawn from each pool (a list of heroes, troop types and items), by number of the pool. */
  totals: Record<number, number>;
  /** Server time at which recruiting from each pool is free again. */
  freeAt: Record<number, number>;
  /** How often the player has recruited in ways that count towards the recruit level. */
  count: number;
  freeLevel: number;
  paidLevel: number;
  wishes: Record<number, Wish[]>;
  optional: number[];
}

const GRADE_A = 3;
const GRADE_S = 4;
const GRADE_SS = 5;
const GRADE_SSS = 6;
const FIRST_CITIES = [1, 2];

interface PoolEntry {
  item: string;
  rate: number;
}

interface Guarantee {
  grade: number;
  drawsLeft(total: number): number;
}

const atPeriod = (grade: number, id: SettingId, more = 0): Guarantee => ({
  grade,
  drawsLeft: (total) => leftOfPeriod(total, numberSetting(id) + more),
});
const atSteps = (grade: number, id: SettingId): Guarantee => ({
  grade,
  drawsLeft: (total) => leftOfSteps(total, setting(id)),
});

/**
 * Rules that guarantee a hero or troop type of a high grade after some draws, by pool. The highest grade comes first.
 */
const GUARANTEES: Partial<Record<PubTab, Guarantee[]>> = {
  [PubTab.Senior]: [
    atSteps(GRADE_SSS, Setting.SENIOR_SSS_STEPS),
    atSteps(GRADE_SS, Setting.SENIOR_SS_STEPS),
    { grade: GRADE_S, drawsLeft: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.God]: [atPeriod(GRADE_SSS, Setting.GOD_SSS_PERIOD, 1)],
  [PubTab.HERORECUIT]: [atPeriod(GRADE_SSS, Setting.LIMITED_SSS_PERIOD), atPeriod(GRADE_SS, Setting.LIMITED_SS_PERIOD)],
  [PubTab.CROSS_SERVER]: [
    atSteps(GRADE_SSS, Setting.SEASON_SS_STEPS),
    { grade: GRADE_S, drawsLeft: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.Army_Normal]: [atPeriod(GRADE_SS, Setting.TROOPS_SS_PERIOD), atPeriod(GRADE_A, Setting.TROOPS_A_PERIOD)],
  [PubTab.Army_Senior]: [
    atPeriod(GRADE_SSS, Setting.SENIOR_TROOPS_SSS_PERIOD),
    atPeriod(GRADE_S, Setting.SENIOR_TROOPS_S_PERIOD),
  ],
};
const BONUS_COLUMNS = { [GRADE_A]: 'adda', [GRADE_S]: 'adds', [GRADE_SS]: 'addss', [GRADE_SSS]: 'addsss' } as const;

export const recruitsOf = (player: Player): Recruits =>
  player.slice('recruits', () => ({
    totals: {},
    freeAt: {},
    count: 0,
    freeLevel: 0,
    paidLevel: 0,
    wishes: {},
    optional: [],
  }));

export function recruitLevel(player: Player): number {
  const { count } = recruitsOf(player);
  return Math.max(1, ...[...table('PUBFEEDBACK').values()].filter(({ data }) => data <= count).map(({ id }) => id));
}

export function poolTables(): PoolTables {
  return {
    shown: [...table('RateShow').values()],
    wishes: [...table('WISH_BOX').values()],
    godWishes: [...table('RATE_GOD').values()],
    candidates: splitList(setting(Setting.RECRUIT_CANDIDATES)).map(Number),
    item: (id) => row('ITEM', id),
    heroOfTroop: (troop) =>
      heroRows()
        .filter(({ army2 }) => army2 === troop)
        .at(-1)?.id ?? 0,
  };
}

export function poolPlayer(player: Player, clearedCities: number): PoolPlayer {
  return {
    recruitLevel: recruitLevel(player),
    clearedCities,
    optional: recruitsOf(player).optional,
    hasHero: (id) => !!heroById(player, id),
    hasTroop: (id) => !!troopsOf(player)[id],
  };
}

export const choicesLeft = (player: Player, state: PoolPlayer): number =>
  openChoices(poolTables(), state) - recruitsOf(player).optional.length;
export const slotsOf = (player: Player, tab: PubTab): number =>
  openSlots(tab, recruitsOf(player).totals[PubTab.Senior] ?? 0, setting(Setting.WISH_TOTALS));
export const drawCost = (tab: PubTab, ten: boolean): string => setting(DRAW_COSTS[tab][ten ? 1 : 0]);

function gradeOf(entry: string): number {
  const [{ type, id }] = parseRewards(entry);
  return type === HERO ? Number(row('HERO', id)?.potential) : type === TROOP ? Number(row('ARMY', id)?.quality) : 0;
}

interface DrawOptions {
  /** Hero that an event adds to the pool. */
  featured?: number;
  /** Whether the player recruits once, not ten times at once. */
  alone?: boolean;
  /** The season's hero list that the pool contains: 100 times the season plus the number of the list. */
  season?: number;
}

/** Returns a random entry of a pool, and counts the draw. */
export function drawOne(
  player: Player,
  tab: PubTab,
  state: PoolPlayer,
  { featured = 0, alone = false, season = -1 }: DrawOptions = {},
): string {
  const recruits = recruitsOf(player);
  const total = recruits.totals[tab] ?? 0;
  recruits.totals[tab] = total + 1;
  const pool = poolEntries(poolTables(), state, POOL_KINDS[tab], season).filter(({ locked }) => !locked);
  if (featured && !pool.some(({ item }) => item === entryOf(tab, featured)))
    pool.push({ item: entryOf(tab, featured), rate: 1, locked: false });
  if (tab === PubTab.Senior && alone && !total) return firstHero(player, pool);
  const guarantee = GUARANTEES[tab]?.find(({ drawsLeft }) => drawsLeft(total) === 1);
  if (!guarantee) return fulfilWish(player, tab, pickEntry(pool, tab === PubTab.Senior ? levelBonus(player) : () => 1));
  if (featured && guarantee.grade === GRADE_SSS) return entryOf(tab, featured);
  const wish = (recruits.wishes[tab] ?? []).find(
    ({ id, state: done }) => id && !done && (tab === PubTab.God || gradeOf(entryOf(tab, id)) === guarantee.grade),
  );
  if (wish) return fulfilWish(player, tab, entryOf(tab, wish.id));
  // If the pool has no entry of the guaranteed grade, the best lower grade counts.
  const grade = Math.max(...pool.map(({ item }) => gradeOf(item)).filter((one) => one <= guarantee.grade));
  return fulfilWish(
    player,
    tab,
    pickEntry(
      pool.filter(({ item }) => gradeOf(item) === grade),
      () => 1,
    ),
  );
}

/**
 * Recruiting once for the first time brings a good hero whom the player does not own, but not one whom he fights in the
 * first cities.
 */
function firstHero(player: Player, pool: PoolEntry[]): string {
  const enemies = FIRST_CITIES.map((city) => row('CITY', city)?.heroId);
  const newHeroes = pool.filter(({ item }) => {
    const [{ id }] = parseRewards(item);
    return gradeOf(item) >= GRADE_S && !heroById(player, id) && !enemies.includes(id);
  });
  return pickEntry(newHeroes.length ? newHeroes : pool, () => 1);
}

const entryOf = (tab: PubTab, id: number) => `${isTroopPool(tab) ? TROOP : HERO}:${id}:1`;

/** Higher recruit levels raise the chance of each grade. */
function levelBonus(player: Player): (grade: number) => number {
  const level = row('PUBFEEDBACK', recruitLevel(player));
  return (grade) => 1 + (level?.[BONUS_COLUMNS[grade as keyof typeof BONUS_COLUMNS]] ?? 0) / 100;
}

function pickEntry(pool: PoolEntry[], bonus: (grade: number) => number): string {
  const weights = pool.map(({ item, rate }) => rate * bonus(gradeOf(item)));
  let luck = Math.random() * weights.reduce((sum, weight) => sum + weight, 0);
  return (pool.find((_entry, i) => (luck -= weights[i]) < 0) ?? pool[pool.length - 1]).item;
}

/** Marks the wish for this entry as fulfilled. When all wishes are fulfilled, the player can choose new ones. */
function fulfilWish(player: Player, tab: PubTab, item: string): string {
  const wishes = recruitsOf(player).wishes[tab];
  const wish = wishes?.find(({ id, state }) => !state && entryOf(tab, id) === item);
  if (wish) {
    wish.state = 1;
    const made = wishes.filter(({ id }) => id);
    if (made.every(({ state }) => state)) recruitsOf(player).wishes[tab] = [];
  }
  return item;
}
