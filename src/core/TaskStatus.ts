/** States of a task, in the words that the analytics service expects. */
export enum TaskStatus {
  ACCEPTED = '获得任务',
  COMPLETED = '完成任务',
  CLAIMED = '领取任务奖励',
}
