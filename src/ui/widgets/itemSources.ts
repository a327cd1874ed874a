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
const FIVE_HEROES = 5;
/** Number of city wars for which the player's food must last. */
const FOOD_RESERVE = 10;
const ACTIVITY_PANELS: number[] = [Panel.WELFARE, Panel.ACTIVITY, Panel.ACTIVITY7, Panel.ACTIVITY8, Panel.ACTIVITY9];

const ids = (text: string | undefined) => splitList(text, '_');
const { classes } = ManageBasis;

/** Id of the panel to which a source leads. */
export function targetOf(source: Pick<Source, 'pl_id'>): number {
  return Number(source.pl_id.split(':')[1]);
}

/** Whether the source leads to one of several cities, stages or chapters, so that the player must choose one. */
export function hasPlaces({ pl_id, dropData }: Source): boolean {
  switch (targetOf({ pl_id })) {
    case Panel.LEGION_TASK_RACE:
      return true;
    case Panel.MAP_HEROFIGHTING:
      return dropData.city !== '-5' && !dropData.herowarbycity;
    case Panel.INSTANCE_YXSL:
      return !!dropData.dungeonid;
    case Panel.INSTANCE_JDZY:
      return Number(dropData.dungeonid?.split('_')[0]) > 0 || Number(dropData.tab?.split('_')[0]) > 0;
    default:
      return false;
  }
}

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

function cityPlace(value: number): Place {
  const id = value > 0 ? value : classes.WorldMapData.getMaxCityClearanceId();
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
  if (!row) return place(value, '', false, NO_CITY_TEXT);
  return place(value, row.name, isCleared(id), Text.NOT_CLEARED);
}

function isCleared(id: number): boolean {
  return !!classes.WorldMapData.getCityIsClearance(id);
}

function trialPlace(id: number): Place {
  return place(id, `${Math.floor(id / 100)}-${id % 100}`, isTrialOpen(id), Text.NOT_CLEARED);
}

function isTrialOpen(id: number): boolean {
  return !!classes.InstanceYXSLLogic.data.getIsUnLockLevel(id);
}

function classicPlace(id: number): Place {
  if (id >= 10) {
    return place(
      id,
      TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, id)?.name,
      isClassicOpen(id),
      Text.NOT_OPEN,
    );
  }
  const row = TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_CHAPTER, id);
  const openNow = TemplateReader.getTemplateArray(TemplateReader.FB_CLASSIC_CHAPTER).find(
    (chapter) => classes.InstanceJDZYLogic.getData(chapter.id)?.nOpen === 1,
  );
  return place(id, row?.name, !!row && !!openNow && row.opentime === openNow.opentime, Text.NOT_OPEN);
}

/**
 * Whether a chapter of the game mode "proving ground" is open. `id` is the id of the chapter or of one of its sections.
 */
function isClassicOpen(id: number): boolean {
  const section = TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, id);
  return !!classes.InstanceJDZYLogic.getJDZYIsOpen(section?.cid ?? id);
}

function racePlace(id: number): Place {
  return place(id, TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, id)?.name, isRaceNow(id), 601311);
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
  const [first, filter] = text.split('_');
  const homes = classes.BuildData.instance;
  const value = Number(first);
  if (key === 'bd_viewbytype') return homes.getBuildByBuildType(value, filter);
  if (key === 'bd_viewbyotype') return homes.getBuildByBuildKey('otype', value, filter);
  return homes.getBuildByBuildID(value, filter);
}

