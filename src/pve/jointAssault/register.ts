/*
 * Importing this module plugs the joint assaults into the game: its top-level calls register the
 * windows, the handlers for messages from the server, and entries in the maps for instances, shop
 * progress and interior modes. Those entries hold functions rather than values, so attempts and
 * progress are looked up on each call and not fixed at import.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks, provide } from '../../core/features';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { byAttempts, interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { InstanceDWLogic } from './InstanceDWLogic';
import { InstanceDWPasswordParam } from './InstanceDWPasswordParam';
import { InstanceDWTeamListData } from './InstanceDWTeamListData';
import { common, page, popup } from '../panelKinds';

const classes = provide({ InstanceDWLogic });
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_DW,
    _class: 'InstanceDW',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_DW,
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM,
    _class: 'InstanceDWTeam',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_DW,
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_LIST,
    _class: 'InstanceDWTeamList',
    ...popup,
    // A factory rather than a shared object, so each call yields a fresh record.
    record: () => new InstanceDWTeamListData(),
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD,
    _class: 'InstanceDWPassword',
    ...common,
    record: () => new InstanceDWPasswordParam(),
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_XIEZHU,
    _class: 'InstanceDWXiezhu',
    ...popup,
  },
);

// Handlers are keyed by the name of the request whose reply they take. Fetching a room, creating
// one and searching for an assistant share `recvRoom`. The methods are passed unbound, so they
// cannot count on `this` being the class.
addHandlers({
  ProtoOrganize_OrganizeGetMainInfoReq: InstanceDWLogic.recvGetInfo,
  ProtoOrganize_OrganizeGetInfoReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeCreateRoomReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeSearchAssistPlayerReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeJoinRoomReq: InstanceDWLogic.recvAddRoom,
  ProtoOrganize_OrganizeQuitRoomReq: InstanceDWLogic.recvExitRoom,
  ProtoOrganize_OrganizeGetTabulationInfoReq: InstanceDWLogic.recvGetRoomList,
  ProtoOrganize_OrganizeModifyPasswordReq: InstanceDWLogic.recvPassword,
  ProtoOrganize_OrganizePopupReq: InstanceDWLogic.recvIsShowTips,
  ProtoOrganize_OrganizeGetAssistInstIdInfoReq: InstanceDWLogic.recvAssists,
});
addHooks({ InstanceDWLogic: () => InstanceDWLogic.inst });
instanceEntries.set(FunctionManageIdx.INSTANCE_DW, {
  attemptsLeft: InstanceDWLogic.getSurplusCount,
  // Either reason is enough: with 0 attempts left, the dot still shows while the challenge tasks
  // have one.
  hasRedDot: () =>
    InstanceDWLogic.getSurplusCount() > 0 || ChallengeTaskData.inst.isShowRedP(FunctionManageIdx.INSTANCE_DW),
});
// `passID` is the highest fortress won. Before `m_data` has arrived, progress counts as 0.
shopProgress.set(GameDataConfig.SHOP_TYPE_FB_DW, () => InstanceDWLogic.inst.m_data?.passID ?? 0);
interiorModes.set(
  FBInteriorID.ZDFB,
  byAttempts(BattleType.COMBAT_TYPE_FB_DW, {
    // Needs at least one victory: a `passID` of 3 gives true and stage 3, while 0 or absent data
    // gives false and stage 0.
    canSweep: () => !!InstanceDWLogic.inst.m_data?.passID,
    stage: () => InstanceDWLogic.inst.m_data?.passID ?? 0,
    isStageFixed: true,
  }),
);

/**
 * Merges the types of the classes and panels registered above into the shared interfaces. It has
 * no effect at run time.
 */
declare module '../../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
