/** What becomes of a task, as the analytics name it. */
export enum TaskStatus {
  ACCEPTED = '获得任务',
  COMPLETED = '完成任务',
  CLAIMED = '领取任务奖励',
}
