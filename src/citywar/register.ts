/*
 * Connects the city war and troop group code to the rest of the game when this module is loaded.
 * It hands over classes, reply handlers, hooks and window descriptions through `provide`,
 * `addHandlers`, `addHooks` and `addPanels`, which other features can use in the same way. The
 * logic classes and the window records are imported directly, whereas the window classes come
 * through a dynamic import. The declarations at the end add no code: they derive types from the
 * values registered above, so that both stay in step.
 */
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { CommonGroupDispatchParam } from './CommonGroupDispatchParam';
import { MainForceParam } from './MainForceParam';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';
import { startSim } from './war/startSim';
import {
  ForceAutoChooseLegionData,
  ForceAutoCityWarData,
  ForceAutoLogData,
  ForceAutoSendData,
} from './auto/autoRecords';
import {
  CityWarDialogData,
  CityWarGroupsData,
  CityWarInfoData,
  CityWarResultData,
  CityWarSkillInfoData,
} from './war/warRecords';

/**
 * `CityWarSim` is a plain object with one function, not a class, so users reach the simulation as
 * `CityWarSim.initSim` without importing `startSim`. The result is kept because `FeatureClasses`
 * below takes its type from it.
 */
const classes = provide({ CityWarLogic, CityWarSim: { initSim: startSim } });

