import { GameDataConfig } from '../core/GameDataConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { firstRows } from './activityRows';
import { getDataByPanelID } from './heldActivities';
import { isStart } from './runningActivities';

// Heroes and troops that the recruitment events feature.

/** The first item of the recruitment wheel, which belongs to a hero or a troop type. */
function featuredItem() {
  const activity = getDataByPanelID(PanelManageIdx.ACTIVITY_RECRUIT);
  const row = activity && firstRows(activity).find(({ sort }) => Number(sort) === 1);
  if (!row) return null;
  const reward = activity.filled(row.rewards);
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, reward.split(':')[1]);
  if (!item) console.debug('A recruitment features an item that does not exist', reward);
  return item ? { type: item.type, belongsTo: Number(item.data.split(':')[0]) || 0 } : null;
}

const troopsOf = (heroId: number): number => TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.army2 ?? 0;

/** Id of the hero or troop type that the recruitment wheel features; 0 for none. */
export function getActivityRecruitID(): number {
  return featuredItem()?.belongsTo ?? 0;
}

/** Id of the hero that the recruitment wheel features; 0 for none. */
export function getActivityRecruitHeroID(): number {
  const item = featuredItem();
  return item?.type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT ? item.belongsTo : 0;
}

/** Id of the troop type that the recruitment wheel features, or that belongs to the featured hero; 0 for none. */
export function getActivityTimelimitRecruitArmyID(): number {
  const item = featuredItem();
  if (item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT) return item.belongsTo;
  return item?.type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT ? troopsOf(item.belongsTo) : 0;
}

/** Heroes that the hero recruitment event features. */
export function getActivityGodRecruitHeroIDs(): number[] {
  const activity = getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT);
  return activity && isStart(activity.activityId)
    ? (activity.aryGMReplace[0] ?? '').split(':').map(Number).filter(Boolean)
    : [];
}

export function getActivityGodRecruitHeroID(): number {
  return getActivityGodRecruitHeroIDs()[0] ?? 0;
}

/** Troop types of the heroes that the hero recruitment event features. */
export function getActivityGodRecruitArmyIDs(): number[] {
  return getActivityGodRecruitHeroIDs().map(troopsOf).filter(Boolean);
}

export function getActivityGodRecruitArmyID(): number {
  return getActivityGodRecruitArmyIDs()[0] ?? 0;
}
