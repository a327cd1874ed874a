import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';

// The two table rows that describe an activity: its plan says when the activity runs, and its definition what it is.

/** Row of the table `ActivityDefine`, which describes a kind of activity. */
export type ActivityDefineRow = RowOf<typeof TemplateReader.ACTIVITY_DEFINE>;

export interface ActivityPlanRow {
  id: number | string;
  name: string;
  level1: string;
  dailyred?: number | string;
  close_end?: number | string;
  define?: number | string;
  type?: number | string;
}

/** Table rows that describe an activity: when it runs, and what it offers. */
interface DescribingRows {
  plan?: ActivityPlanRow;
  define?: ActivityDefineRow;
}

/** Finds the rows of an activity that operators have set up. The server sends only its type. */
export function findByType(type: number): DescribingRows {
  const plan = TemplateReader.getTemplateByTextField(TemplateReader.SP_ACTIVITY_PLAN, 'type', type)[0];
  const define = TemplateReader.getTemplateByTextField(TemplateReader.ACTIVITY_DEFINE, 'type', type)[0];
  if (!plan) report(`ActivityLogic find ActivityPlan Failed! type:${type}`);
  if (!define) report(`ActivityLogic find ActivityDefine Failed! type:${type}`);
  return { plan, define };
}

/** Finds the rows of a regular activity. Its plan names the row in the table `ActivityDefine`. */
export function findByPlan(planId: number): DescribingRows {
  const plan = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, planId);
  const define = plan && TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, plan.define);
  return { plan, define };
}
