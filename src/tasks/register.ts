import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { MainInterface } from '../mainui/MainInterface';
import { PanelManage } from '../ui/framework/PanelManage';
import { GuideMissionLogic } from './GuideMissionLogic';
import { GuideMissionSimple } from './GuideMissionSimple';
import { GuideWeak } from './GuideWeak';
import { Task } from './Task';
import { TaskDlgData } from './TaskDlgData';
import { TaskLogic } from './TaskLogic';

addHandlers({
  ProtoMission_MissionGetGuideMissionInfoReq: GuideMissionLogic.recvGetMissionInfo,
  ProtoMission_MissionGetGuideMissionRewardReq: GuideMissionLogic.recvGetRewards,
  ProtoMission_MissionGetTopFivePowerRewardReq: GuideMissionLogic.recvGetTopFivePowerReward,
  ProtoMission_MissionGetRecommendRewardReq: GuideMissionLogic.recvGetRecommendReward,
  ProtoMission_MissionGetAllMissionInfoReq: TaskLogic.recvGetInfo,
  ProtoMission_MissionUpdateReq: TaskLogic.recvUpdate,
  ProtoMission_MissionAcqMissionRewardReq: TaskLogic.recvReward,
  ProtoMission_MissionGetActiveNumRewardReq: TaskLogic.recvActiveReward,
  ProtoMission_MissionAcqServerMissionRewardReq: TaskLogic.recvServerMissionReward,
  ProtoMission_MissionAcqServerMissionChapterRewardReq: TaskLogic.recvChapterReward,
  ProtoMission_MissionUpdateDayMissReq: TaskLogic.recvCityWarorBattleInfo,
  ProtoMission_MissionGetDayMissRankReq: TaskLogic.recvCityWarorBattleRank,
  ProtoMission_MissionGetDayMissRewardReq: TaskLogic.recvCityorBattleReward,
});
addHooks({ GuideMissionLogic, GuideWeak, TaskLogic });

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.TASK_DLG, className: 'Task', _class: Task, resName: ['Task', 'Common', 'Head'], parentID: PanelManageLayer.PANELLAYER, record: () => new TaskDlgData() },
);

MainInterface.groupClasses[MainInterface.GROUP_MISSION] = GuideMissionSimple;
