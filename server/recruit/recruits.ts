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
  /** Draws made in each pool. */
  totals: Record<number, number>;
  /** Server time of the next free draw in each pool. */
  freeAt: Record<number, number>;
  /** Draws that count towards the recruit level. */
  count: number;
  freeLevel: number;
  paidLevel: number;
  wishes: Record<number, Wish[]>;
  optional: number[];
}

const A = 3;
const S = 4;
const SS = 5;
const SSS = 6;
const FIRST_CITIES = [1, 2];

interface PoolEntry {
  item: string;
  rate: number;
}

interface Certain {
  grade: number;
  left(total: number): number;
}

const every = (grade: number, id: SettingId, more = 0): Certain => ({
  grade,
  left: (total) => leftOfPeriod(total, numberSetting(id) + more),
});
const atSteps = (grade: number, id: SettingId): Certain => ({
  grade,
  left: (total) => leftOfSteps(total, setting(id)),
});

/** Draws of each pool that guarantee a grade, the highest grade first. */
const CERTAIN: Partial<Record<PubTab, Certain[]>> = {
  [PubTab.Senior]: [
    atSteps(SSS, Setting.SENIOR_SSS_STEPS),
    atSteps(SS, Setting.SENIOR_SS_STEPS),
    { grade: S, left: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.God]: [every(SSS, Setting.GOD_SSS_PERIOD, 1)],
  [PubTab.HERORECUIT]: [every(SSS, Setting.LIMITED_SSS_PERIOD), every(SS, Setting.LIMITED_SS_PERIOD)],
  [PubTab.CROSS_SERVER]: [
    atSteps(SSS, Setting.SEASON_SS_STEPS),
    { grade: S, left: (total) => leftOfPeriod(total, 10) },
  ],
  [PubTab.Army_Normal]: [every(SS, Setting.TROOPS_SS_PERIOD), every(A, Setting.TROOPS_A_PERIOD)],
  [PubTab.Army_Senior]: [every(SSS, Setting.SENIOR_TROOPS_SSS_PERIOD), every(S, Setting.SENIOR_TROOPS_S_PERIOD)],
};
const BONUS = { [A]: 'adda', [S]: 'adds', [SS]: 'addss', [SSS]: 'addsss' } as const;

export const recruits = (player: Player): Recruits =>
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
  const { count } = recruits(player);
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
    optional: recruits(player).optional,
    hasHero: (id) => !!heroById(player, id),
    hasTroop: (id) => !!troopsOf(player)[id],
  };
}

export const choicesLeft = (player: Player, state: PoolPlayer): number =>
  openChoices(poolTables(), state) - recruits(player).optional.length;
export const slotsOf = (player: Player, tab: PubTab): number =>
  openSlots(tab, recruits(player).totals[PubTab.Senior] ?? 0, setting(Setting.WISH_TOTALS));
export const drawCost = (tab: PubTab, ten: boolean): string => setting(DRAW_COSTS[tab][ten ? 1 : 0]);

function gradeOf(entry: string): number {
  const [{ type, id }] = parseRewards(entry);
  return type === HERO ? Number(row('HERO', id)?.potential) : type === TROOP ? Number(row('ARMY', id)?.quality) : 0;
}

interface DrawOptions {
  /** Hero that an event adds to the pool. */
  featured?: number;
  /** Whether this is a single draw, not one of ten. */
  alone?: boolean;
  /** Number of the season card whose heroes the pool contains. */
  season?: number;
}

/** Draws one entry of a pool. */
export function drawOne(
  player: Player,
  tab: PubTab,
  state: PoolPlayer,
  { featured = 0, alone = false, season = -1 }: DrawOptions = {},
): string {
  const own = recruits(player);
  const total = own.totals[tab] ?? 0;
  own.totals[tab] = total + 1;
  const pool = poolEntries(poolTables(), state, POOL_KINDS[tab], season).filter(({ locked }) => !locked);
  if (featured && !pool.some(({ item }) => item === unit(tab, featured)))
    pool.push({ item: unit(tab, featured), rate: 1, locked: false });
  if (tab === PubTab.Senior && alone && !total) return firstHero(player, pool);
  const certain = CERTAIN[tab]?.find(({ left }) => left(total) === 1);
  if (!certain) return fulfil(player, tab, pick(pool, tab === PubTab.Senior ? levelBonus(player) : () => 1));
  if (featured && certain.grade === SSS) return unit(tab, featured);
  const wish = (own.wishes[tab] ?? []).find(
    ({ id, state: done }) => id && !done && (tab === PubTab.God || gradeOf(unit(tab, id)) === certain.grade),
  );
  if (wish) return fulfil(player, tab, unit(tab, wish.id));
  // If the pool has no entry of the guaranteed grade, the best lower grade counts.
  const grade = Math.max(...pool.map(({ item }) => gradeOf(item)).filter((one) => one <= certain.grade));
  return fulfil(
    player,
    tab,
    pick(
      pool.filter(({ item }) => gradeOf(item) === grade),
      () => 1,
    ),
  );
}

/**
 * The first single draw brings a good hero whom the player does not own, but not one whom he fights in the first
 * cities.
 */
function firstHero(player: Player, pool: PoolEntry[]): string {
  const enemies = FIRST_CITIES.map((city) => row('CITY', city)?.heroId);
  const strangers = pool.filter(({ item }) => {
    const [{ id }] = parseRewards(item);
    return gradeOf(item) >= S && !heroById(player, id) && !enemies.includes(id);
  });
  return pick(strangers.length ? strangers : pool, () => 1);
}

const unit = (tab: PubTab, id: number) => `${isTroopPool(tab) ? TROOP : HERO}:${id}:1`;

/** Higher recruit levels raise the chance of each grade. */
function levelBonus(player: Player): (grade: number) => number {
  const level = row('PUBFEEDBACK', recruitLevel(player));
  return (grade) => 1 + (level?.[BONUS[grade as keyof typeof BONUS]] ?? 0) / 100;
}

function pick(pool: PoolEntry[], bonus: (grade: number) => number): string {
  const weights = pool.map(({ item, rate }) => rate * bonus(gradeOf(item)));
  let left = Math.random() * weights.reduce((sum, weight) => sum + weight, 0);
  return (pool.find((_entry, i) => (left -= weights[i]) < 0) ?? pool[pool.length - 1]).item;
}

/** Marks the wish for this entry as fulfilled. When all wishes are fulfilled, the player can choose new ones. */
function fulfil(player: Player, tab: PubTab, item: string): string {
  const wishes = recruits(player).wishes[tab];
  const wish = wishes?.find(({ id, state }) => !state && unit(tab, id) === item);
  if (wish) {
    wish.state = 1;
    const made = wishes.filter(({ id }) => id);
    if (made.every(({ state }) => state)) recruits(player).wishes[tab] = [];
  }
  return item;
}
