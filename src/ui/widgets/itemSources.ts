import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { hasId } from '../../core/hasId';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Text } from '../../core/texts';
import {
  cityPlace,
  hasPlaces,
  ids,
  isCleared,
  isClassicOpen,
  isRaceNow,
  isTrialOpen,
  type Source,
  targetOf,
} from './sourcePlaces';

// Finds out where the player can get an item. A source is a row of the table DropFrom: a place or an event, with a link
// to it. `sourcesOf` lists the sources of an item, those that are of use now first. `obstacleOf` says why a source does
// not offer the item now. `ItemAccessPopup` shows the sources. A source can lead to several places, see `sourcePlaces`.

/** Value of `tab` in a link to the automatic city wars. */
const AUTOMATIC_WARS_TAB = '2';
/** Value of `city` in a link to the furthest city that the player has won. */
const FURTHEST_CITY = '-1';
/** State of groups that join city wars automatically. */
const IN_CITY_WARS = 1;
/** Number of city wars for which the player's food must last. */
const FOOD_RESERVE = 10;
const ACTIVITY_PANELS: number[] = [Panel.WELFARE, Panel.ACTIVITY, Panel.ACTIVITY7, Panel.ACTIVITY8, Panel.ACTIVITY9];

/** Result of `getHaveShopItem` for an item that the shop sells now. */
const IS_SOLD = 0;

const { classes } = ManageBasis;

/** All sources of an item, in the order in which they are shown. */
export function sourcesOf(itemId: number): Source[] {
  const drop = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.drop;
  return (drop ? TemplateReader.getDropFromById(drop) : undefined)?.sort((a, b) => compareSources(a, b, itemId)) ?? [];
}

/**
 * Compares two sources of an item for sorting. Sources that are of use now come first; otherwise the order of the table
 * stays.
 */
export function compareSources(a: Source, b: Source, itemId: number): number {
  for (const applies of DRAWBACKS) {
    const difference = Number(applies(a, itemId)) - Number(applies(b, itemId));
    if (difference) return difference;
  }
  return a.sort - b.sort || a.id - b.id;
}

/** Short reason why a source does not offer the item now, '' if it does. */
export function obstacleOf(source: Source, itemId: number): string {
  const { funid } = source;
  if (funid > 0 && !FunctionManage.inst.IsOpen(funid))
    return TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(funid));
  if (lacksLegion(source)) return TemplateReader.getLanguageById(Text.NO_LEGION);
  if (!isActivityOpen(source.activityID, source.pl_id)) return TemplateReader.getLanguageById(Text.NOT_OPEN);
  // Each place of a source has its own obstacle.
  if (hasPlaces(source) || leadsToItem(source, itemId)) return '';
  // The panel lists the cities where the player can win souls of heroes.
  const listsCities = targetOf(source) === Panel.HERO_FRAGMENT_DROP_TOTAL;
  return TemplateReader.getLanguageById(listsCities ? Text.CITY_NOT_CLEARED : Text.NONE_YET);
}

/** Whether a source without separate places offers the item now. */
export function leadsToItem(source: Source, itemId: number): boolean {
  if (!isActivityOpen(source.activityID, source.pl_id)) return false;
  const param = source.pl_param ?? '';
  const target = targetOf(source);
  if (ACTIVITY_PANELS.includes(target)) return getIsShowAct(param, itemId);
  switch (target) {
    case Panel.BUILD_RESOURCE_ADD_WND:
      return isBagRes(itemId);
    case Panel.HERO_FRAGMENT_DROP_TOTAL:
      return isHeroReachable(itemId);
    case Panel.ACTIVITY_HERO_RECRUIT:
    case Panel.ACTIVITY_RECRUIT:
      return isSoulRecruited(target, itemId);
    case Panel.TECH_DLG:
      return canResearch(param);
    case Panel.LEGION_BAOKU:
      return isInLegionShop(param, itemId);
    default:
      return true;
  }
}

/** Whether the source names a building, and whether the player has that building. */
export function isBdOpen(source: Source): { isBd: boolean; isOpen: boolean } {
  const key = Object.keys(source.dropData).find((name) => name.includes('bd_'));
  return key ? { isBd: true, isOpen: !!buildingOf(key, source.dropData[key]) } : { isBd: false, isOpen: true };
}

/**
 * Finds the building that a link names. For example, "bd_viewbytype:1001_harvest" is a building of type 1001 that can
 * be harvested.
 */
export function buildingOf(key: string, text: string) {
  const [wanted, state] = text.split('_');
  const homes = classes.BuildData.instance;
  const value = Number(wanted);
  if (key === 'bd_viewbytype') return homes.getBuildByBuildType(value, state);
  if (key === 'bd_viewbyotype') return homes.getBuildByBuildKey('otype', value, state);
  return homes.getBuildByBuildID(value, state);
}

