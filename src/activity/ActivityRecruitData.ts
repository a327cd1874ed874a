/** State of a recruit pass, which the player buys to receive recruits every day for some time. */
export class ActivityRecruitData {
  isOpen = 0;
  /** 1 when today's reward has been claimed. */
  isGetRewrad = 0;
  leftDay = 0;
  /** End of the pass in milliseconds; 0 if the player never had it. */
  invalidTime = 0;
  /**
   * Values of `isOpen` and `isGetRewrad` when the page last showed the rewards. A difference means that there are new
   * rewards to show.
   */
  oldOpen = 0;
  oldGetReward = 0;
}
