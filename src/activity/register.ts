import type { Reply } from '../proto/Proto';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { activityOffers } from './offers';
import { activityRedDots } from './redDots';

const classes = provide({ ActivityGetBackLogic, ActivityLogic, ActivityPrivilegeLogic });
for (const [panel, worthShowing] of activityOffers) rechargeOffers.set(panel, worthShowing);
for (const [panel, wantsAttention] of activityRedDots) ActivityLogic.redDots.set(panel, wantsAttention);

addHandlers({
  ProtoActivity_ActivityGetAllActivityInfoReq: ActivityLogic.recvGetAllActivityBaseInfo,
  ProtoActivity_ActivityUpdateBaseReq: ({ activity }) =>
    activity && ActivityLogic.updateActivityBaseInfo(activity, !!activity.selfInfo),
  ProtoActivity_ActivityGetActivityInfoReq: ActivityLogic.recvGetActivityInfo,
  ProtoActivity_ActivityUpdateItemReq: ActivityLogic.recvUpdateActivityItem,
  ProtoActivity_ActivityGetActivityRewardReq: ActivityLogic.recvGetReward,
  ProtoActivity_ActivityRecruitReq: ActivityLogic.recvRecruit,
  ProtoActivity_ActivityPrivilegeInfoReq: ActivityPrivilegeLogic.recvGetInfo,
  ProtoActivity_ActivityPrivilegeReceiveReq: ActivityPrivilegeLogic.recvGetReward,
  ProtoActivity_ActivityFreeGloryPrivilegeReq: ActivityPrivilegeLogic.recvFreeGloryPrivilege,
  ProtoActivity_ActivityHolidayDropRewardReq: ActivityLogic.recvHolidayDropRewardResp,
  ProtoActivity_ActivityChangeHeroReq: ActivityLogic.recvActivityChangeHero,
  ProtoActivity_ActivitySynthesisItemReq: ActivityLogic.recvSynthesisItem,
  ProtoActivity_ActivityStoleHeroReq: ActivityLogic.recvStoleHero,
  ProtoActivity_ActivityGetRankReq: ActivityLogic.recvRank,
  ProtoActivity_ActivitySearchRankReq: ActivityLogic.recvRankSearch,
  ProtoActivity_ActivityMinisterRankReq: ActivityLogic.recvRankMinister,
  ProtoActivity_ActivitySearchMinisterRankReq: ActivityLogic.recvRankSearchMinister,
  ProtoActivity_ActivityGetRankLogReq: ActivityLogic.recvRankLog,
  ProtoActivity_ActivityGetResultInfoReq: ActivityLogic.recvResultInfo,
});
addHooks({ ActivityLogic: () => ActivityLogic.inst, ActivityPrivilegeLogic: () => ActivityPrivilegeLogic.inst });

declare module '../core/features' {
  interface EventData {
    [GameEventType.ACTIVITY_BUY_STATE_UPDATE]: [activityId: number];
    [GameEventType.ACTIVITY_LIMITED_TIME_GIFT_REWARD]: [activityId: number];
    [GameEventType.ACTIVITY_RANK]: [reply: Reply<'ProtoActivity_ActivityGetRankReq'>];
    [GameEventType.ACTIVITY_RANKLOG]: [activityId: number];
    [GameEventType.ACTIVITY_RANK_MINISTER]: [reply: Reply<'ProtoActivity_ActivityMinisterRankReq'>];
    [GameEventType.ACTIVITY_RANK_MINISTER_SEARCH]: [reply: Reply<'ProtoActivity_ActivitySearchMinisterRankReq'>];
    [GameEventType.ACTIVITY_RANK_SEARCH]: [reply: Reply<'ProtoActivity_ActivitySearchRankReq'>];
    [GameEventType.ACTIVITY_RECRUIT]: [drawn: { activityId: number; strIdx: string }];
    [GameEventType.ACTIVITY_RESULTINFO_UPDATE]: [changed: { activityId: number }];
    [GameEventType.ACTIVITY_TREASURE_UPDATE]: [changed: { mapId: number }];
    [GameEventType.ACTIVITY_UPDATE]: [changed?: { activityId: number }];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
}
