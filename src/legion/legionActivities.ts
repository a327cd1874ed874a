import { ManageBasis } from '../core/ManageBasis';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';

// Activities that depend on the player's legion, and are reloaded when he joins or leaves one.

const LEGION_ACTIVITIES_SETTING = 930007;

/** Reloads the activities that give bonuses in a season. */
export function reloadSeasonActivities(): void {
  // Entries of the setting have the form "number_scope_…_…_activity".
  const plans = splitList(TemplateReader.getGameConfig(Setting.BONUSES)).flatMap((bonus) => {
    const [, scope, , , activity] = bonus.split('_');
    return scope === 'cross' && activity ? [activity] : [];
  });
  reloadActivities(plans);
}

/** Reloads the activities in which only members of a legion can take part. */
export function reloadLegionActivities(): void {
  reloadActivities(splitList(TemplateReader.getGameConfig(LEGION_ACTIVITIES_SETTING)));
}

function reloadActivities(plans: string[]): void {
  for (const plan of plans) {
    const activity = ManageBasis.ActivityLogic.getDataByPlanID(plan);
    if (activity) ManageBasis.classes.ActivityLogic.sendGetActivityUpdateResultInfo(activity.activityId);
  }
}
