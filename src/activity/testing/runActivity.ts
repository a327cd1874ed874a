import { TemplateReader } from '../../core/TemplateReader';
import { ActivityInfo } from '../ActivityInfo';
import { activities } from '../heldActivities';

/** An activity of that plan runs, under the plan's own number. */
export function runActivity(planId: number, told: object = {}): ActivityInfo {
  const plan = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, planId)!;
  const activity = Object.assign(new ActivityInfo(), {
    activityId: planId,
    status: 1,
    temActivityPlan: plan,
    temActivityDefine: TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, plan.define)!,
    ...told,
  });
  activities.set(planId, activity);
  return activity;
}
