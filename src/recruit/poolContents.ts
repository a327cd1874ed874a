import { getActivityGodRecruitHeroID } from '../activity/featured';
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import { WorldMapData } from '../worldmap/WorldMapData';
import { isLimitedHeroInSenior } from './limitedHero';
import {
  isHeroInPool,
  isTroopInPool,
  poolEntries,
  type PoolPlayer,
  type ShownRow,
  ALL_KINDS,
  NO_HERO_SET,
  Unlock,
} from './poolEntries';
import { POOL_KINDS } from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

// What the player's pools contain now. `poolEntries.ts` has the rules, which the server knows too. Here they are
// applied to the player's own data, and a running event can add a hero.

/** What the table says about heroes of the senior pool; null until it is needed. See `seniorHeroes`. */
let mapHeroCityID: { table: readonly ShownRow[]; cities: Map<number, number>; rows: Map<number, ShownRow[]> } | null =
  null;

/** The player's data on which the contents of his pools depend. */
export function poolPlayer(): PoolPlayer {
  const { recuitLv, m_aryOptionalHero } = PubData.current;
  return {
    recruitLevel: recuitLv,
    clearedCities: WorldMapData.getMaxCityPid(),
    optional: m_aryOptionalHero,
    hasHero: (id) => !!HeroData.getHeroById(id),
    hasTroop: (id) => CampData.inst.getIsHadArmy(id),
  };
}

/**
 * Possible rewards of a draw from a pool, as texts "type:id:count": those in the table, and the hero that a running
 * event features. `kind` is the pool's value in `POOL_KINDS`.
 */
export function getKuaku(kind = ALL_KINDS, heroSet = NO_HERO_SET): string[] {
  const rewards = poolEntries(poolTables(), poolPlayer(), kind, heroSet)
    .map(({ item }) => item)
    .filter(hasTableRow);
  const featuredReward = featuredHeroIn(kind);
  return !featuredReward || rewards.includes(featuredReward) ? rewards : [...rewards, featuredReward];
}

/** Whether the hero, troop type or item of a reward "type:id:count" has a table row. */
function hasTableRow(entry: string): boolean {
  const [type, id] = entry.split(':');
  const table = TemplateReader.getTemplateByRewardType(type);
  return !table || !!TemplateReader.getTemplateById(table, id);
}

/**
 * The hero that a running event features, as "type:id:1", if he belongs to this pool; otherwise empty. Editions without
 * the pool of the limited hero have him in the senior pool.
 */
function featuredHeroIn(kind: number): string {
  const hero = getActivityGodRecruitHeroID();
  const poolOfHero = isLimitedHeroInSenior() ? PubTab.Senior : PubTab.HERORECUIT;
  const isInPool = kind === ALL_KINDS || kind === POOL_KINDS[poolOfHero];
  return isInPool && hero > 0 ? `${GameDataConfig.COST_TYPE_HERO}:${hero}:1` : '';
}

/** City whose campaign battles must be won before a hero joins the senior pool; 0 for none. */
export function getHeroCityID(heroId: number): number {
  return seniorHeroes().cities.get(heroId) ?? 0;
}

/** Whether a troop type is in the player's pool. `armyunlock` comes from the table row of its reward. */
export function isArmyAddKaku(armyunlock: unknown, troop: number): boolean {
  return isTroopInPool(armyunlock, troop, poolTables(), poolPlayer());
}

/** Whether a hero is in the player's pool. `unlock`, `cityId` and `lv` come from the table row of his reward. */
export function isHeroAddKaku(unlock: unknown, hero: number, cityId: unknown, lv: unknown): boolean {
  return isHeroInPool({ unlock, cityId, lv }, hero, poolPlayer());
}

/** Whether a hero is in the player's senior pool. */
export function isShowHeroByRateShow(heroId: number): boolean {
  const player = poolPlayer();
  if (player.optional.includes(heroId)) return true;
  // A row for a permanent choice means the chosen hero, not the one that it names.
  const rows = (seniorHeroes().rows.get(heroId) ?? []).filter(({ unlock }) => unlock !== Unlock.PLAYERS_CHOICE);
  return rows.some((row) => isHeroInPool(row, heroId, player));
}

/** Heroes of a grade in a pool. */
export function getHeroFromKaku(kind: number, grade: number, heroSet = NO_HERO_SET): number[] {
  return unitsFrom(kind, heroSet, GameDataConfig.COST_TYPE_HERO).filter(
    (id) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === grade,
  );
}

/** Troop types of a grade in a pool. */
export function getArmyFromKaku(kind: number, grade: number): number[] {
  return unitsFrom(kind, NO_HERO_SET, GameDataConfig.COST_TYPE_ARMY).filter(
    (id) => Number(TemplateReader.getTemplateById(TemplateReader.ARMY, id)?.quality) === grade,
  );
}

/** Heroes that the player owns or has souls of, the best first. They can visit the inn. */
export function getInnHero(): number[] {
  const rows = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
    (row) => HeroData.getHeroById(row.id) || CharData.getResValue(row.needSoul) > 0,
  );
  return rows.sort((a, b) => b.potential - a.potential).map(({ id }) => id);
}

/** Ids of the heroes or troop types in a pool, as `wantedType` says. */
function unitsFrom(kind: number, heroSet: number, wantedType: number): number[] {
  return getKuaku(kind, heroSet)
    .map((reward) => reward.split(':').map(Number))
    .filter(([type]) => type === wantedType)
    .map(([, id]) => id);
}

/**
 * Table rows of the senior pool by hero, and the cities that unlock heroes. Cached until the table changes, because
 * lists need them for every hero.
 */
function seniorHeroes() {
  const table = TemplateReader.getTemplateArray(TemplateReader.RateShow);
  if (mapHeroCityID?.table === table) return mapHeroCityID;
  const cities = new Map<number, number>();
  const rows = new Map<number, ShownRow[]>();
  for (const row of table) {
    const [type, hero] = row.item.split(':').map(Number);
    const isSeniorHero = row.type === POOL_KINDS[PubTab.Senior] && type === GameDataConfig.COST_TYPE_HERO;
    if (!isSeniorHero) continue;
    rows.set(hero, [...(rows.get(hero) ?? []), row]);
    if (row.cityId > 0) cities.set(hero, row.cityId);
  }
  return (mapHeroCityID = { table, cities, rows });
}
