/*
 * Holds the activities in one map by id and answers lookups on it. Except for `getData`, lookups
 * of a single activity go through `find`, which searches in id order and skips activities without
 * a define, so the tests passed to it can read the define unchecked. Results are the held objects
 * themselves, not copies.
 */
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ManageBasis } from '../core/ManageBasis';
import { type ActivityInfo, STATUS_RUNNING } from './ActivityInfo';

/** The activities that the client knows. */
export class ActivityHeld {
  m_mapAcivity = new Map<number, ActivityInfo>();

  /** By rising id. */
  protected get all(): ActivityInfo[] {
    return [...this.m_mapAcivity.values()].sort((a, b) => a.activityId - b.activityId);
  }

  /** Of several, one that runs. */
  private find(test: (activity: ActivityInfo) => boolean): ActivityInfo | null {
    const found = this.all.filter((activity) => !!activity.temActivityDefine && test(activity));
    // If 3 is waiting while 5 and 8 run, the result is 5; if none runs, it is 3, the lowest id.
    return found.find(({ status }) => status === STATUS_RUNNING) ?? found[0] ?? null;
  }

  getData(activityId: number | string): ActivityInfo | null {
    // Keys are numbers, so a string id such as "12" must be converted or the map would miss it.
    return this.m_mapAcivity.get(Number(activityId)) ?? null;
  }

  getDataByPanelID(panelId: number | string): ActivityInfo | null {
    return this.find((activity) => activity.panel === Number(panelId));
  }

  getDataByDefineID(defineId: number | string): ActivityInfo | null {
    return this.find((activity) => Number(activity.temActivityDefine.id) === Number(defineId));
  }

  getDataByDefineType(type: number): ActivityInfo | null {
    return this.find((activity) => Number(activity.temActivityDefine.type) === type);
  }

  getDataByPlanID(planId: number | string): ActivityInfo | null {
    return this.find((activity) => activity.planId === Number(planId));
  }

  getAryActByDefine(type: number): ActivityInfo[] {
    // Without a define the type becomes NaN, which equals nothing, so such activities drop out.
    return this.all.filter((activity) => Number(activity.temActivityDefine?.type) === type);
  }

  getCountByDefineType(type: number): number {
    return this.getAryActByDefine(type).length;
  }

  /** In a cross-server season the dynasty is fought between servers. */
  getDynastyActivityType(): ActivityDefineType {
    return ManageBasis.CrossServerLogic?.isCrossService()
      ? ActivityDefineType.CROSSSERVICE
      : ActivityDefineType.DYNASTY;
  }

  /** Whether a row that the server sends is kept. */
  isAddMapItem(activity: ActivityInfo, rowId: number): boolean {
    return !!activity && rowId > 0;
  }
}
