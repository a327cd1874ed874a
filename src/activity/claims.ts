import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { contentOf, rememberClaim } from './grantedRewards';
import { getData } from './heldActivities';

const { API } = Proto;

/** A purchase that is reported to the analytics when its reply arrives. */
interface Purchase {
  ss_actId: number;
  ss_costInfo: string;
  ss_getInfo: string;
  ss_numBuy: number;
}

/**
 * Claims or buys a row. `reward` and `cost` are those of a single purchase. Some purchases are reported to the
 * analytics when the reply arrives.
 */
export function sendGetReward(activityId: number, awardId: number, reward = '', cost = '', count = 1): void {
  const activity = getData(activityId);
  // The reply contains only the new progress, so remember what was requested.
  if (activity) rememberClaim(activity, awardId, reward, count);
  const isReported =
    activity?.panel === PanelManageIdx.ACTIVITY_THREE_DAY_TARGET ||
    Number(activity?.temActivityDefine?.type) === ActivityDefineType.HERORECUIT;
  const purchase: Purchase | undefined = isReported
    ? { ss_actId: activityId, ss_costInfo: cost, ss_getInfo: reward, ss_numBuy: count }
    : undefined;
  Requests.send(
    API.ProtoActivity_ActivityGetActivityRewardReq,
    { activityId, awardId },
    { once: `${activityId}:${awardId}`, context: purchase },
  );
}

/** Reports a purchase to the analytics. The reward itself arrives with the activity's new progress. */
export function recvGetReward(reply: Reply<'ProtoActivity_ActivityGetActivityRewardReq'>): void {
  GameEventManager.eventMsg(API.ProtoActivity_ActivityGetActivityRewardReq, reply);
  // `sendGetReward` has stored this with its request, if the purchase must be reported.
  const purchase = Requests.answered as Purchase | undefined;
  const activity = purchase?.ss_costInfo ? getData(purchase.ss_actId) : null;
  if (!purchase || !activity) return;
  ManageBasis.DataStatistics.ShopUpload(
    activity.temActivityPlan.name,
    `plan: ${activity.planId}`,
    reportedItems(purchase.ss_costInfo, purchase.ss_numBuy),
    reportedItems(purchase.ss_getInfo, purchase.ss_numBuy),
  );
}

/** The items of a reward or a price ("type:id:count,…") for `times` purchases, as the analytics expect them. */
function reportedItems(text: string, times: number) {
  return splitList(text).map((entry) => {
    const [type, id, num] = entry.split(':').map(Number);
    return { type, id, num: num * times, name: itemName(id), after_num: CharData.getResValue(id) };
  });
}

/** `awardId` is ten times the row id, plus 1 for the second reward of the row. 0 claims everything. */
export function sendGetLateLogReward(activityId: number, awardId: number): void {
  Requests.send(
    API.ProtoActivity_ActivityLateLoginRewardReq,
    { activityId, awardId },
    { once: `${activityId}:${awardId}` },
  );
}

export function sendExchangeReq(activityId: number, id: number, num = 1): void {
  const activity = getData(activityId);
  if (activity) rememberClaim(activity, id, contentOf(activity, id), num);
  Requests.send(API.ProtoActivity_ActivityExchangeReq, { activityId, id, num }, { once: `${activityId}:${id}` });
}
