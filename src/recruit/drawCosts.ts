import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { VipData } from '../shop/VipData';
import { DRAW_COSTS, FIRST_PRICE, FREE_COMMON, ITEM_PRICES, missingPrice, POOL_KINDS } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const TEN = 10;

/** Id of the VIP benefit that sets the price of ten senior draws, in percent. */
const TEN_DRAW_RATE = 3;

const EVENTS: Partial<Record<PubTab, ActivityDefineType>> = {
  [PubTab.God]: ActivityDefineType.PUB_GOD,
  [PubTab.HERORECUIT]: ActivityDefineType.HERORECUIT,
  [PubTab.CROSS_SERVER]: ActivityDefineType.PUB_CROSS_SERVER,
};

const FUNCTIONS: Record<PubTab, FunctionManageIdx> = {
  [PubTab.Senior]: FunctionManageIdx.HOME_PUB,
  [PubTab.Normal]: FunctionManageIdx.HOME_PUB,
  [PubTab.God]: FunctionManageIdx.HOME_PUB_GOD,
  [PubTab.HERORECUIT]: FunctionManageIdx.HOME_PUB_HERORECUIT,
  [PubTab.CROSS_SERVER]: FunctionManageIdx.HOME_PUB_CROSS_SERVER,
  [PubTab.Army_Normal]: FunctionManageIdx.PUB_ARMY_NORMAL,
  [PubTab.Army_Senior]: FunctionManageIdx.PUB_ARMY_SENIOR,
};

/** Reads a field of a price setting "type:item:amount": 1 is the item, 2 the amount. */
const part = (setting: SettingId, field: 1 | 2) => Number(TemplateReader.getGameConfig(setting).split(':')[field] ?? 0);

/**
 * The event of this kind, or null if it has not begun. The client knows events before they begin, but they allow no
 * draws until then.
 */
export function begunEvent(kind: ActivityDefineType): ActivityInfo | null {
  const event = ActivityLogic.inst.getDataByDefineType(kind);
  return event && event.startTime > CharData.getCurServerTime() ? null : event;
}

export const eventOf = (tab: PubTab): ActivityInfo | null => (EVENTS[tab] ? begunEvent(EVENTS[tab]) : null);

/**
 * Whether the pool (set of possible rewards of a draw) belongs to an event that is not running. False until the client
 * has received the events.
 */
export const isOver = (tab: PubTab): boolean => !!EVENTS[tab] && ActivityLogic.inst.areKnown && !eventOf(tab);

export function isOpen(tab: PubTab): boolean {
  const functions = FunctionManage.inst;
  if (!EVENTS[tab]) return FUNCTIONS[tab] !== undefined && functions.IsOpen(FUNCTIONS[tab]);
  const event = eventOf(tab);
  return !!event && functions.IsOpenEx(event.temActivityPlan.level1);
}

export function getFunctionID(tab: PubTab): number {
  return FUNCTIONS[tab] ?? 0;
}

export function getHaveItemValue(tab: PubTab, _buyType = 0): number {
  return CharData.getResValue(getNeedItemID(tab));
}

export function getNeedItemID(tab: PubTab, buyType = 0): number {
  return part(DRAW_COSTS[tab][buyType === 0 ? 0 : 1], 1);
}

export function getNeedItemValue(tab: PubTab, buyType?: number): number {
  return part(DRAW_COSTS[tab][buyType === 0 ? 0 : 1], 2);
}

export function isFree(tab: PubTab, buyType = 0): boolean {
  const data = PubData.current;
  if (buyType !== 0 || !data.hasArrived) return false;
  if (tab === PubTab.Normal) return !getFreeTime(tab) && data.m_nJiuUsedFreeValue < numberSetting(FREE_COMMON);
  if (tab === PubTab.CROSS_SERVER) return (eventOf(tab)?.mapOtherInfo.free ?? 0) > 0 && !getFreeTime(tab);
  return tab === PubTab.Senior && !getFreeTime(tab);
}

/** Seconds until the next free draw. */
export function getFreeTime(tab: PubTab, buyType = 0): number {
  if (buyType !== 0) return 0;
  const at =
    tab === PubTab.Normal
      ? PubData.current.jiuRecruitTime
      : tab === PubTab.CROSS_SERVER
        ? (eventOf(tab)?.mapOtherInfo.free ?? 0)
        : PubData.current.getRecruitFreeTime(tab);
  return Math.max(at - CharData.getCurServerTime(), 0);
}

export function hasEnoughItems(tab: PubTab, buyType: number): boolean {
  return getHaveItemValue(tab) >= getNeedItemValue(tab, buyType);
}

export function getExchangeItemID(tab: PubTab, _buyType = 0): number {
  return ITEM_PRICES[tab] ? GameDataConfig.RESOURCE_ID_GOLD : 0;
}

/** Gold price of the items that are missing for a draw. With `ownedItems` 0, the price of all needed items. */
export function getExchangeItemNeedValue(
  tab: PubTab,
  buyType = 0,
  discount = true,
  ownedItems = getHaveItemValue(tab),
): number {
  const setting = ITEM_PRICES[tab];
  if (!setting) return 0;
  const need = getNeedItemValue(tab, buyType);
  if (ownedItems >= need) return 0;
  const senior = tab === PubTab.Senior;
  const firsts =
    senior && discount && (buyType !== 0 || !ownedItems) ? Math.max(1 - PubData.current.m_goldDayOneValue, 0) : 0;
  return missingPrice({
    // The price of a single senior draw is always that of one item, even if the player has such items.
    ...(senior && buyType === 0 ? { need: 1, held: 0 } : { need, held: ownedItems }),
    price: part(setting, 2),
    firstPrice: part(FIRST_PRICE, 2),
    firsts,
    rate: senior && buyType !== 0 ? VipData.getVipAnyTimes(TEN_DRAW_RATE) || 100 : 100,
  });
}

/** Whether the button for a draw has a red dot. Without `tab`: whether a button of any pool has one. */
export function isShowRedDot(tab?: PubTab, buyType = 0): boolean {
  if (tab === undefined) return (Object.keys(POOL_KINDS).map(Number) as PubTab[]).some(isPoolRed);
  return (
    isOpen(tab) &&
    (isFree(tab, buyType) || hasEnoughItems(tab, buyType)) &&
    (tab !== PubTab.CROSS_SERVER || isWithinCap(buyType))
  );
}

/** Whether one of the two buttons of a pool has a red dot. */
export function isPoolRed(tab: PubTab): boolean {
  return isShowRedDot(tab, 0) || isShowRedDot(tab, 1);
}

/** Whether the draw limit of the cross-server event still allows one draw (`buyType` 0) or ten draws. */
export function isWithinCap(buyType: number): boolean {
  const event = eventOf(PubTab.CROSS_SERVER);
  const cap = Number(event?.temActivityDefine.param ?? -1);
  return !!event && (cap < 0 || cap - (event.mapOtherInfo.value ?? 0) >= (buyType === 0 ? 1 : TEN));
}

/** Shows the price of a draw. The colour changes if the player has too few items. */
export function showDrawCost(
  label: UiOf<'Pub/draw_cost'> | UiOf<'Common/ObtainItem_Dialog.com_cost'>,
  tab: PubTab,
  buyType: number,
): void {
  label.getChild('icon').url = ResConfig.getUItemIconUrl(getNeedItemID(tab, buyType));
  label.getChild('title').text = `x${getNeedItemValue(tab, buyType)}`;
  label.setPage('c_color', hasEnoughItems(tab, buyType) ? 0 : 1);
}
