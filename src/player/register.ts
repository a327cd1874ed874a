/*
 * Connects the player features to the rest of the program through calls that run once, when this
 * module is first imported; it exports nothing. Handlers are passed under the names of requests,
 * hooks under the names of classes, and panels with functions that import their code later. The
 * results of `provide` and `addPanels` are kept because the type declarations at the end derive
 * from them, so a new class or panel in those calls also reaches the shared interfaces.
 */
import { type MilitaryChange, MilitaryLogic } from './MilitaryLogic';
import { type ReputationChange, ReputationLogic } from './ReputationLogic';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPages, addPanels } from '../ui/framework/addPanels';
import { BuffLogic } from './BuffLogic';
import { CharData } from './CharData';
import { HBuffLogic } from './HBuffLogic';
import { HotfixWindowData } from './HotfixWindowData';
import { MilitaryUpgradeParam } from './MilitaryUpgradeParam';
import { PlayerHeadData } from './PlayerHeadData';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { PlayerHeadLogic } from './PlayerHeadLogic';
import { PlayerLogic } from './PlayerLogic';
import { PropertySLogic } from './PropertySLogic';
import { PSInfoParam } from './PSInfoParam';
import { ReputationUnlockParam } from './ReputationUnlockParam';
import { TempleInfoData } from './TempleInfoData';
import { ServerConfiguration } from './ServerConfiguration';
import { TableUpdates } from './TableUpdates';
import { recvActivateGift } from './giftCodes';

/**
 * The constant serves the type `typeof classes` below. The shorthand makes the class name the key,
 * so renaming the class also renames the key.
 */
const classes = provide({ PlayerHeadFrameLogic });

// Keys are request names, although the functions deal with what comes back: `replyType` turns
// "ProtoPlayer_PlayerMountUpStarReq" into "ProtoPlayer.PlayerMountUpStarResp". The methods are
// read from their classes while this module loads, so those classes must be initialized by then,
// which an import cycle could prevent. Passing a method this way does not bind `this` to its
// class.
addHandlers({
  ProtoPlayer_PlayerSyncLocalAttrReq: PlayerLogic.recvSyncLocalAttr,
  ProtoPlayer_PlayerMountUpStarReq: PlayerLogic.recvUpStar,
  ProtoPlayer_PlayerUpgradeZhanguReq: PlayerLogic.recvUpgradeZhangu,
  ProtoPlayer_PlayerGetZhanguAddPowerReq: PlayerLogic.recvZhanguPower,
  ProtoPlayer_PlayerWushengUpgradeReq: PlayerLogic.recvWuShengUpgrade,
  ProtoPlayer_PlayerChangeMountReq: PlayerLogic.recvChangeMount,
  ProtoPlayer_PlayerActiveMountReq: PlayerLogic.recvActiveMount,
  ProtoPlayer_PlayerMountUpRankReq: PlayerLogic.recvMountUpRank,
  ProtoPlayer_PlayerMountUpSkillReq: PlayerLogic.recvMountUpSkill,
  ProtoPlayer_PlayerAntiAddictionReq: PlayerLogic.getAntiAddiction,
  ProtoPlayer_PlayerAccumulateReq: PlayerLogic.recvPlayerAccumulateDt,
  ProtoPlayer_PlayerGetDiamondInfoReq: PlayerLogic.recvPlayerGetDiamondInfo,
  ProtoPlayer_PlayerFunctionLvRewardReq: PlayerLogic.recvPlayerFunctionLvReward,
  ProtoPlayer_PlayerGetFunctionRewardReq: PlayerLogic.recvPlayerGetFunctionRewardResp,
  ProtoPlayer_PlayerGetComRwdSignReq: PlayerLogic.recvPlayerComRwdSign,
  ProtoPlayer_PlayerBindPhoneRewardReq: PlayerLogic.recvPlayerBindPhoneRewardResp,
  ProtoPlayer_PlayerFreeBoxInfoReq: PlayerLogic.recvFreeBox,
  ProtoPlayer_PlayerGetFreeBoxReq: PlayerLogic.recvGetFreeBox,
  ProtoPlayer_PlayerGetActivateBuildingSkinsReq: PlayerLogic.recvBuildSkins,
  ProtoPlayer_PlayerActivateBuildingSkinReq: PlayerLogic.recvActBuildSkin,
  ProtoPlayer_PlayerSetBuildingSkinReq: PlayerLogic.recvSetBuildSkin,
  ProtoPlayer_PlayerTreasureStatusReq: PlayerLogic.recvReturnQinHuangTreasureStatus,
  ProtoPlayer_PlayerChangeIconReq: PlayerHeadLogic.recvPlayerIcon,
  ProtoPlayer_PlayerActivateGiftReq: recvActivateGift,
  ProtoServer_SystemConfigurationReq: ServerConfiguration.recvSystemConfigurationResp,
  ProtoServer_SetSystemConfigurationReq: ServerConfiguration.getSystemCofiguationResq,
  ProtoServer_VersionUpgradeReq: TableUpdates.versionUpgrade,
  ProtoPlayer_PlayerActivatePhantomBodyReq: PlayerLogic.recvMakePhantom,
  ProtoPlayer_PlayerUpdatePhantomBodyReq: PlayerLogic.recvPhantoms,
  ProtoPlayer_PlayerTitleInfoReq: PlayerHeadFrameLogic.recvGetInfo,
  ProtoPlayer_PlayerActivateTitleReq: PlayerHeadFrameLogic.recvActivation,
  ProtoPlayer_PlayerUseTitleReq: PlayerHeadFrameLogic.recvUse,
  ProtoPlayer_PlayerPrestigeInfoReq: ReputationLogic.recvGetInfo,
  ProtoPlayer_PlayerUpgradePrestigeReq: ReputationLogic.recvUpgradePrestige,
  ProtoPlayer_PlayerMilitaryInfoReq: MilitaryLogic.recvGetInfo,
  ProtoPlayer_PlayerUpgradeMilitaryReq: MilitaryLogic.recvUpgradePrestige,
  ProtoPlayer_PlayerMilitaryDayRewardReq: MilitaryLogic.recvGetReward,
  ProtoBuff_BuffGetItemBuffsReq: HBuffLogic.recvBuffGetItemBuffsReq,
  ProtoBuff_BuffGetPlayerBuffsReq: BuffLogic.recvGetPlayerBuffs,
  ProtoPropertyS_PropertySGetInfoReq: PropertySLogic.recvGetInfo,
  ProtoPropertyS_PropertySUpdateReq: PropertySLogic.recvUpdateInfo,
  ProtoPropertyS_PropertySTechInfoReq: PropertySLogic.recvUpdateTechInfo,
});

