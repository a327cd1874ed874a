import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import { WorldMapData } from '../worldmap/WorldMapData';
import { isLimitedHeroInSenior } from './limitedHero';
import { isHeroInPool, isTroopInPool, POOL_KINDS, poolEntries, type PoolPlayer, type ShownRow } from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

let mapHeroCityID: { rows: readonly ShownRow[]; cities: Map<number, number>; byHero: Map<number, ShownRow[]> } | null =
  null;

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

function isKnown(entry: string): boolean {
  const [type, id] = entry.split(':');
  const table = TemplateReader.getTemplateByRewardType(type);
  return !table || !!TemplateReader.getTemplateById(table, id);
}

/**
 * Possible rewards of a draw from a pool, as texts "type:id:count". The hero that a running event features is added to
 * the pool of the limited hero or, in editions without that pool, to the senior pool.
 */
export function getKuaku(kind = -1, season = -1): string[] {
  const list = poolEntries(poolTables(), poolPlayer(), kind, season).flatMap(({ item }) => (isKnown(item) ? item : []));
  const featured = ActivityLogic.getActivityGodRecruitHeroID();
  const joins = kind === -1 || kind === POOL_KINDS[isLimitedHeroInSenior() ? PubTab.Senior : PubTab.HERORECUIT];
  const entry = `${GameDataConfig.COST_TYPE_HERO}:${featured}:1`;
  return joins && featured > 0 && !list.includes(entry) ? [...list, entry] : list;
}

/** City whose campaign battles must be won before a hero joins the senior pool; 0 for none. */
export function getHeroCityID(heroId: number): number {
  return seniorRows().cities.get(heroId) ?? 0;
}

export function isArmyAddKaku(armyunlock: unknown, troop: number): boolean {
  return isTroopInPool(armyunlock, troop, poolTables(), poolPlayer());
}

export function isHeroAddKaku(unlock: unknown, hero: number, cityId: unknown, lv: unknown): boolean {
  return isHeroInPool({ unlock, cityId, lv }, hero, poolPlayer());
}

export function isShowHeroByRateShow(heroId: number): boolean {
  const player = poolPlayer();
  return (
    player.optional.includes(heroId) ||
    (seniorRows().byHero.get(heroId) ?? []).some((row) => row.unlock !== 4 && isHeroInPool(row, heroId, player))
  );
}

export function getHeroFromKaku(kind: number, grade: number, season = -1): number[] {
  return unitsFrom(kind, season, GameDataConfig.COST_TYPE_HERO).filter(
    (id) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === grade,
  );
}

export function getArmyFromKaku(kind: number, grade: number): number[] {
  return unitsFrom(kind, -1, GameDataConfig.COST_TYPE_ARMY).filter(
    (id) => Number(TemplateReader.getTemplateById(TemplateReader.ARMY, id)?.quality) === grade,
  );
}

/** Heroes that the player owns or has souls of, the best first. */
export function getInnHero(): number[] {
  const rows = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
    (row) => HeroData.getHeroById(row.id) || CharData.getResValue(row.needSoul) > 0,
  );
  return rows.sort((a, b) => b.potential - a.potential).map(({ id }) => id);
}

function unitsFrom(kind: number, season: number, wanted: number): number[] {
  return getKuaku(kind, season)
    .map((item) => item.split(':').map(Number))
    .filter(([type]) => type === wanted)
    .map(([, id]) => id);
}

/** Rows of the senior pool by hero. Cached until the table changes, because lists need them for every hero. */
function seniorRows() {
  const rows = TemplateReader.getTemplateArray(TemplateReader.RateShow);
  if (mapHeroCityID?.rows === rows) return mapHeroCityID;
  const cities = new Map<number, number>();
  const byHero = new Map<number, ShownRow[]>();
  for (const row of rows) {
    const [type, id] = row.item.split(':').map(Number);
    if (row.type !== POOL_KINDS[PubTab.Senior] || type !== GameDataConfig.COST_TYPE_HERO) continue;
    byHero.set(id, [...(byHero.get(id) ?? []), row]);
    if (row.cityId > 0) cities.set(id, row.cityId);
  }
  return (mapHeroCityID = { rows, cities, byHero });
}
