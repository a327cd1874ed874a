import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { CharData } from '../player/CharData';
import { rewardCountOf } from './BuyType';
import { PubTab } from './PubTab';

// Which pools (sets of possible rewards of a draw) are open to the player. Some are open from a level on, others only
// during their event. One event limits the number of draws.

/** Limit of draws in an event that allows any number. */
const NO_LIMIT = -1;

/** Events during which a pool is open. Other pools are always open. */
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

/** Whether the player can draw from the pool: his level is high enough, and an event for the pool has begun. */
export function isOpen(tab: PubTab): boolean {
  const functions = FunctionManage.inst;
  if (!EVENTS[tab]) return FUNCTIONS[tab] !== undefined && functions.IsOpen(FUNCTIONS[tab]);
  const event = eventOf(tab);
  return !!event && functions.IsOpenEx(event.temActivityPlan.level1);
}

export function getFunctionID(tab: PubTab): number {
  return FUNCTIONS[tab] ?? 0;
}

/** Remaining draws of the cross-server event; null if their number is not limited. */
export function drawsLeft(event: ActivityInfo): number | null {
  const limit = Number(event.temActivityDefine.param ?? NO_LIMIT);
  const drawsMade = event.mapOtherInfo.value ?? 0;
  return limit < 0 ? null : Math.max(limit - drawsMade, 0);
}

/** Whether the draw limit of the cross-server event still allows one draw or ten draws. */
export function isWithinCap(buyType: number): boolean {
  const event = eventOf(PubTab.CROSS_SERVER);
  return !!event && (drawsLeft(event) ?? Infinity) >= rewardCountOf(buyType);
}
