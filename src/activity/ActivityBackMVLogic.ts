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

  static get leastMoney(): number {
    return Number(TemplateReader.getGameConfig(Setting.RETURN_PAYMENT).split(',')[2]);
  }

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

  static recvGetBackMVInfo(reply: Reply<'ProtoPlayer_PlayerDealRechargeRebateReq'>): void {
    const { type, rebateStatus, money, days, addMoney, rewards } = reply;
    const { inst } = ActivityBackMVLogic;
    inst.m_money = money;
    inst.m_days = days;
    inst.m_backMoney = addMoney;
    inst.m_status1 = 0;
    inst.m_status2 = 0;
    if (rebateStatus === NO_REBATE || rebateStatus === PAID_BACK) inst.m_status = Number(rebateStatus);
    else if (rebateStatus) {
      const [first, second] = rebateStatus.split(',').map(Number);
      const hasPaid = money > ActivityBackMVLogic.leastMoney;
      const hasCome = days >= Number(TemplateReader.getGameConfig(Setting.RETURN_DAYS).split(',')[0]);
      inst.m_status = RebateStatus.OPEN;
      inst.m_status1 = first ? CLAIMED : hasPaid ? CLAIMABLE : WAITING;
      inst.m_status2 = second ? CLAIMED : hasPaid || hasCome ? CLAIMABLE : WAITING;
    }
    if (type > 1) showRewards(rewards);
    GameEventManager.event(GameEventType.EVENT_GET_BACKMV_INFO);
  }

  static showBackMV(): boolean {
    const [from, to] = TemplateReader.getGameConfig(Setting.RETURN_WINDOW).split(',').map(Number);
    return from <= CharData.time && CharData.time <= to;
  }

  static getBackMVShowRed(): boolean {
    const { m_status1, m_status2 } = ActivityBackMVLogic.inst;
    return m_status1 === CLAIMABLE || m_status2 === CLAIMABLE;
  }
}
