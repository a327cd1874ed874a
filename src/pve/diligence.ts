import { ActivityLogic } from '../activity/ActivityLogic';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { openPanel } from '../core/openPanel';
import type { UiButton } from '../engine/ui/UiButton';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';

/** The button to the event that rewards diligence in a mode; hidden while it does not run. */
export function showDiligence(panel: ComponentBasis, button: UiButton): void {
  const activity = ActivityLogic.inst.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_DILIGENCE);
  button.visible = !!activity && ActivityLogic.inst.isStart(activity.activityId);
  button.offAll(panel);
  if (activity)
    button.onClick(panel, () =>
      openPanel(ActivityLogic.inst.getPanelIDByActID(activity.activityId), { defaultActID: activity.activityId }),
    );
}