/** Whether the player can still earn a reward in the city wars. */
export function CityWarIsCant(): boolean {
  const taken = ManageBasis.TaskLogic.m_cityWarorBattleTask?.citywarIndex ?? '';
  const level = ManageBasis.CharData.lv;
  return TemplateReader.getTemplateArray(TemplateReader.FACTION_KILL_REWARD).some(
    (row) => row.lv <= level && !hasId(taken, row.id),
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

/** Whether the player can join a city war now and has food for the next ones. */
function canJoinCityWar(): boolean {
  const food = classes.HeroData.getCombatNeedFood(FIVE_HEROES, BattleType.COMBAT_TYPE_GCZ);
  return (
    !ManageBasis.PlayerGroupsData.getAutoGroupsArr(1).length &&
    CityWarIsCant() &&
    ManageBasis.CharData.armyFood >= FOOD_RESERVE * food
  );
}

/**
 * Reasons why a source is of no use now, the most important first: 1 if the reason applies, otherwise 0. For sorting.
 */
function drawbacks(source: Source, itemId: number): number[] {
  const { dropData } = source;
  const target = targetOf(source);
  const param = source.pl_param ?? '';
  const isNoneOpen = (list: string[], open: (id: number) => boolean) =>
    list.length > 0 && !list.some((id) => open(Number(id)));
  const pairs = ComFunConfig.PanelparamToObject(param);
  const functionRow = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, source.funid);
  const { isBd, isOpen } = isBdOpen(source);
  return [
    !!functionRow && !FunctionManage.inst.IsOpen(source.funid),
    isBd && !isOpen,
    (target === Panel.MAP_HEROFIGHTING &&
      dropData.city !== '-1' &&
      isNoneOpen(ids(dropData.city), (id) => cityPlace(id).open)) ||
      (target === Panel.HERO_FRAGMENT_DROP_TOTAL && !isHeroReachable(itemId)),
    !(target === Panel.FORCE_MAIN && dropData.tab === '2' && canJoinCityWar()),
    target === Panel.INSTANCE_YXSL && isNoneOpen(ids(dropData.dungeonid), isTrialOpen),
    target === Panel.INSTANCE_JDZY && isNoneOpen(ids(dropData.dungeonid || dropData.tab), isClassicOpen),
    target === Panel.LEGION_TASK_RACE && isNoneOpen(ids(dropData.FactionRace), isRaceNow),
    target === Panel.BUILD_RESOURCE_ADD_WND && !isBagRes(itemId),
    target === Panel.ACTIVITY_THREE_DAY_TARGET && !classes.ActivityLogic.isThreeDayTargetHaveShop(source.from),
    target === Panel.BAG_DLG && 'item' in pairs && !ids(pairs.item).some(inBag),
    target === Panel.TASK_DLG &&
      ((pairs.tab === '1' && ManageBasis.TaskLogic.getDailyCurAvailableExp() <= 0) ||
        (pairs.tab === '3' && ManageBasis.TaskLogic.getTaskCityExp() <= 0)),
    target === Panel.TAXES_DLG &&
      classes.TaxesLogic.data.getFreeValue(itemId === Data.RESOURCE_ID_FOOD ? 'lfood' : 'lmoney') <= 0,
  ].map(Number);
}

/**
 * Compares two sources of an item for sorting. Sources that are of use now come first; otherwise the order of the table
 * stays.
 */
export function compareSources(a: Source, b: Source, itemId: number): number {
  const ours = drawbacks(a, itemId);
  const theirs = drawbacks(b, itemId);
  const rule = ours.findIndex((value, i) => value !== theirs[i]);
  if (rule >= 0) return ours[rule] - theirs[rule];
  return a.sort - b.sort || a.id - b.id;
}

/** All sources of an item, in the order in which they are shown. */
export function sourcesOf(itemId: number): Source[] {
  const drop = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.drop;
  return (drop ? TemplateReader.getDropFromById(drop) : undefined)?.sort((a, b) => compareSources(a, b, itemId)) ?? [];
}

/** Whether one of the events that a source needs is running. A source that needs none is always open. */
export function isActivityOpen(activities: string | number, link: string): boolean {
  const needed = String(activities ?? '')
    .split(',')
    .map(Number)
    .filter(Boolean);
  if (!needed.length) return true;
  const { ActivityLogic } = ManageBasis;
  const runs = (activity: ReturnType<typeof ActivityLogic.getDataByDefineID>) =>
    !!activity && ActivityLogic.isStart(activity.activityId);
  return (
    needed.some((id) => id > 0 && runs(ActivityLogic.getDataByDefineID(id))) ||
    runs(ActivityLogic.getDataByPanelID(targetOf({ pl_id: link })))
  );
}

/** Whether the page of the event window that a source opens offers the item. */
export function getIsShowAct(param: string, itemId: number | string): boolean {
  const { panelID } = ComFunConfig.PanelparamToObject(param);
  if (!panelID) return true;
  const { ActivityLogic } = ManageBasis;
  const activity = ActivityLogic.getDataByPanelID(Number(panelID));
  if (Number(panelID) === ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT)
    return !!activity && !!classes.ActivityLogic.findRewardItem(activity.activityId, Number(itemId));
  if (Number(panelID) === ACTIVITY_TAB.ACTIVITY_RECHARGE_DIAL) {
    if (!activity) return false;
    const [table] = activity.getTemplateName().split(',');
    return TemplateReader.getTemplateArray<string>(table).some((row) =>
      String(row.rewards)
        .split(',')
        .some((reward) => reward.split(':')[1] === String(itemId)),
    );
  }
  return true;
}

/** Whether a recruitment event offers the hero or troop type to which the soul item belongs. */
function isRecruited(
  itemId: number,
  heroIds: readonly (number | string)[],
  armyIds: readonly (number | string)[],
): boolean {
  const type = Number(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.type);
  const soulOf = (table: typeof TemplateReader.HERO | typeof TemplateReader.ARMY, list: readonly (number | string)[]) =>
    list.some((id) => Number(TemplateReader.getTemplateById(table, id)?.needSoul) === itemId);
  return (
    (type === Data.ITEM_TYPE_HERO_FRAGMENT && soulOf(TemplateReader.HERO, heroIds)) ||
    (type === Data.ITEM_TYPE_ARMY_FRAGMENT && soulOf(TemplateReader.ARMY, armyIds))
  );
}

/** Whether the hero to whom the soul item belongs lives in a city in which the player has won all stages. */
function isHeroReachable(itemId: number): boolean {
  const soul = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  const hero = Number(soul?.data.split(':')[0]);
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(
    ({ id, heroId }) => heroId === hero && isCleared(id),
  );
}

/** Whether a source without separate places offers the item now. */
export function leadsToItem(source: Source, itemId: number): boolean {
  const target = targetOf(source);
  const { ActivityLogic } = classes;
  const pairs = ComFunConfig.PanelparamToObject(source.pl_param ?? '');
  if (!isActivityOpen(source.activityID, source.pl_id)) return false;
  if (target === Panel.BUILD_RESOURCE_ADD_WND && !isBagRes(itemId)) return false;
  if (target === Panel.HERO_FRAGMENT_DROP_TOTAL) return isHeroReachable(itemId);
  if (target === Panel.ACTIVITY_HERO_RECRUIT) {
    return isRecruited(
      itemId,
      ActivityLogic?.getActivityGodRecruitHeroIDs() ?? [],
      ActivityLogic?.getActivityGodRecruitArmyIDs() ?? [],
    );
  }
  if (target === Panel.ACTIVITY_RECRUIT) {
    const featured = [ActivityLogic?.getActivityRecruitID() ?? 0];
    return isRecruited(itemId, featured, featured);
  }
  if (ACTIVITY_PANELS.includes(target)) return getIsShowAct(source.pl_param ?? '', itemId);
  if (target === Panel.TECH_DLG && pairs.uplevelTechID && pairs.TechLv) {
    return Number(pairs.TechLv) > classes.TechLogic.data.getTechLevel(Number(pairs.uplevelTechID));
  }
  if (target === Panel.LEGION_BAOKU) {
    return (
      classes.ShopLogic.getHaveShopItem(
        pairs.tab === '1' ? Data.SHOP_TYPE_FACTION : Data.SHOP_TYPE_TREASURE,
        itemId,
      ) === 0
    );
  }
  return true;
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
  if (hasPlaces(source) || leadsToItem(source, itemId)) return '';
  const isVisit = targetOf(source) === Panel.HERO_FRAGMENT_DROP_TOTAL;
  return TemplateReader.getLanguageById(isVisit ? Text.CITY_NOT_CLEARED : Text.NONE_YET);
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

function openActivityPage(link: LinkParameters, { source, itemId }: LinkTarget): void {
  const panel = source.dropData.panelID;
  const activity = ManageBasis.ActivityLogic.getDataByPanelID(Number(panel));
  if (activity) link.replace('panelID', 'defaultActID', activity.activityId);
  if (panel && Number(panel) !== ACTIVITY_TAB.ACTIVITY_GIFT) link.add('tab', itemId);
}

/** Adapts the parameters of a source's link to the item, the chosen place and the player's progress. */
export function linkParameters(source: Source, itemId: number, needed: number, chosen: number | null): string {
  const link = new LinkParameters(source.pl_param);
  LINK_CHANGES[targetOf(source)]?.(link, { source, itemId, needed, chosen });
  return link.toString();
}
