/** A pass that brings recruits every day. */
export class ActivityRecruitData {
  isOpen = 0;
  /** 1: today's reward is taken. */
  isGetRewrad = 0;
  leftDay = 0;
  /** Milliseconds; 0 when it never ran. */
  invalidTime = 0;
  /** What the page has shown already. */
  oldOpen = 0;
  oldGetReward = 0;
}