/** Whether the player can still earn a reward in the city wars. */
export function CityWarIsCant(): boolean {
  const claimedRewards = ManageBasis.TaskLogic.m_cityWarorBattleTask?.citywarIndex ?? '';
  const level = ManageBasis.CharData.lv;
  return TemplateReader.getTemplateArray(TemplateReader.FACTION_KILL_REWARD).some(
    (row) => row.lv <= level && !hasId(claimedRewards, row.id),
  );
}

/** Whether the bag contains a bundle of the resource `itemId`. */
export function isBagRes(itemId: number): boolean {
  const offers = classes.ShopLogic.getShopResBundle(itemId);
  return offers.some((offer) => inBag(offer.temShop.item.split(':')[1]));
}

function inBag(id: string): boolean {
  return classes.BagData.inst.getItemNum(Number(id)) > 0;
}

/** Whether the player can send a group to the automatic city wars now and has food for the next ones. */
function canJoinCityWar(): boolean {
  const foodPerWar = classes.HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ);
  const isFightingAlready = ManageBasis.PlayerGroupsData.getAutoGroupsArr(IN_CITY_WARS).length > 0;
  return !isFightingAlready && CityWarIsCant() && ManageBasis.CharData.armyFood >= FOOD_RESERVE * foodPerWar;
}

/** Whether the source names places and none of them is open. `text` contains their ids: "1_2_3". */
function areAllClosed(text: string | undefined, isOpen: (id: number) => boolean): boolean {
  const places = ids(text);
  return places.length > 0 && !places.some((id) => isOpen(Number(id)));
}

/** Whether the player can get no more experience today on this page of the missions. */
function lacksMissionExp(page: string): boolean {
  const { TaskLogic } = ManageBasis;
  const isDaily = page === '1';
  const isOfCities = page === '3';
  return (isDaily && TaskLogic.getDailyCurAvailableExp() <= 0) || (isOfCities && TaskLogic.getTaskCityExp() <= 0);
}

function hasFreeLevy(itemId: number): boolean {
  return classes.TaxesLogic.data.getFreeValue(itemId === Data.RESOURCE_ID_FOOD ? 'lfood' : 'lmoney') > 0;
}

/** Whether the player has not unlocked the feature of the source yet. */
function isFeatureLocked({ funid: feature }: Source): boolean {
  const isFeatureKnown = !!TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, feature);
  return isFeatureKnown && !FunctionManage.inst.IsOpen(feature);
}

function lacksBuilding(source: Source): boolean {
  const { isBd: needsBuilding, isOpen: hasBuilding } = isBdOpen(source);
  return needsBuilding && !hasBuilding;
}

/** Whether the player has won none of the cities where the item or the hero can be found. */
function areCitiesClosed(source: Source, itemId: number): boolean {
  const target = targetOf(source);
  if (target === Panel.HERO_FRAGMENT_DROP_TOTAL) return !isHeroReachable(itemId);
  if (target !== Panel.MAP_HEROFIGHTING) return false;
  const { city: cities } = source.dropData;
  const leadsToWonCity = cities === FURTHEST_CITY;
  return !leadsToWonCity && areAllClosed(cities, (id) => cityPlace(id).open);
}

/** Whether the source is the automatic city wars, and the player can join them now. */
function isOpenCityWar(source: Source): boolean {
  const isCityWar = targetOf(source) === Panel.FORCE_MAIN && source.dropData.tab === AUTOMATIC_WARS_TAB;
  return isCityWar && canJoinCityWar();
}

/**
 * Panels whose stages, races, goods or missions can all be closed or used up, the most important first. Each function
 * returns whether this is so.
 */
const EMPTY_PANELS: [Panel, (source: Source, itemId: number) => boolean][] = [
  [Panel.INSTANCE_YXSL, ({ dropData }) => areAllClosed(dropData.dungeonid, isTrialOpen)],
  [Panel.INSTANCE_JDZY, ({ dropData }) => areAllClosed(dropData.dungeonid || dropData.tab, isClassicOpen)],
  [Panel.LEGION_TASK_RACE, ({ dropData }) => areAllClosed(dropData.FactionRace, isRaceNow)],
  [Panel.BUILD_RESOURCE_ADD_WND, (_source, itemId) => !isBagRes(itemId)],
  [Panel.ACTIVITY_THREE_DAY_TARGET, ({ from }) => !classes.ActivityLogic.isThreeDayTargetHaveShop(from)],
  [Panel.BAG_DLG, (source) => 'item' in parametersOf(source) && !ids(parametersOf(source).item).some(inBag)],
  [Panel.TASK_DLG, (source) => lacksMissionExp(parametersOf(source).tab)],
  [Panel.TAXES_DLG, (_source, itemId) => !hasFreeLevy(itemId)],
];

const parametersOf = (source: Source) => ComFunConfig.PanelparamToObject(source.pl_param ?? '');

/** Reasons why a source comes after another one in the list, the most important first. */
const DRAWBACKS: ((source: Source, itemId: number) => boolean)[] = [
  isFeatureLocked,
  lacksBuilding,
  areCitiesClosed,
  // The automatic city wars come before all sources that have none of the reasons above.
  (source) => !isOpenCityWar(source),
  ...EMPTY_PANELS.map(
    ([panel, isEmpty]) =>
      (source: Source, itemId: number) =>
        targetOf(source) === panel && isEmpty(source, itemId),
  ),
];

