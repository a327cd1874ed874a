import { ActivityDefineType } from '../core/ActivityDefineType';
import { ManageBasis } from '../core/ManageBasis';
import { type ActivityInfo, STATUS_RUNNING } from './ActivityInfo';

/** The announced and running activities, by activity id. */
export const activities = new Map<number, ActivityInfo>();

/** All announced and running activities, sorted by activity id. */
export function allActivities(): ActivityInfo[] {
  return [...activities.values()].sort((a, b) => a.activityId - b.activityId);
}

export function getData(activityId: number | string): ActivityInfo | null {
  return activities.get(Number(activityId)) ?? null;
}

export function getDataByPanelID(panelId: number | string): ActivityInfo | null {
  return findActivity((activity) => activity.panel === Number(panelId));
}

export function getDataByDefineID(defineId: number | string): ActivityInfo | null {
  return findActivity((activity) => activity.temActivityDefine.id === Number(defineId));
}

export function getDataByDefineType(type: number): ActivityInfo | null {
  return findActivity((activity) => activity.temActivityDefine.type === type);
}

export function getDataByPlanID(planId: number | string): ActivityInfo | null {
  return findActivity((activity) => activity.planId === Number(planId));
}

export function getAryActByDefine(type: number): ActivityInfo[] {
  return allActivities().filter((activity) => activity.temActivityDefine?.type === type);
}

export function getCountByDefineType(type: number): number {
  return getAryActByDefine(type).length;
}

/**
 * Type of the activity in which legions compete for the dynasty. In a cross-server season, servers compete instead, and
 * the activity has another type.
 */
export function getDynastyActivityType(): ActivityDefineType {
  return ManageBasis.CrossServerLogic?.isCrossService() ? ActivityDefineType.CROSSSERVICE : ActivityDefineType.DYNASTY;
}

/** Finds an activity. If several match, a running one is preferred. */
function findActivity(isWanted: (activity: ActivityInfo) => boolean): ActivityInfo | null {
  const matches = allActivities().filter((activity) => !!activity.temActivityDefine && isWanted(activity));
  return matches.find(({ status }) => status === STATUS_RUNNING) ?? matches[0] ?? null;
}
