/*
 * Connects the task and tutorial code to the rest of the client as a side effect of being
 * imported; it exports no values. Message handlers, hooks and HUD groups refer to classes that are
 * imported directly, while panel classes are given by name and come from modules behind
 * `import()`. The panel definitions serve twice: they are registered at run time, and the
 * declarations at the end derive the panel types from them.
 */
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { hudGroups } from '../ui/framework/hudGroups';
import { addPanels } from '../ui/framework/addPanels';
import { recvCityWarorBattleInfo, recvCityWarorBattleRank, recvCityorBattleReward } from './dailyKills';
import { FunctionMissionData } from './FunctionMissionData';
import { FunctionMissionDetailParam } from './FunctionMissionDetailParam';
import { FunctionMissionLogic } from './FunctionMissionLogic';
import { FunctionMissionSimple } from './FunctionMissionSimple';
import { GuideMissionDetailParam } from './GuideMissionDetailParam';
import { GuideMissionLogic } from './GuideMissionLogic';
import { GuideMissionSimple } from './GuideMissionSimple';
import { TaskDlgData } from './TaskDlgData';
import { TaskLogic } from './TaskLogic';
import { GuideDialogMaskData } from './tutorial/GuideDialogMaskData';
import { GuideDialogTalkData } from './tutorial/GuideDialogTalkData';
import { GuideDialogVideoData } from './tutorial/GuideDialogVideoData';
import { GuideInputNameData } from './tutorial/GuideInputNameData';
import { GuideLogic } from './tutorial/GuideLogic';
import { GuideWeak } from './tutorial/GuideWeak';

// The keys are request names, but the functions take what the server sends back: `recvGetInfo`,
// for example, gets a `MissionGetAllMissionInfoResp`. `TaskLogic.recvUpdate` handles a push in the
// same way. The methods are handed over detached from their classes, so an ordinary method among
// them can't count on `this` being its class.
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
  ProtoMission_MissionUpdateDayMissReq: recvCityWarorBattleInfo,
  ProtoMission_MissionGetDayMissRankReq: recvCityWarorBattleRank,
  ProtoMission_MissionGetDayMissRewardReq: recvCityorBattleReward,
  ProtoMission_MissionGetFunctionMissionsReq: FunctionMissionLogic.recvGetMissionInfo,
  ProtoMission_MissionGetFunctionMissionRewardReq: FunctionMissionLogic.recvGetRewards,
  ProtoPlayer_PlayerModifyNameReq: GuideLogic.recvRegisterName,
});
// `FunctionMissionData` is wrapped in a function, so `inst` is read when that function is called
// and not while this object is built.
addHooks({ GuideMissionLogic, GuideWeak, TaskLogic, FunctionMissionData: () => FunctionMissionData.inst });

const { PANELLAYER, POPUPLAYER, GUIDELAYER } = PanelManageLayer;

/**
 * `_class` must match an export of `./panels` exactly, so renaming a panel class means changing
 * both. The import sits inside a function, so this call alone doesn't load the panel code.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.LEGION_ACHIEVEMENT,
    _class: 'LegionAchievement',
    resName: ['Legion', 'Task', 'Common'],
    parentID: PanelManageLayer.PANELLAYER,
    isLegion: true,
  },
  {
    name: PanelManageIdx.TASK_DLG,
    _class: 'Task',
    resName: ['Task', 'Common', 'Head'],
    parentID: PANELLAYER,
    // A function instead of an object: each call gives a new record with default fields, so a
    // `tab` set on one record doesn't show up in another.
    record: () => new TaskDlgData(),
  },
  {
    name: PanelManageIdx.GUIDE_MISSION_DETAIL,
    _class: 'GuideMissionDetail',
    resName: ['GuideMission', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new GuideMissionDetailParam(),
  },
  {
    name: PanelManageIdx.GUIDE_MISSION_REWARDS,
    _class: 'GuideMissionRewards',
    resName: ['GuideMission', 'Common', 'Head'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.FUNCTION_MISSION_DETAIL,
    _class: 'FunctionMissionDetail',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new FunctionMissionDetailParam(),
  },
);

/**
 * Kept apart from the panels above because these classes are exported by another module, which can
 * then be loaded separately.
 */
const tutorial = addPanels(
  () => import('./tutorial/panels'),
  {
    name: PanelManageIdx.GUIDE_DIALOG_MASK,
    _class: 'GuideDialogMask',
    resName: ['Guide', 'Common'],
    parentID: GUIDELAYER,
    // Carries the target and the look of the mask for one step. `maskAlpha` is a percentage: 60
    // becomes an alpha of 0.6.
    record: () => new GuideDialogMaskData(),
  },
  {
    name: PanelManageIdx.GUIDE_DIALOG_TALK,
    _class: 'GuideDialogTalk',
    resName: ['Guide'],
    parentID: GUIDELAYER,
    record: () => new GuideDialogTalkData(),
  },
  {
    name: PanelManageIdx.GUIDE_DIALOG_VIDEO,
    _class: 'GuideDialogVideo',
    resName: ['Guide'],
    parentID: GUIDELAYER,
    record: () => new GuideDialogVideoData(),
  },
  {
    name: PanelManageIdx.GUIDE_INPUT_NAME,
    _class: 'GuideInputName',
    resName: ['Guide', 'Common'],
    parentID: GUIDELAYER,
    record: () => new GuideInputNameData(),
  },
);

// The classes themselves are stored, not instances. The keys are names of HUD groups, so they have
// to stay the same as the names used there.
hudGroups.gro_mission = GuideMissionSimple;
hudGroups.lst_mission = FunctionMissionSimple;

/**
 * Merges into the interfaces of `core/features`, so the core gets these types without naming the
 * task code. Nothing of this block exists at run time.
 */
declare module '../core/features' {
  interface MessageData {
    /** Rewards of the claimed mission, such as "3:10001:60" (type:id:count). */
    ProtoMission_MissionGetGuideMissionRewardReq: string;
  }
  // Each tuple is the argument list of an event. The labels only document the arguments, and a `?`
  // marks one that the sender may leave out.
  interface EventData {
    [GameEventType.GUIDE_MISSION_RED_UPDATE]: [calls: boolean];
    [GameEventType.GUIDE_OPEN]: [functionId: number];
    [GameEventType.GUIDE_STEP_SUCCESS]: [name?: string];
    [GameEventType.GUIDE_STEP_SUCCESSANDNEXT]: [panelId?: number];
    [GameEventType.SHOW_GUIDE_HAND]: [shown: boolean];
  }
  // An interface can extend only types whose members are known statically, so the definitions
  // passed to `addPanels` must keep their exact names and classes in their types.
  interface PanelTypes extends TypesOf<typeof panels>, TypesOf<typeof tutorial> {}
}