function isRunning(event: ReturnType<typeof ManageBasis.ActivityLogic.getDataByDefineID>): boolean {
  return !!event && ManageBasis.ActivityLogic.isStart(event.activityId);
}

/**
 * Whether one of the events that a source needs is running. `activities` lists their ids: "137,176". A source that
 * needs none is always open.
 */
export function isActivityOpen(activities: string | number, link: string): boolean {
  const neededEvents = String(activities ?? '')
    .split(',')
    .map(Number)
    .filter(Boolean);
  if (!neededEvents.length) return true;
  const { ActivityLogic } = ManageBasis;
  const isNeededEventRunning = neededEvents.some((id) => id > 0 && isRunning(ActivityLogic.getDataByDefineID(id)));
  // The link may also lead to the window of an event.
  return isNeededEventRunning || isRunning(ActivityLogic.getDataByPanelID(targetOf({ pl_id: link })));
}

/**
 * Whether the player can get the item on the page that a link into the event window opens. `param` are the parameters
 * of the link.
 */
export function getIsShowAct(param: string, itemId: number | string): boolean {
  const { panelID: page } = ComFunConfig.PanelparamToObject(param);
  if (!page) return true;
  const activity = ManageBasis.ActivityLogic.getDataByPanelID(Number(page));
  switch (Number(page)) {
    case ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT:
      return !!activity && !!classes.ActivityLogic.findRewardItem(activity.activityId, Number(itemId));
    case ACTIVITY_TAB.ACTIVITY_RECHARGE_DIAL: {
      const [rewardTable] = (activity?.getTemplateName() ?? '').split(',');
      return !!activity && hasReward(rewardTable, itemId);
    }
    default:
      // The other pages always have what their sources name.
      return true;
  }
}

/** Whether a row of the table has the item among its rewards: "type:item:count,…". */
function hasReward(table: string, itemId: number | string): boolean {
  const isItem = (reward: string) => reward.split(':')[1] === String(itemId);
  return TemplateReader.getTemplateArray<string>(table).some((row) => String(row.rewards).split(',').some(isItem));
}

/** Whether a recruitment event offers the hero or troop type to which the soul item belongs. */
function isRecruited(
  itemId: number,
  heroIds: readonly (number | string)[],
  armyIds: readonly (number | string)[],
): boolean {
  const type = Number(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.type);
  const needsThisSoul = (table: typeof TemplateReader.HERO | typeof TemplateReader.ARMY, id: number | string) =>
    Number(TemplateReader.getTemplateById(table, id)?.needSoul) === itemId;
  if (type === Data.ITEM_TYPE_HERO_FRAGMENT) return heroIds.some((id) => needsThisSoul(TemplateReader.HERO, id));
  return type === Data.ITEM_TYPE_ARMY_FRAGMENT && armyIds.some((id) => needsThisSoul(TemplateReader.ARMY, id));
}

/** Whether the hero to whom the soul item belongs lives in a city in which the player has won all stages. */
function isHeroReachable(itemId: number): boolean {
  const soulRow = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  const hero = Number(soulRow?.data.split(':')[0]);
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(
    ({ id, heroId }) => heroId === hero && isCleared(id),
  );
}

/** Whether the recruitment event of this panel offers the hero or troop type to which the soul item belongs. */
function isSoulRecruited(panel: number, itemId: number): boolean {
  const { ActivityLogic } = classes;
  if (panel === Panel.ACTIVITY_HERO_RECRUIT) {
    const heroes = ActivityLogic?.getActivityGodRecruitHeroIDs() ?? [];
    const troops = ActivityLogic?.getActivityGodRecruitArmyIDs() ?? [];
    return isRecruited(itemId, heroes, troops);
  }
  // This event offers only one, either a hero or a troop type.
  const offered = [ActivityLogic?.getActivityRecruitID() ?? 0];
  return isRecruited(itemId, offered, offered);
}

/** Whether the technology to which the link leads is still below the level that the link names. */
function canResearch(param: string): boolean {
  const { uplevelTechID: tech, TechLv: level } = ComFunConfig.PanelparamToObject(param);
  return !tech || !level || Number(level) > classes.TechLogic.data.getTechLevel(Number(tech));
}

/** Whether the shop of the player's legion sells the item now. */
function isInLegionShop(param: string, itemId: number): boolean {
  const { tab } = ComFunConfig.PanelparamToObject(param);
  const shop = tab === '1' ? Data.SHOP_TYPE_FACTION : Data.SHOP_TYPE_TREASURE;
  return classes.ShopLogic.getHaveShopItem(shop, itemId) === IS_SOLD;
}

/** Whether the source needs a legion and the player has none. The ids of legion functions begin with 6. */
export function lacksLegion({ funid }: Source): boolean {
  return String(funid).startsWith('6') && !classes.LegionData.inst.legionID;
}
