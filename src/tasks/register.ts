import { addHandlers, addHooks } from '../core/features';
import { MainInterface } from '../mainui/MainInterface';
import { GuideMissionLogic } from './GuideMissionLogic';
import { GuideMissionSimple } from './GuideMissionSimple';
import { GuideWeak } from './GuideWeak';

addHandlers({
  ProtoMission_MissionGetGuideMissionInfoReq: GuideMissionLogic.recvGetMissionInfo,
  ProtoMission_MissionGetGuideMissionRewardReq: GuideMissionLogic.recvGetRewards,
  ProtoMission_MissionGetTopFivePowerRewardReq: GuideMissionLogic.recvGetTopFivePowerReward,
  ProtoMission_MissionGetRecommendRewardReq: GuideMissionLogic.recvGetRecommendReward,
});
addHooks({ GuideMissionLogic, GuideWeak });

MainInterface.groupClasses[MainInterface.GROUP_MISSION] = GuideMissionSimple;
