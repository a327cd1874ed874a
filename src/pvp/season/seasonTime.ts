import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';

export const seasonActivity = () => ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_CROSS_SUPREMACY);

/**
 * Shows the remaining time of the season (contest of four servers). Updates it every second, until the listeners of
 * `owner` are removed.
 */
export function showSeasonTime(owner: object, text: UiObject): void {
  const show = () => {
    const activity = seasonActivity();
    if (activity) text.text = ComFunConfig.frameTime(Math.max(0, activity.endTime - CharData.time));
  };
  GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, owner, show);
  show();
}
