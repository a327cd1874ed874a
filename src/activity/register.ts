import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { activityOffers } from './offers';
import { activityRedDots } from './redDots';

Object.assign(ManageBasis.classes, { ActivityGetBackLogic, ActivityLogic, ActivityPrivilegeLogic });
for (const [panel, worthShowing] of activityOffers) rechargeOffers.set(panel, worthShowing);
for (const [panel, wantsAttention] of activityRedDots) ActivityLogic.redDots.set(panel, wantsAttention);

addHandlers({
  ProtoActivity_ActivityGetAllActivityInfoReq: ActivityLogic.recvGetAllActivityBaseInfo,
  ProtoActivity_ActivityUpdateBaseReq: ({ activity }) => activity && ActivityLogic.updateActivityBaseInfo(activity, !!activity.selfInfo),
  ProtoActivity_ActivityGetActivityInfoReq: ActivityLogic.recvGetActivityInfo,
  ProtoActivity_ActivityUpdateItemReq: ActivityLogic.recvUpdateActivityItem,
  ProtoActivity_ActivityGetActivityRewardReq: ActivityLogic.recvGetReward,
  ProtoActivity_ActivityRecruitReq: ActivityLogic.recvRecruit,
  ProtoActivity_ActivityHolidayDropRewardReq: ActivityLogic.recvHolidayDropRewardResp,
  ProtoActivity_ActivityGetRankReq: ActivityLogic.recvRank,
  ProtoActivity_ActivityGetResultInfoReq: ActivityLogic.recvResultInfo,
});
addHooks({ ActivityLogic: () => ActivityLogic.inst });
