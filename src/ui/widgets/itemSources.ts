import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { hasId } from '../../core/hasId';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Text, type TextId } from '../../core/texts';

/**
 * A source of an item: a place or an event where the player can obtain it. Each source is a row of the table DropFrom.
 */
export type Source = NonNullable<ReturnType<typeof TemplateReader.getDropFromById>>[number];

/** A source can lead to several places: cities, stages, chapters or races between legions. */
export interface Place {
  id: number;
  name: string;
  open: boolean;
  /** Reason why the place is closed, '' if it is open. */
  why: string;
}

/** Length of a hero's id. Ids of troop types have another length. */
const HERO_ID_DIGITS = 4;
const NO_CITY_TEXT = 105714;
const NOT_CURRENT_RACE_TEXT = 601311;
/** Value of `tab` in a link to the automatic city wars. */
const AUTOMATIC_WARS_TAB = '2';
/** Value of `city` in a link to the furthest city that the player has won. */
const FURTHEST_CITY = '-1';
/** Value of `city` in a link that leads to the furthest city without showing it as a place. */
const UNLISTED_CITY = '-5';
/** Sections of the proving ground have higher ids than its chapters. */
const FIRST_SECTION = 10;
/** State of groups that join city wars automatically. */
const IN_CITY_WARS = 1;
/** Number of city wars for which the player's food must last. */
const FOOD_RESERVE = 10;
const ACTIVITY_PANELS: number[] = [Panel.WELFARE, Panel.ACTIVITY, Panel.ACTIVITY7, Panel.ACTIVITY8, Panel.ACTIVITY9];

/** Result of `getHaveShopItem` for an item that the shop sells now. */
const IS_SOLD = 0;

const ids = (text: string | undefined) => splitList(text, '_');
const { classes } = ManageBasis;

/** Id of the panel to which a source leads. */
export function targetOf(source: Pick<Source, 'pl_id'>): number {
  return Number(source.pl_id.split(':')[1]);
}

/** Whether a parameter of a link lists places, such as "1_2_3". The value "0" lists none. */
function listsPlaces(parameter: string | undefined): boolean {
  const [firstId] = (parameter ?? '').split('_');
  return Number(firstId) > 0;
}

/** Whether a link to the stages of heroes opens a certain city, so that the player has nothing to choose. */
function leadsToOneCity({ herowarbycity, city }: Source['dropData']): boolean {
  return !!herowarbycity || city === UNLISTED_CITY;
}

/** Whether the source leads to one of several cities, stages or chapters, so that the player must choose one. */
export function hasPlaces({ pl_id, dropData: linkParameters }: Source): boolean {
  switch (targetOf({ pl_id })) {
    // The places are races between legions.
    case Panel.LEGION_TASK_RACE:
      return true;
    case Panel.MAP_HEROFIGHTING:
      return !leadsToOneCity(linkParameters);
    case Panel.INSTANCE_YXSL:
      return !!linkParameters.dungeonid;
    case Panel.INSTANCE_JDZY:
      return listsPlaces(linkParameters.dungeonid) || listsPlaces(linkParameters.tab);
    default:
      return false;
  }
}

/** The places to which a source leads. Links list their ids as "1_2_3". */
export function placesOf(source: Source): Place[] {
  const { dropData } = source;
  switch (targetOf(source)) {
    case Panel.LEGION_TASK_RACE:
      return ids(dropData.FactionRace).map((id) => racePlace(Number(id)));
    case Panel.MAP_HEROFIGHTING:
      return ids(dropData.city).map((id) => cityPlace(Number(id)));
    case Panel.INSTANCE_YXSL:
      return ids(dropData.dungeonid).map((id) => trialPlace(Number(id)));
    case Panel.INSTANCE_JDZY:
      return ids(dropData.dungeonid || dropData.tab).map((id) => classicPlace(Number(id)));
    default:
      return [];
  }
}

function place(id: number, name: string | undefined, open: boolean, closedText: TextId): Place {
  return { id, name: name ?? '', open, why: open ? '' : TemplateReader.getLanguageById(closedText) };
}

/** `value` 0 and less mean the furthest city that the player has won. */
function cityPlace(value: number): Place {
  const id = value > 0 ? value : classes.WorldMapData.getMaxCityClearanceId();
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
  if (!row) return place(value, '', false, NO_CITY_TEXT);
  return place(value, row.name, isCleared(id), Text.NOT_CLEARED);
}

function isCleared(id: number): boolean {
  return !!classes.WorldMapData.getCityIsClearance(id);
}

/** A stage of the heroes' trials. Stage 102 is the second one of chapter 1: "1-2". */
function trialPlace(id: number): Place {
  return place(id, `${Math.floor(id / 100)}-${id % 100}`, isTrialOpen(id), Text.NOT_CLEARED);
}

function isTrialOpen(id: number): boolean {
  return !!classes.InstanceYXSLLogic.data.getIsUnLockLevel(id);
}

/** A chapter of the proving ground, or a section of one. Each day, other chapters are open. */
function classicPlace(id: number): Place {
  const table = id >= FIRST_SECTION ? TemplateReader.FB_CLASSIC_SECTION : TemplateReader.FB_CLASSIC_CHAPTER;
  const name = TemplateReader.getTemplateById(table, id)?.name;
  return place(id, name, isClassicOpen(id), Text.NOT_OPEN);
}

/**
 * Whether a chapter of the game mode "proving ground" is open. `id` is the id of the chapter or of one of its sections.
 */
function isClassicOpen(id: number): boolean {
  const section = TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, id);
  return !!classes.InstanceJDZYLogic.getJDZYIsOpen(section?.cid ?? id);
}

