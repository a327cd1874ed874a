import { TemplateReader } from '../../core/TemplateReader';
import { ActivityInfo } from '../ActivityInfo';
import { activities } from '../heldActivities';

/**
 * Adds a running activity to the store. `planId` is its row in the table `ActivityPlan`, and also becomes its activity
 * id.
 */
export function runActivity(planId: number, fields: object = {}): ActivityInfo {
  const plan = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, planId)!;
  const activity = Object.assign(new ActivityInfo(), {
    activityId: planId,
    status: 1,
    temActivityPlan: plan,
    temActivityDefine: TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, plan.define)!,
    ...fields,
  });
  activities.set(planId, activity);
  return activity;
}