// Each key is the name of a request, and its value is the method that handles the message of that
// name. The methods are read when this call runs, so replacing one on its class later does not
// change the handler registered here. `recvAutoCitySetResp` serves two requests,
// `GroupsAutoCitySetReq` and `GroupsAutoQHSetReq`, so a change to it affects both kinds of
// automatic dispatch.
addHandlers({
  ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsReq,
  ProtoGroups_GroupsUpdateGroupsReq: PlayerGroupsLogic.recvGroupsUpdateGroupsReq,
  ProtoGroups_GroupsAddGroupReq: PlayerGroupsLogic.recvGroupsAddGroupReq,
  ProtoGroups_GroupsDismissGroupsReq: PlayerGroupsLogic.recvGroupsDismissGroupsReq,
  ProtoGroups_GroupsResetGroupsStatusReq: PlayerGroupsLogic.recvGroupsStatusResp,
  ProtoGroups_GroupsMaxTimesReq: PlayerGroupsLogic.recvMaxTimesResp,
  ProtoGroups_GroupsGetHeroInfoReq: PlayerGroupsLogic.recvGroupsGetHeroInfo,
  ProtoGroups_GroupsUpdateShowPhantomBodyReq: PlayerGroupsLogic.recvUpdatePhantomId,
  ProtoGroups_GroupsSetBackReq: PlayerGroupsLogic.recvRecallCityWarIng,
  ProtoGroups_GroupsCityDefNumCheckReq: PlayerGroupsLogic.recvCityDefNumCheck,
  ProtoGroups_GroupsAutoCitySetReq: PlayerGroupsLogic.recvAutoCitySetResp,
  ProtoGroups_GroupsAutoQHSetReq: PlayerGroupsLogic.recvAutoCitySetResp,
  ProtoGroups_GroupsCancelAutoGroupsReq: PlayerGroupsLogic.recvCancelAutoGroupsResp,
  ProtoGroups_GroupsRecallQHMarchReq: PlayerGroupsLogic.recvRecallQHMarchResp,
  ProtoGroups_GroupsReceiveAutoGroupAwardReq: PlayerGroupsLogic.recvReceiveAutoGroupAwardResp,
  ProtoGroups_GroupsUpdateAutoInfoReq: PlayerGroupsLogic.recvUpdateAutoInfoResp,
  ProtoGroups_GroupsAddAutoLogReq: PlayerGroupsLogic.recvAddAutoLogResp,
  ProtoCityWar_CityWarGetPlayerDispatchGroupReq: CityWarLogic.recvPlayerDispatchGroup,
  ProtoCityWar_CityWarRetreatSingleGroupReq: CityWarLogic.retreatSingleGroupResp,
  ProtoCityWar_CityWarEnterReq: CityWarLogic.enterResp,
  ProtoCityWar_CityWarDispatchGroupReq: CityWarLogic.dispatchGroupResp,
  ProtoCityWar_CityWarGetHeroStateReq: CityWarLogic.recvHeroState,
  ProtoCityWar_CityWarArmyListReq: CityWarLogic.recvArmyList,
  ProtoCityWar_CityWarGetOneCityInfoReq: CityWarLogic.recvOneCityInfo,
  ProtoCityWar_CityWarGetMinNumReq: CityWarLogic.recvMinNum,
  ProtoCityWar_CityWarAtkNpcRankReq: CityWarLogic.recvAtkNpcRank,
  ProtoCityWar_CityWarBroadGroupAddReq: CityWarLogic.broadGroupAddResp,
  ProtoCityWar_CityWarBroadGroupNumReq: CityWarLogic.broadGroupNumResp,
  ProtoCityWar_CityWarBroadBattleShowReq: CityWarLogic.broadBattleShowResp,
  ProtoCityWar_CityWarBroadBattleResultReq: CityWarLogic.broadBattleResultResp,
  ProtoCityWar_CityWarBroadRemoveGroupReq: CityWarLogic.broadRemoveGroupResp,
  ProtoCityWar_CityWarBroadAutoChangeReq: CityWarLogic.recvBroadAutoChange,
  ProtoCityWar_CityWarBroadWarEndReq: CityWarLogic.broadWarEndResp,
  ProtoCityWar_CityWarPushCityTechReq: CityWarLogic.recvPushCityTech,
});
// The shorthand makes each class name the key as well, so renaming a class also changes the key
// under which its hooks are added. `PlayerGroupsData` is listed although it handles none of the
// messages above.
addHooks({ PlayerGroupsData, PlayerGroupsLogic, CityWarLogic });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * The import stands inside a function, so loading this module does not yet load the window code;
 * that happens when the function is called. `_class` is a string, which a rename of the class in
 * an editor may leave behind. `MainForce` and `CityWarDialog` go on the panel layer, the others on
 * the popup layer.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.FORCE_MAIN,
    _class: 'MainForce',
    resName: ['Force', 'Common', 'Head'],
    parentID: PANELLAYER,
    // A function rather than an object: each call makes a new record, so values set for one
    // opening do not remain in a record made for the next.
    record: () => new MainForceParam(),
  },
  {
    name: PanelManageIdx.COMMON_GROUP_DISPATCH,
    _class: 'CommonGroupDispatch',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CommonGroupDispatchParam(),
  },
  {
    name: PanelManageIdx.CITY_WAR_DLG,
    _class: 'CityWarDialog',
    resName: ['CityWar', 'Common', 'UIAni', 'Battle', 'SceneSwitch'],
    parentID: PANELLAYER,
    record: () => new CityWarDialogData(),
  },
  {
    name: PanelManageIdx.CITY_WAR_INFO,
    _class: 'CityWarInfo',
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CityWarInfoData(),
  },
  {
    name: PanelManageIdx.CITY_WAR_RESULT,
    _class: 'CityWarResult',
    resName: ['CityWar', 'Common'],
    parentID: POPUPLAYER,
    record: () => new CityWarResultData(),
  },
  {
    name: PanelManageIdx.CITY_WAR_GROUPINFO,
    _class: 'CityWarGroupInfo',
    resName: ['CityWar', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CityWarGroupsData(),
  },
  {
    name: PanelManageIdx.CITY_WAR_BATTLE,
    _class: 'CityWarBattle',
    resName: ['CityWar', 'Common', 'Head'],
    parentID: POPUPLAYER,
    // Same record class as `CITY_WAR_GROUPINFO`, though each call makes its own object. A field
    // added or changed for one of the two windows also reaches the other.
    record: () => new CityWarGroupsData(),
  },
  {
    name: PanelManageIdx.CITY_WAR_SKILL,
    _class: 'CityWarSkill',
    resName: ['CityWar', 'Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.CITY_WAR_SKILL_INFO,
    _class: 'CityWarSkillInfo',
    resName: ['CityWar', 'Common'],
    parentID: POPUPLAYER,
    // `CITY_WAR_SKILL` above has no `record`; this window does, so the two entries are not
    // interchangeable.
    record: () => new CityWarSkillInfoData(),
  },
  {
    name: PanelManageIdx.COMMON_CONVERGE,
    _class: 'ComConverge',
    resName: ['MainInterface', 'Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.FORCE_AUTO_CITY,
    _class: 'ForceAutoCityWar',
    resName: ['Force', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ForceAutoCityWarData(),
  },
  {
    name: PanelManageIdx.FORCE_AUTO_RMap,
    _class: 'ForceAutoRMap',
    resName: ['Force', 'Common'],
    parentID: POPUPLAYER,
    // Shares `ForceAutoCityWarData` with the window for automatic city wars, so the class has to
    // suit both.
    record: () => new ForceAutoCityWarData(),
  },
  {
    name: PanelManageIdx.FORCE_AUTO_SEND,
    _class: 'ForceAutoSend',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new ForceAutoSendData(),
  },
  {
    name: PanelManageIdx.FORCE_AUTO_LOG,
    _class: 'ForceAutoLog',
    resName: ['Force', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ForceAutoLogData(),
  },
  {
    name: PanelManageIdx.FORCE_AUTO_CHOOSE_LEGION,
    _class: 'ForceAutoChooseLegion',
    resName: ['Force', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ForceAutoChooseLegionData(),
  },
);

/**
 * Merges these members into the interfaces of `../core/features`, so the core needs no import from
 * this feature. The path must lead to the same module as the import of `addHandlers` above, or the
 * members would not be merged.
 */
declare module '../core/features' {
  interface EventData {
    /**
     * The tuple gives the event's values in order, and the labels only document them. `asker` must
     * be an object; a number or string does not compile.
     */
    [GameEventType.CITY_WAR_ARMY_INFO]: [
      armies: Reply<'ProtoCityWar_CityWarArmyListReq'>,
      cityId: number,
      asker: object,
    ];
    /** City under NPC attack that has the fewest defenders; 0 for none. */
    [GameEventType.CITY_WAR_GET_MIN_NUM]: [city: number];
    /**
     * Carries the group together with the message that changed it, because the message also shows
     * what was left out: an update without `groupSet`, for example, leaves the automatic dispatch
     * as it was.
     */
    [GameEventType.GROUPS_UPDATA]: [group: PlayerGroupsItemData, update: Messages['ProtoGroups.PlayerGroups']];
  }
  // Empty on purpose: the members come from `classes`, so an entry added to the `provide` call is
  // typed here without a second edit. `PanelTypes` follows `panels` in the same way.
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
