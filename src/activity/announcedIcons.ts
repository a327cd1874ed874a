import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { ANNOUNCED_IN_OWN_WINDOW, type FunctionRow } from '../core/functionTargets';
import { isInSeenList, ANNOUNCED_LIST } from '../core/seenList';
import { ActivityInfo, STATUS_WAITING } from './ActivityInfo';

/** Ids of new activities and game features whose icons have yet to fly to their places in the main interface. */
export const aryPopPanel: number[] = [];

/**
 * Queues the icons of locked game features. Each icon flies to its place in the main interface when its feature
 * opens.
 */
export function addPopActPanelFunicon(functions: readonly FunctionRow[]): void {
  for (const { id, window } of functions)
    if (window === ANNOUNCED_IN_OWN_WINDOW && !FunctionManage.inst.IsOpen(id)) queueIcon(id);
}

/**
 * Queues the icon of an announced hero event. The icon flies to its place in the main interface once for each player.
 */
export function checkPopActPanel({ activityId, status, temActivityDefine: define }: ActivityInfo): void {
  const isHeroEvent = define.openew === 1 && define.type === ActivityDefineType.GOD_HERO;
  if (isHeroEvent && status === STATUS_WAITING) queueIcon(activityId);
}

function queueIcon(id: number): void {
  const hasFlown = isInSeenList(ANNOUNCED_LIST, id);
  if (!hasFlown && !aryPopPanel.includes(id)) aryPopPanel.push(id);
}