// Entries come in three forms: a class itself, whose static members are then the hooks, an object
// with single hooks, and a function that returns an instance.
addHooks({
  CharData,
  PlayerHeadLogic,
  ServerConfiguration,
  PlayerLogic,
  BuffLogic,
  HBuffLogic,
  MilitaryLogic,
  ReputationLogic: {
    // This hook belongs to the instance and the next one to the class, so an object has to join
    // them. Reading `inst` inside the function leaves it untouched until the hook is called.
    receiveLogin: () => ReputationLogic.inst.receiveLogin(),
    clearData: () => ReputationLogic.clearData(),
  },
  // A function instead of the instance itself, so that evaluating this object does not access
  // `inst` yet.
  PlayerHeadFrameLogic: () => PlayerHeadFrameLogic.inst,
  PropertySLogic: () => PropertySLogic.inst,
});

const { TOPLAYER, PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Four panels below share this one array, so changing it in place would change the resources of
 * them all.
 */
const profile = ['Common', 'PlayerHead'];

/**
 * `_class` is a text and the panel code is imported inside a function, so loading this module does
 * not load the panels. A static import of `./panels` here would undo that.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.COMMON_HOTFIX,
    _class: 'HotfixWindow',
    resName: ['NewLogin'],
    parentID: TOPLAYER,
    // Written as a function, so that no data object exists until it is called, and each call
    // creates a new one.
    record: () => new HotfixWindowData(),
  },
  {
    name: PanelManageIdx.PLAYER_HEAD,
    _class: 'PlayerHead',
    resName: profile,
    parentID: PANELLAYER,
    record: () => new PlayerHeadData(),
  },
  { name: PanelManageIdx.PLAYER_HEAD_SELECT, _class: 'PlayerHeadSelect', resName: profile, parentID: PANELLAYER },
  { name: PanelManageIdx.PLAYER_HERO_FRAME, _class: 'PlayerHeadFrame', resName: profile, parentID: PANELLAYER },
  {
    name: PanelManageIdx.BAG_DLG,
    _class: 'Bag',
    resName: ['Common', 'Bag', 'Temple', 'Head', 'Guide'],
    parentID: PANELLAYER,
    record: () => new TempleInfoData(),
  },
  {
    name: PanelManageIdx.REPUTATION_UNLOCK,
    _class: 'ReputationUnlock',
    resName: ['Common', 'Temple'],
    parentID: PANELLAYER,
    record: () => new ReputationUnlockParam(),
  },
  {
    name: PanelManageIdx.MILITARY_STAR,
    _class: 'MilitaryStar',
    resName: ['Common', 'Bag', 'UIAni'],
    parentID: PANELLAYER,
    record: () => new MilitaryUpgradeParam(),
  },
  {
    name: PanelManageIdx.COMMON_PROPERTY_S_INFO,
    _class: 'PropertySInfo',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PSInfoParam(),
  },
  { name: PanelManageIdx.PLAYER_CDK, _class: 'CDKConvert', resName: profile, parentID: PANELLAYER },
);

// Refers to the panel registered above under the same id. Its pages have their own import,
// separate from that of the panels.
addPages(PanelManageIdx.BAG_DLG, () => import('./lordPages'));

/**
 * Merges these members into the interfaces of `../core/features`. This block has only types and
 * leaves no code at run time.
 */
declare module '../core/features' {
  interface EventData {
    /**
     * The tuple lists the arguments that go with the event. With the question mark the event may
     * come without a change, so listeners must expect undefined.
     */
    [GameEventType.MILITARY_UPDATE]: [change?: MilitaryChange];
    /**
     * Unlike the other three events here, this one requires its argument.
     */
    [GameEventType.PLAYER_ATTR_UPDATE_SPECIFY]: [change: { resID: number; lastValue: number; value: number }];
    [GameEventType.PLAYER_HEAD_FRAME_UPDATE]: [change?: { type: string; id?: number }];
    [GameEventType.REPUTATION_UPDATE]: [change?: ReputationChange];
  }
  // An interface with an empty body, because interfaces of the same name merge across modules and
  // type aliases do not.
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
