import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { isHeroReachable, isOfferedByRecruitment } from './sourceNeeds';
import { hasPlaces, type Source, targetOf } from './sourcePlaces';

// Finds out whether the player can get an item from a source now. A source is a row of the table DropFrom: a place or
// an event, with a link to the panel where the player gets the item. `pl_id` names this panel, and `pl_param` has the
// parameters with which it opens. `obstacleOf` says why a source does not offer the item now. `ItemAccessPopup` shows
// the sources, in the order of `sourceOrder`. A source can lead to several places, see `sourcePlaces`.

const ACTIVITY_PANELS: number[] = [Panel.WELFARE, Panel.ACTIVITY, Panel.ACTIVITY7, Panel.ACTIVITY8, Panel.ACTIVITY9];

/** Result of `getHaveShopItem` for an item that the shop sells now. */
const IS_SOLD = 0;

const { classes } = ManageBasis;

/** Short reason why a source does not offer the item now, '' if it does. */
export function obstacleOf(source: Source, itemId: number): string {
  const { funid } = source;
  if (funid > 0 && !FunctionManage.inst.IsOpen(funid))
    return TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(funid));
  // The source is in the player's legion, and he has none.
  if (lacksLegion(source)) return TemplateReader.getLanguageById(Text.NO_LEGION);
  if (!isActivityOpen(source.activityID, source.pl_id)) return TemplateReader.getLanguageById(Text.NOT_OPEN);
  // A source with several places, such as stages, has no obstacle itself: the list shows one for each place.
  if (hasPlaces(source) || leadsToItem(source, itemId)) return '';
  // Nothing is closed, but the source does not have the item now. Souls of heroes come from cities: the player has not
  // won the right one yet.
  const listsCities = targetOf(source) === Panel.HERO_FRAGMENT_DROP_TOTAL;
  return TemplateReader.getLanguageById(listsCities ? Text.CITY_NOT_CLEARED : Text.NONE_YET);
}

/** Whether a source without separate places offers the item now. Also decides whether a tap follows its link. */
export function leadsToItem(source: Source, itemId: number): boolean {
  if (!isActivityOpen(source.activityID, source.pl_id)) return false;
  const param = source.pl_param ?? '';
  const panel = targetOf(source);
  if (ACTIVITY_PANELS.includes(panel)) return getIsShowAct(param, itemId);
  switch (panel) {
    // The window in which the player uses packs of a resource: he must have some.
    case Panel.BUILD_RESOURCE_ADD_WND:
      return isBagRes(itemId);
    // The list of the cities where the player can win souls of the hero.
    case Panel.HERO_FRAGMENT_DROP_TOTAL:
      return isHeroReachable(itemId);
    case Panel.ACTIVITY_HERO_RECRUIT:
    case Panel.ACTIVITY_RECRUIT:
      return isOfferedByRecruitment(panel, itemId);
    case Panel.TECH_DLG:
      return canResearch(param);
    case Panel.LEGION_BAOKU:
      return isInLegionShop(param, itemId);
    default:
      return true;
  }
}

/** Whether the bag contains a bundle of the resource `itemId`. */
export function isBagRes(itemId: number): boolean {
  const offers = classes.ShopLogic.getShopResBundle(itemId);
  return offers.some((offer) => inBag(offer.temShop.item.split(':')[1]));
}

export function inBag(id: string): boolean {
  return classes.BagData.inst.getItemNum(Number(id)) > 0;
}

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
