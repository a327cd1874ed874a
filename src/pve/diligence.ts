/*
 * Sets up a panel's button for the diligence activity: whether it shows, what a tap opens and when
 * its red dot lights. The activity data is looked up once per call, while the dot is computed
 * again on each cultivate event.
 */
import { getTypeRed } from '../activity/diligenceTracks';
import type { CULTIVATE_ID } from '../activity/ActivityCultivateLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import type { UiButton } from '../engine/ui/UiButton';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';

/**
 * Prepares the button that opens the diligence rewards of a mode. The button is hidden while the diligence activity is
 * not running.
 */
export function showDiligence(panel: ComponentBasis, button: UiButton, tab: CULTIVATE_ID): void {
  const activity = ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_DILIGENCE);
  button.visible =
    !!activity && ActivityLogic.inst.isStart(activity.activityId) && isOpen(FunctionManageIdx.ACTIVITY_CULTIVATE);
  // Removes the handlers of an earlier call, so that one tap doesn't open the panel twice. This
  // comes before the return, so a button without an activity loses its old handler too.
  button.offAll(panel);
  if (!activity) return;
  const { activityId: defaultActID } = activity;
  button.onClick(panel, () => openPanel(ActivityLogic.inst.getPanelIDByActID(defaultActID), { defaultActID, tab }));
  // Keeps `tab`, so the same function serves the first drawing and both events.
  const showDot = () => button.showRedPoint(getTypeRed(tab));
  showDot();
  for (const type of [GameEventType.CULTIVATE_INIT, GameEventType.CULTIVATE_UPDATE])
    GameEventManager.on(type, panel, showDot);
}
