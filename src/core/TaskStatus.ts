/** Steps of a task, as they are sent to the analytics. */
export enum TaskStatus {
  ACCEPTED = '获得任务',
  COMPLETED = '完成任务',
  CLAIMED = '领取任务奖励',
}
