import { Setting } from '../../src/core/settings';
import { openSlots, type Wish } from '../../src/recruit/savedWishes';
import { openChoices, type PoolPlayer, type PoolTables } from '../../src/recruit/poolEntries';
import { splitList } from '../../src/core/splitList';
import { DRAW_COSTS } from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { heroById, heroRows } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { row, setting, table } from '../core/tables';

// What the server stores of a player's recruiting, and what follows from it: his recruit level, and the choices and
// wishes that are open to him. Players recruit from pools, which are lists of heroes, troop types and items (`draws`).

interface Recruits {
  /** How often the player has drawn from each pool (a list of heroes, troop types and items), by number of the pool. */
  totals: Record<number, number>;
  /** Server time at which recruiting from each pool is free again. */
  freeAt: Record<number, number>;
  /** How often the player has recruited in ways that count towards the recruit level. */
  count: number;
  /** The last recruit levels whose free and paid rewards have been claimed. */
  freeLevel: number;
  paidLevel: number;
  /** Heroes or troop types that the player wishes for, by number of the pool. */
  wishes: Record<number, Wish[]>;
  /** Heroes that the player has chosen permanently for the senior pool. */
  optional: number[];
}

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
  const reachedLevels = [...table('PUBFEEDBACK').values()].filter(({ data: neededCount }) => neededCount <= count);
  return Math.max(1, ...reachedLevels.map(({ id }) => id));
}

/** The tables from which the rules in `poolRules` compute what a pool contains. */
export function poolTables(): PoolTables {
  return {
    shown: [...table('RateShow').values()],
    wishes: [...table('WISH_BOX').values()],
    godWishes: [...table('RATE_GOD').values()],
    candidates: splitList(setting(Setting.RECRUIT_CANDIDATES)).map(Number),
    item: (id) => row('ITEM', id),
    heroOfTroop: (troop) => heroRows().findLast(({ army2 }) => army2 === troop)?.id ?? 0,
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
/** Price in items for recruiting once or ten times. */
export function drawCost(tab: PubTab, count: number): string {
  const [once, tenTimes] = DRAW_COSTS[tab];
  return setting(count === 1 ? once : tenTimes);
}
