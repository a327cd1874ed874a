import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { type Source, cityPlace, ids, isClassicOpen, isRaceNow, isTrialOpen, targetOf } from './sourcePlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { canJoinCityWar, isBdOpen, isHeroReachable } from './sourceNeeds';
import { inBag, isBagRes } from './itemSources';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';

// The order in which the sources of an item are shown: those that are of use now come first. `DRAWBACKS` lists the
// reasons why a source comes later, for example because the player has not won the cities to which it leads.

const { classes } = ManageBasis;
/** Value of `tab` in a link to the automatic city wars. */
const AUTOMATIC_WARS_TAB = '2';
/** Value of `city` in a link to the furthest city that the player has won. */
const FURTHEST_CITY = '-1';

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

/**
 * Panels whose stages, races, goods or missions can all be closed or used up, the most important first. Each function
 * returns whether this is so.
 */
const EMPTY_PANELS: [PanelManageIdx, (source: Source, itemId: number) => boolean][] = [
  [PanelManageIdx.INSTANCE_YXSL, ({ dropData }) => areAllClosed(dropData.dungeonid, isTrialOpen)],
  [PanelManageIdx.INSTANCE_JDZY, ({ dropData }) => areAllClosed(dropData.dungeonid || dropData.tab, isClassicOpen)],
  [PanelManageIdx.LEGION_TASK_RACE, ({ dropData }) => areAllClosed(dropData.FactionRace, isRaceNow)],
  [PanelManageIdx.BUILD_RESOURCE_ADD_WND, (_source, itemId) => !isBagRes(itemId)],
  [PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, ({ from }) => !classes.ActivityLogic.isThreeDayTargetHaveShop(from)],
  [PanelManageIdx.BAG_DLG, (source) => 'item' in parametersOf(source) && !ids(parametersOf(source).item).some(inBag)],
  [PanelManageIdx.TASK_DLG, (source) => lacksMissionExp(parametersOf(source).tab)],
  [PanelManageIdx.TAXES_DLG, (_source, itemId) => !hasFreeLevy(itemId)],
];

const parametersOf = (source: Source) => ComFunConfig.PanelparamToObject(source.pl_param ?? '');

/**
 * Reasons why a source comes later in the list, the most important first. Each function returns true if the reason
 * applies. Sources are only compared by the next reason if the previous ones apply to both or to neither.
 */
const DRAWBACKS: ((source: Source, itemId: number) => boolean)[] = [
  isFeatureLocked,
  lacksBuilding,
  areCitiesClosed,
  // The automatic city wars come before all sources that have none of the reasons above.
  (source) => !leadsToJoinableCityWar(source),
  ...EMPTY_PANELS.map(
    ([panel, isEmpty]) =>
      (source: Source, itemId: number) =>
        targetOf(source) === panel && isEmpty(source, itemId),
  ),
];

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
  const panel = targetOf(source);
  if (panel === PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL) return !isHeroReachable(itemId);
  if (panel !== PanelManageIdx.MAP_HEROFIGHTING) return false;
  const { city: cities } = source.dropData;
  const leadsToWonCity = cities === FURTHEST_CITY;
  return !leadsToWonCity && areAllClosed(cities, (id) => cityPlace(id).open);
}

/** Whether the source is the automatic city wars, and the player can join them now. */
function leadsToJoinableCityWar(source: Source): boolean {
  const isCityWar = targetOf(source) === PanelManageIdx.FORCE_MAIN && source.dropData.tab === AUTOMATIC_WARS_TAB;
  return isCityWar && canJoinCityWar();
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
  return classes.TaxesLogic.data.getFreeValue(itemId === GameDataConfig.RESOURCE_ID_FOOD ? 'lfood' : 'lmoney') > 0;
}
