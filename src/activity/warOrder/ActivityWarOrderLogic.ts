import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { Proto, type Reply } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/RechargeLogic';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityInfo } from '../ActivityInfo';
import { firstRows } from '../activityRows';
import { getData } from '../heldActivities';
import { type Holder, type LevelRow, openAwards, rewardsBetween } from './warOrderRules';

const { API } = Proto;
/** Value of `cState` with which the reward window shows the old and the new level. */
const LEVELS_BOUGHT = 6;

/**
 * War orders: levels that players reach while the activity runs. Each level has a free reward, and more for players who
 * have bought the order.
 */
export class ActivityWarOrderLogic {
  static levelRows(activity: ActivityInfo): LevelRow[] {
    return firstRows<LevelRow>(activity).sort((a, b) => a.warlv - b.warlv);
  }

  static holderOf({ mapOtherInfo: { level = 0, isBuy = 0 }, arySelfRecord: records }: ActivityInfo): Holder {
    return { level, isBuy: !!isBuy, records };
  }

  static hasOpenAwards(activity: ActivityInfo): boolean {
    const holder = ActivityWarOrderLogic.holderOf(activity);
    return ActivityWarOrderLogic.levelRows(activity).some((row) => openAwards(row, holder).length);
  }

  /**
   * `awardId` 0 claims all rewards. Ten times the row id claims the free reward of a level, one more the paid reward.
   */
  static sendGetRwdReq(activityId: number, awardId: number): void {
    Requests.send(API.ProtoActivity_ActivityWarOrderGetRewardReq, { activityId, awardId }, { once: awardId });
  }

  static recvGetReward({ rewardStr }: Reply<'ProtoActivity_ActivityWarOrderGetRewardReq'>): void {
    showRewards(rewardStr);
  }

  static sendBuyReq(activityId: number, rechargeId: number): void {
    RechargeLogic.sendPlayerRechargeReq({ id: rechargeId, ext: String(activityId) });
  }

  static sendBuyLvReq(activityId: number, level: number): void {
    Requests.send(API.ProtoActivity_ActivityWarOrderBuyLvReq, { activityId, level }, { once: true, context: level });
  }

  /** Shows the rewards of the bought levels. The update with the new level has arrived before this reply. */
  static recvBuyLv({ activityId }: Reply<'ProtoActivity_ActivityWarOrderBuyLvReq'>): void {
    const activity = getData(activityId);
    const reqLevel = Number(Requests.answered);
    if (!activity || !reqLevel) return;
    const { level, isBuy } = ActivityWarOrderLogic.holderOf(activity);
    const rewards = ActivityWarOrderLogic.getRwdStr(activityId, level - reqLevel, level, isBuy, true);
    showRewards(splitList(rewards), { cState: LEVELS_BOUGHT, param: `${level - reqLevel},${level}` });
  }

  static getMaxLv(activityId: number): number {
    const activity = getData(activityId);
    return activity ? (ActivityWarOrderLogic.levelRows(activity).at(-1)?.warlv ?? 0) : 0;
  }

  static getRwdStr(activityId: number, from: number, to: number, withPaid: boolean, sorted = false): string {
    const activity = getData(activityId);
    return activity ? rewardsBetween(ActivityWarOrderLogic.levelRows(activity), from, to, withPaid, sorted) : '';
  }
}
