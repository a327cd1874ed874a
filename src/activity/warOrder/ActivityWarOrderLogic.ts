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
/** The reward screen tells of two levels. */
const LEVELS_BOUGHT = 6;

/** Levels of a season, each with a free reward and more for those who hold the order. */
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

  /** 0 claims all, 10 × row the free reward, and one more the bought one. */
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

  /** The new level has arrived before. */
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
