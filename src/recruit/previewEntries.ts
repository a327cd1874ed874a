import { getActivityGodRecruitHeroID } from '../activity/featured';
import { getHeroCityID, getKuaku, isShowHeroByRateShow } from './poolContents';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { WorldMapData } from '../worldmap/WorldMapData';
import { POOL_KINDS } from './poolRules';
import { NO_HERO_SET, heroSetKey } from './poolEntries';
import type { PreviewEntry } from './previewRules';
import { PubTab } from './PubTab';

/**
 * Possible rewards of a pool, with the data that decide their place and look in the preview. `card` selects the set of
 * heroes in the cross-server pool, see `shownHeroSet`.
 */
export function previewEntries(tab: PubTab, card: number): PreviewEntry[] {
  const heroSet = tab === PubTab.CROSS_SERVER ? shownHeroSet(card) : NO_HERO_SET;
  return getKuaku(POOL_KINDS[tab], heroSet).map(previewEntry);
}

/** Collects the data of a reward "type:id:count". */
function previewEntry(item: string): PreviewEntry {
  const [type, id] = item.split(':').map(Number);
  if (type !== GameDataConfig.COST_TYPE_HERO) {
    const isTroop = type === GameDataConfig.COST_TYPE_ARMY;
    const row = TemplateReader.getTemplateById(isTroop ? TemplateReader.ARMY : TemplateReader.ITEM, id);
    return { item, isUnit: isTroop, grade: row?.quality ?? 0, star: 0, id, isFeatured: false, lockedBy: 0 };
  }

  // A hero is shown as locked if he only joins the player's pool after a city that is not won yet.
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  const isAvailable = isShowHeroByRateShow(id);
  const unlockingCity = isAvailable ? 0 : getHeroCityID(id);
  const isCityAhead = unlockingCity > WorldMapData.getMaxCityPid();
  return {
    item,
    isUnit: true,
    grade: row?.potential ?? 0,
    star: row?.star ?? 0,
    id,
    isFeatured: id === getActivityGodRecruitHeroID(),
    lockedBy: isCityAhead ? unlockingCity : 0,
  };
}

/**
 * Set of heroes that the cross-server pool shows (see `heroSetKey`): number `card` of the current season of the four
 * servers. If `card` is 0 or no season is running, the set of the pool's event is shown.
 */
function shownHeroSet(card: number): number {
  const season = ManageBasis.CrossServerLogic;
  if (season?.isCrossService() && card) return heroSetKey(season.getSeason(), card);
  const event = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.PUB_CROSS_SERVER)?.mapOtherInfo;
  return event ? heroSetKey(event.season ?? 0, event.card ?? 0) : NO_HERO_SET;
}
