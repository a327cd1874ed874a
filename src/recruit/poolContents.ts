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

// Which heroes and troop types the player can draw in the tavern now. `poolEntries.ts` has the rules, which the server
// knows too. Here they are applied to the player's own data, and a running event can add a hero.
//
// "Kaku" means a pool: `getKuaku` lists the rewards of one, and `getHeroFromKaku` and `getArmyFromKaku` only its heroes
// or troop types of a grade.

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

/** Ids of the heroes or troop types in a pool, as `wantedType` says. */
function unitsFrom(kind: number, heroSet: number, wantedType: number): number[] {
  return getKuaku(kind, heroSet)
    .map((reward) => reward.split(':').map(Number))
    .filter(([type]) => type === wantedType)
    .map(([, id]) => id);
}

// Whether a single hero or troop type is in the player's pool

/** Whether a troop type is in the player's pool. `armyunlock` comes from the table row of its reward. */
export function isArmyAddKaku(armyunlock: unknown, troop: number): boolean {
  return isTroopInPool(armyunlock, troop, poolTables(), poolPlayer());
}

/** Whether a hero is in the player's pool. `unlock`, `cityId` and `lv` come from the table row of his reward. */
export function isHeroAddKaku(unlock: unknown, hero: number, cityId: unknown, lv: unknown): boolean {
  return isHeroInPool({ unlock, cityId, lv }, hero, poolPlayer());
}

/**
 * Whether a hero is in the player's senior pool: the player has chosen him permanently, or one of the hero's table rows
 * allows it. A row for a permanent choice names any hero, so it does not count for him.
 */
export function isShowHeroByRateShow(heroId: number): boolean {
  if (PubData.current.m_aryOptionalHero.includes(heroId)) return true;
  readSeniorPool();
  const ownRows = (seniorRows.get(heroId) ?? []).filter(({ unlock }) => unlock !== Unlock.PLAYERS_CHOICE);
  return ownRows.some(({ unlock, cityId, lv }) => isHeroAddKaku(unlock, heroId, cityId, lv));
}

/** City whose campaign battles must be won before a hero joins the senior pool; 0 for none. */
export function getHeroCityID(heroId: number): number {
  readSeniorPool();
  return mapHeroCityID.get(heroId) ?? 0;
}

/** The cities that `getHeroCityID` returns, by hero. */
const mapHeroCityID = new Map<number, number>();
/** Table rows of the senior pool, by hero. */
const seniorRows = new Map<number, ShownRow[]>();
let lastReadTable: readonly ShownRow[] | null = null;

/** Fills the two maps above, unless they are up to date. They exist because lists need them for every hero. */
function readSeniorPool(): void {
  const table = TemplateReader.getTemplateArray(TemplateReader.RateShow);
  if (table === lastReadTable) return;
  lastReadTable = table;
  mapHeroCityID.clear();
  seniorRows.clear();
  for (const row of table) {
    const [type, hero] = row.item.split(':').map(Number);
    const isSeniorHero = row.type === POOL_KINDS[PubTab.Senior] && type === GameDataConfig.COST_TYPE_HERO;
    if (!isSeniorHero) continue;
    seniorRows.set(hero, [...(seniorRows.get(hero) ?? []), row]);
    if (row.cityId > 0) mapHeroCityID.set(hero, row.cityId);
  }
}

// The inn, which heroes visit by themselves: they are not drawn from a pool

/** Heroes that the player owns or has souls of, the best first. They can visit the inn. */
export function getInnHero(): number[] {
  const rows = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
    (row) => HeroData.getHeroById(row.id) || CharData.getResValue(row.needSoul) > 0,
  );
  return rows.sort((a, b) => b.potential - a.potential).map(({ id }) => id);
}
