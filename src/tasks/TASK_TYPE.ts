/** Tabs of the task dialog, in their order. */
export enum TASK_TYPE {
  DAILY,
  ACHIEVEMENT,
  CITYWAR,
  RMAPWAR,
  LEGION_MISSION_PERSON,
  WARORDER,
  END,
}
