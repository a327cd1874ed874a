import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { Proto, type Reply } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityInfo } from '../ActivityInfo';
import { firstRows } from '../activityRows';
import { getData } from '../heldActivities';
import { type OrderProgress, type LevelRow, openAwards, rewardsBetween } from './warOrderRules';

const { API } = Proto;
/** Value of `cState` with which the reward window shows the old and the new level. */
const LEVELS_BOUGHT = 6;
/** Last argument of `getRwdStr`. */
const MILESTONES_FIRST = true;

/**
 * War orders: levels that players reach while the activity runs. Each level has a free reward, and more for players who
 * have bought the order.
 */
export class ActivityWarOrderLogic {
  /** The levels of a war order, the lowest first. */
  static levelRows(activity: ActivityInfo): LevelRow[] {
    return firstRows<LevelRow>(activity).sort((a, b) => a.warlv - b.warlv);
  }

  /** The player's progress in a war order. */
  static progressOf({ mapOtherInfo: { level = 0, isBuy = 0 }, arySelfRecord: records }: ActivityInfo): OrderProgress {
    return { level, isBuy: !!isBuy, records };
  }

  /** Whether the player can claim a reward. */
  static hasOpenAwards(activity: ActivityInfo): boolean {
    const progress = ActivityWarOrderLogic.progressOf(activity);
    return ActivityWarOrderLogic.levelRows(activity).some((row) => openAwards(row, progress).length);
  }

  /** Claims a reward. `awardId` is a `freeAward` or `paidAward`; 0 claims all rewards. */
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
    // `sendBuyLvReq` has stored the number of bought levels with the request.
    const boughtLevels = Number(Requests.answered);
    if (!activity || !boughtLevels) return;
    const { level, isBuy } = ActivityWarOrderLogic.progressOf(activity);
    const oldLevel = level - boughtLevels;
    const rewards = ActivityWarOrderLogic.getRwdStr(activityId, oldLevel, level, isBuy, MILESTONES_FIRST);
    showRewards(splitList(rewards), { cState: LEVELS_BOUGHT, param: `${oldLevel},${level}` });
  }

  static getMaxLv(activityId: number): number {
    const activity = getData(activityId);
    return activity ? (ActivityWarOrderLogic.levelRows(activity).at(-1)?.warlv ?? 0) : 0;
  }

  /** Rewards of the levels above `from` up to `to`. With `sorted`, the rewards of milestones come first. */
  static getRwdStr(activityId: number, from: number, to: number, withPaid: boolean, sorted = false): string {
    const activity = getData(activityId);
    if (!activity) return '';
    return rewardsBetween(ActivityWarOrderLogic.levelRows(activity), from, to, { withPaid, milestonesFirst: sorted });
  }
}
