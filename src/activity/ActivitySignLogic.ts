import { SecondClaim, ONCE_ONLY_ITEM, DAYS_PER_CYCLE } from './signRules';
import { boxes, rowsOfCycle } from './signCycle';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { isOpen } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { itemRow } from '../items/itemRow';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

const { API } = Proto;
/** Values until the server has sent the sign-in data: signed in, and nothing to claim. */
const UNKNOWN = { m_signValue: 30, m_isSign: true, m_signBoxID: 0, m_rechargeState: 0 };

/**
 * The player signs in once a day for a reward. The days are in cycles of seven: day 10 is the third day of the second
 * cycle. After a recharge, the player can claim the reward of the day a second time. For the total number of days there
 * are reward boxes, which he claims one after another.
 *
 * The server sends the state after a login and when a new day begins. `ACTIVITY_SIGN_UPDATE` makes the page show each
 * change.
 */
export class ActivitySignLogic {
  static readonly MAX_SIGN_CYCLE = DAYS_PER_CYCLE;
  private static _inst: ActivitySignLogic | null = null;

  static get inst(): ActivitySignLogic {
    return (ActivitySignLogic._inst ??= new ActivitySignLogic());
  }

  /** Whether the page may still open automatically in this login. */
  m_isPopPanel = true;
  /** Total number of days on which the player has signed in. */
  m_signValue = UNKNOWN.m_signValue;
  /** Whether the player has signed in today. */
  m_isSign = UNKNOWN.m_isSign;
  /** Number of sign-in days that were required for the reward box that the player claimed last. */
  m_signBoxID = 0;
  /** `SecondClaim`: whether the player can claim today's reward a second time. */
  m_rechargeState = 0;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, ActivitySignLogic, ActivitySignLogic.everyDayReset);
    Object.assign(ActivitySignLogic.inst, UNKNOWN);
  }

  static clearData(): void {
    Object.assign(ActivitySignLogic.inst, UNKNOWN, { m_isPopPanel: true });
    GameEventManager.offAllCaller(ActivitySignLogic);
  }

  /** A new day has begun: the player can sign in again. */
  static everyDayReset(): void {
    ActivitySignLogic.sendGetSignInfo();
    GameEventManager.event(GameEventType.ACTIVITY_SIGN_UPDATE);
  }

  static sendGetSignInfo(): void {
    Requests.send(API.ProtoWorldBoss_SignInInfoReq);
  }

  /** Receives whether the player has signed in today, and his claims. */
  static recvGetSignInfo(reply: Reply<'ProtoWorldBoss_SignInInfoReq'>): void {
    Object.assign(ActivitySignLogic.inst, {
      m_isSign: reply.whetherSignIn !== 0,
      m_signValue: num(reply.addUpSignInCount),
      m_signBoxID: reply.rewardId,
      m_rechargeState: reply.rechargeState,
    });
    GameEventManager.event(GameEventType.ACTIVITY_SIGN_UPDATE);
    GameEventManager.eventMsg(API.ProtoWorldBoss_SignInInfoReq, reply);
  }

  /** Signs in for today. After a recharge, claims today's reward again. */
  static sendSign(): void {
    Requests.send(API.ProtoWorldBoss_SignInReq, {}, { once: true });
  }

  /** Shows the reward of the day, after the player has signed in or claimed the reward again. */
  static recvSign({ addUpSignInCount, rechargeState }: Reply<'ProtoWorldBoss_SignInReq'>): void {
    const { inst } = ActivitySignLogic;
    inst.m_isSign = true;
    inst.m_signValue = num(addUpSignInCount);
    inst.m_rechargeState = rechargeState;
    GameEventManager.event(GameEventType.ACTIVITY_SIGN_UPDATE);
    const dayInCycle = (inst.m_signValue - 1) % ActivitySignLogic.MAX_SIGN_CYCLE;
    showRewards(rowsOfCycle(inst)[dayInCycle]?.rewards ?? '');
  }

  /** Claims the next reward box. The boxes are for signing in on many days. */
  static sendGetSignBox(): void {
    Requests.send(API.ProtoWorldBoss_SignInAddRewardReq, {}, { once: true });
  }

  static recvGetSignBox({ rewardId }: Reply<'ProtoWorldBoss_SignInAddRewardReq'>): void {
    ActivitySignLogic.inst.m_signBoxID = rewardId;
    GameEventManager.event(GameEventType.ACTIVITY_SIGN_UPDATE);
    showRewards(boxes().find(({ times }) => times === rewardId)?.rewards ?? '');
  }

  /** Whether the player can sign in, claim today's reward again or claim a reward box. */
  static isShowRedDot(): boolean {
    const { m_isSign, m_rechargeState, m_signValue, m_signBoxID } = ActivitySignLogic.inst;
    const canClaimBox = boxes().some(({ times }) => times <= m_signValue && times > m_signBoxID);
    return !m_isSign || m_rechargeState === SecondClaim.NOW || canClaimBox;
  }

  /** Whether the page should open automatically after a login. */
  get wantsAttention(): boolean {
    return this.m_isPopPanel && !this.m_isSign && isOpen(FunctionManageIdx.ACTIVITY_SIGN);
  }

  /** Whether a day's reward, "type:id:count,…", can be claimed again after a recharge. */
  static checkItemCanAgain(rewards: string): boolean {
    return splitList(rewards).every((reward) => {
      const [, id] = reward.split(':');
      return itemRow(id)?.type !== ONCE_ONLY_ITEM;
    });
  }
}