function racePlace(raceId: number): Place {
  const race = TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, raceId);
  return place(raceId, race?.name, isRaceNow(raceId), NOT_CURRENT_RACE_TEXT);
}

function isRaceNow(id: number): boolean {
  return Number(classes.LegionData.inst.getLegionTaskRace()?.m_nRaceID) === id;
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

/** All sources of an item, in the order in which they are shown. */
export function sourcesOf(itemId: number): Source[] {
  const drop = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.drop;
  return (drop ? TemplateReader.getDropFromById(drop) : undefined)?.sort((a, b) => compareSources(a, b, itemId)) ?? [];
}

function isRunning(event: ReturnType<typeof ManageBasis.ActivityLogic.getDataByDefineID>): boolean {
  return !!event && ManageBasis.ActivityLogic.isStart(event.activityId);
}

/**
 * Whether one of the events that a source needs is running. `activities` lists their ids: "137,176". A source that needs
 * none is always open.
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

/** The values from which the parameters of a source's link are calculated. */
interface LinkTarget {
  source: Source;
  itemId: number;
  /** Needed number of the item. */
  needed: number;
  /** Id of the place that the player has chosen, if the source lists several. */
  chosen: number | null;
}

/** The parameters of a link: pairs "key:value", joined by ",". */
class LinkParameters {
  private readonly pairs: [key: string, value: string][];

  constructor(text: string | undefined) {
    this.pairs = splitList(text).map((pair) => {
      const colon = pair.indexOf(':');
      return colon < 0 ? [pair, ''] : [pair.slice(0, colon), pair.slice(colon + 1)];
    });
  }

  get(key: string): string | undefined {
    return this.pairs.find(([name]) => name === key)?.[1];
  }

  add(key: string, value: string | number): void {
    this.pairs.push([key, String(value)]);
  }

  /** Replaces the pair with this key by another pair. Returns false if there is none. */
  replace(key: string, newKey: string, value: string | number): boolean {
    const index = this.pairs.findIndex(([name]) => name === key);
    if (index >= 0) this.pairs[index] = [newKey, String(value)];
    return index >= 0;
  }

  remove(key: string): void {
    const index = this.pairs.findIndex(([name]) => name === key);
    if (index >= 0) this.pairs.splice(index, 1);
  }

  toString(): string {
    return this.pairs.map(([key, value]) => (value === '' ? key : `${key}:${value}`)).join(',');
  }
}

/** Changes to the parameters of a link, by the panel to which it leads. Other links stay as they are in the table. */
const LINK_CHANGES: Partial<Record<number, (link: LinkParameters, target: LinkTarget) => void>> = {
  [Panel.LEGION_TASK_RACE]: (link) => link.remove('FactionRace'),
  [Panel.MAP_HEROFIGHTING]: (link, { source, chosen }) => {
    if (source.dropData.herowarbycity) return;
    link.replace('city', 'cityId', chosen && chosen > 0 ? chosen : classes.WorldMapData.getMaxCityClearanceId());
  },
  [Panel.WAREHOUSE_DLG]: (link, { itemId }) => link.add('resID', itemId),
  [Panel.INSTANCE_YXSL]: (link, { chosen }) => {
    if (chosen !== null) link.replace('dungeonid', 'levelId', chosen);
  },
  [Panel.INSTANCE_JDZY]: (link, { chosen }) => {
    if (chosen !== null && !link.replace('dungeonid', 'tab', chosen)) link.replace('tab', 'tab', chosen);
  },
  [Panel.SMITHY_GETMATERIAL_WND]: (link, { itemId, needed }) => {
    link.add('itemID', itemId);
    link.add('needNum', needed);
  },
  [Panel.SMITHY_MERGEMATERIAL_WND]: (link, { itemId }) => link.add('itemID', itemId),
  [Panel.ACTIVITY_PAY_FIRST]: (link, { itemId }) => {
    const [id] = (TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.data ?? '').split(':');
    const kind = id.length === HERO_ID_DIGITS ? Data.COST_TYPE_HERO : Data.COST_TYPE_ARMY;
    link.add('param', classes.ActivityLogic.getPayFirstHeroTab(kind, Number(id)));
  },
  [Panel.BUILD_RESOURCE_ADD_WND]: (link, { itemId, needed }) => {
    link.add('needResType', itemId);
    link.add('needResValue', needed);
  },
  [Panel.RMAP_SHOW_EXPLORE]: (link, { itemId }) => {
    const value = link.get('itemId');
    if (value === '-1') link.replace('itemId', 'itemId', itemId);
    else if (value === '0') link.remove('itemId');
  },
  [Panel.ACTIVITY]: openActivityPage,
  [Panel.WELFARE]: openActivityPage,
};

/** Lets a link to the event window open the page of its event, scrolled to the item. */
function openActivityPage(link: LinkParameters, { source, itemId }: LinkTarget): void {
  const page = source.dropData.panelID;
  const activity = ManageBasis.ActivityLogic.getDataByPanelID(Number(page));
  if (activity) link.replace('panelID', 'defaultActID', activity.activityId);
  if (page && Number(page) !== ACTIVITY_TAB.ACTIVITY_GIFT) link.add('tab', itemId);
}

/** Adapts the parameters of a source's link to the item, the chosen place and the player's progress. */
export function linkParameters(source: Source, itemId: number, needed: number, chosen: number | null): string {
  const link = new LinkParameters(source.pl_param);
  LINK_CHANGES[targetOf(source)]?.(link, { source, itemId, needed, chosen });
  return link.toString();
}
