import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';

/**
 * Values of `rebateStatus` that mean "no rebate" and "rebate paid". With any other value, `rebateStatus` holds the
 * flags of the two rewards.
 */
const NO_REBATE = '-1';
const PAID_BACK = '1';

/** Value of `type` in a request for the status. Higher values claim a reward. */
const GET_STATUS = 1;

export enum RebateStatus {
  NONE = -1,
  PAID_BACK = 1,
  /** The rebate is open: `m_status1` and `m_status2` hold the states of its two rewards. */
  OPEN = 2,
}

/** Recharge rebate for players who have come back to the game. */
export class ActivityBackMVLogic {
  private static _inst: ActivityBackMVLogic | null = null;

  static get inst(): ActivityBackMVLogic {
    return (ActivityBackMVLogic._inst ??= new ActivityBackMVLogic());
  }

  m_status = RebateStatus.NONE;
  m_money = 0;
  m_days = 0;
  m_backMoney = 0;
  /** States of the two rewards: 0 locked, 1 can be claimed, 2 claimed. */
  m_status1 = WAITING;
  m_status2 = WAITING;

  static clearData(): void {
    ActivityBackMVLogic._inst = null;
  }

  /** The player must pay more than this amount. The setting contains the amount as third field. */
  static get leastMoney(): number {
    return Number(TemplateReader.getGameConfig(Setting.RETURN_PAYMENT).split(',')[2]);
  }

  /** The setting is "days of login,reward". */
  static get secondReward(): string {
    return TemplateReader.getGameConfig(Setting.RETURN_DAYS).split(',')[1];
  }

  static get end(): number {
    return Number(TemplateReader.getGameConfig(Setting.RETURN_WINDOW).split(',')[1]);
  }

  /** `type` 1 requests the status; 2 and 3 claim the first and the second reward. */
  static sendGetyBackMVInfo(type = 0): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerDealRechargeRebateReq, { type }, { once: type });
  }

  /** Receives the state of the rebate, and after a claim also the reward. */
  static recvGetBackMVInfo(reply: Reply<'ProtoPlayer_PlayerDealRechargeRebateReq'>): void {
    const { type, rebateStatus, money, days, addMoney, rewards } = reply;
    const { inst } = ActivityBackMVLogic;
    inst.m_money = money;
    inst.m_days = days;
    inst.m_backMoney = addMoney;
    inst.storeStatus(rebateStatus);
    const isClaim = type > GET_STATUS;
    if (isClaim) showRewards(rewards);
    GameEventManager.event(GameEventType.EVENT_GET_BACKMV_INFO);
  }

  /** Stores the state of the rebate and of its two rewards. They can be claimed only while the rebate is open. */
  private storeStatus(rebateStatus: string): void {
    this.m_status1 = WAITING;
    this.m_status2 = WAITING;
    // A reply without a status leaves `m_status` as it was.
    if (!rebateStatus) return;
    const isRebateOpen = rebateStatus !== NO_REBATE && rebateStatus !== PAID_BACK;
    if (isRebateOpen) this.openRebate(rebateStatus);
    else this.m_status = Number(rebateStatus);
  }

  /**
   * Sets the states of both rewards. Both are for players who have paid enough since their return. The second one is
   * also for players who have logged in on enough days. `claimFlags` is "first,second", with 1 for a claimed reward.
   */
  private openRebate(claimFlags: string): void {
    const [isFirstClaimed, isSecondClaimed] = claimFlags.split(',').map((flag) => !!Number(flag));
    const hasPaidEnough = this.m_money > ActivityBackMVLogic.leastMoney;
    const [requiredDays] = TemplateReader.getGameConfig(Setting.RETURN_DAYS).split(',');
    const hasLoggedInEnough = this.m_days >= Number(requiredDays);
    this.m_status = RebateStatus.OPEN;
    this.m_status1 = rewardStatus(isFirstClaimed, hasPaidEnough);
    this.m_status2 = rewardStatus(isSecondClaimed, hasPaidEnough || hasLoggedInEnough);
  }

  /** Whether the event is running now. */
  static showBackMV(): boolean {
    const [start, end] = TemplateReader.getGameConfig(Setting.RETURN_WINDOW).split(',').map(Number);
    return start <= CharData.time && CharData.time <= end;
  }

  static getBackMVShowRed(): boolean {
    const { m_status1, m_status2 } = ActivityBackMVLogic.inst;
    return m_status1 === CLAIMABLE || m_status2 === CLAIMABLE;
  }
}

function rewardStatus(isClaimed: boolean, isEarned: boolean): number {
  if (isClaimed) return CLAIMED;
  return isEarned ? CLAIMABLE : WAITING;
}
