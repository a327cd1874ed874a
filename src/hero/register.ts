/*
 * Connects the hero, troop, team, picture and tactics code with the core as a side effect of being
 * imported; it exports nothing. The calls hand over classes, reply handlers and hooks first, then
 * describe windows and pages whose code sits behind import functions and can be loaded later. The
 * results of `provide` and `addPanels` are kept for their types alone: the module declaration at
 * the end builds interfaces of the core from them, so a new entry in either call extends those
 * interfaces as well.
 */
import type { ArmyClassData } from './troops/ArmyClassData';
import type { HeroDataClass } from './heroes/HeroDataClass';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { ComPublicData } from '../core/ComPublicData';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPages, addPanels } from '../ui/framework/addPanels';
import './panels/register';
import { HeroAndCampUIData } from './panels/window/HeroAndCampUIData';
import { BanLogic } from './teams/BanLogic';
import { CampData } from './troops/CampData';
import { CampLogic } from './troops/CampLogic';
import { CommonBattleTeamData } from './teams/CommonBattleTeamData';
import { CommonHeroShowParam } from './heroes/CommonHeroShowParam';
import { heroCandidates } from './teams/heroCandidates';
import { HeroData } from './heroes/HeroData';
import { HeroLogic } from './heroes/HeroLogic';
import { HeroTeamLineUpParam } from './teams/HeroTeamLineUpParam';
import { HeroTeamLinkEffectParam } from './teams/HeroTeamLinkEffectParam';
import { HeroTeamUnionInfoParam } from './teams/HeroTeamUnionInfoParam';
import { HeroTeamLogic } from './teams/HeroTeamLogic';
import { HeroTeamParam } from './teams/HeroTeamParam';
import { HeroTeamRebirthData } from './teams/HeroTeamRebirthData';
import { PictureBookLogic } from './pictures/PictureBookLogic';
import { RecommendData } from './teams/RecommendData';
import { TacticalLogic } from './tactics/TacticalLogic';
import {
  TacticalCardChangeTipsParam,
  TacticalCardComParam,
  TacticalDetailParam,
  TacticalSkillPreviewParam,
  TacticalUpgradeParam,
} from './tactics/TacticalParams';

/**
 * The constant is read only through `typeof classes` below. Removing a name here also removes it
 * from `FeatureClasses`, so code that relies on that type stops compiling.
 */
const classes = provide({
  BanLogic,
  CampData,
  CommonBattleTeamData,
  heroCandidates,
  HeroData,
  HeroLogic,
  HeroTeamLogic,
});

// Each reply is registered under the name of its request. The methods are read from their classes
// while this module loads, so those classes must be initialized by then, which matters if an
// import cycle is introduced. They are also passed as plain functions, detached from their class:
// a handler that uses `this` would depend on how it is called, which is why PictureBookLogic's
// handlers spell out the class name. Both ways of training a hero share `recvTrain`.
addHandlers({
  ProtoCampaign_CampaignBatsetupReq: HeroTeamLogic.recvSaveHeroTeam,
  ProtoCityWar_CityWarReviveHeroReq: HeroTeamLogic.recvRebirth,
  ProtoHero_HeroGetHeroInfoReq: HeroLogic.recvGetHeroInfo,
  ProtoHero_HeroUpdateInfoReq: HeroLogic.recvUpdateInfo,
  ProtoHero_HeroUpdatePropReq: HeroData.setHeroUpProps,
  ProtoHero_HeroNewHeroReq: HeroLogic.recvNewHero,
  ProtoBarracks_BarracksGetSoldierInfoReq: CampLogic.recvSoldierInfo,
  ProtoHero_HeroUpdateStatusReq: HeroData.upDateHeroStatus,
  ProtoHero_HeroUseItemUpLvReq: HeroLogic.recvUseItemUpLv,
  ProtoHero_HeroUpSkillReq: HeroLogic.recvUpSkill,
  ProtoHero_HeroOneKeyUpSkillReq: HeroLogic.recvOneKeyUpSkill,
  ProtoHero_HeroTrainReq: HeroLogic.recvTrain,
  ProtoHero_HeroOneKeyTrainReq: HeroLogic.recvTrain,
  ProtoHero_BuyHeroTrainReq: HeroLogic.recvBuyTrain,
  ProtoHero_HeroUpRankReq: HeroLogic.recvHeroUpRankReq,
  ProtoHero_HeroUpStarReq: HeroLogic.recvHeroUpStar,
  ProtoHero_HeroUpgradeQualityReq: HeroLogic.recvHeroUpgradeQuality,
  ProtoHero_HeroUpgradeHeroYuanLvReq: HeroLogic.recvHeroUpFate,
  ProtoHero_HeroActivateTalentReq: HeroLogic.recvActivateTalent,
  ProtoHero_HeroResonanceReq: HeroLogic.recvHeroResonanceResp,
  ProtoHero_HeroOpen3sResonanceLocationReq: HeroLogic.recvOpenResonance,
  ProtoHero_HeroSelectJobReq: HeroLogic.recvSelectJob,
  ProtoHero_HeroUpJobLvReq: HeroLogic.recvUpJobLv,
  ProtoHero_UpgradeHeroAttackReq: HeroLogic.recvUpgradeHeroAttackResp,
  ProtoHero_HeroAttackResetReq: HeroLogic.recvHeroAttackResetResp,
  ProtoHero_HeroBindArmyReq: HeroLogic.recvBindArmy,
  ProtoHero_HeroCompositeReq: HeroLogic.recvComposite,
  ProtoHero_CanHeroPhantomBodyReq: HeroLogic.recvCanPhantomBody,
  ProtoHero_OpenHeroPhantomBodyInfoTrenchReq: HeroLogic.recvOpenPhantomTrench,
  ProtoBarracks_BarracksUpdateSoldierReq: CampLogic.recvUpDataSoldier,
  ProtoBarracks_BarracksUpgradeSoldierReq: CampLogic.recvBarracksUpgrade,
  ProtoBarracks_ArmyUpgradeStuntReq: CampLogic.recvArmyUpgradeStunt,
  ProtoBarracks_ArmyRebirthReq: CampLogic.recvRebirth,
  ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq: CampLogic.OpenArmyPhantomBodyInfoTrenchResp,
  ProtoBarracks_CanArmyPhantomBodyReq: CampLogic.recvCanHeroPhantomBodyResp,
  ProtoCampaign_CampaignGetArenaHeroReq: HeroTeamLogic.recvLineUps,
  ProtoHero_HeroGetPictureInfoReq: PictureBookLogic.recvPicTureInfo,
  ProtoHero_HeroUpgradePictureReq: PictureBookLogic.recvUpgrade,
  ProtoHero_HeroGetPictureTotalPropReq: PictureBookLogic.recvProps,
  ProtoTactical_TacticalGetInfoReq: TacticalLogic.recvMissionChallengeInfoResp,
  ProtoTactical_TacticalUnlockTacticalReq: TacticalLogic.recvTacticalUnlockTacticalResp,
  ProtoTactical_TacticalUnlockAssistedSiteReq: TacticalLogic.recvTacticalUnlockAssistedSiteResp,
  ProtoTactical_TacticalUpgradeTacticalReq: TacticalLogic.recvTacticalUpgradeTacticalResp,
  ProtoTactical_TacticalUpgradeTacticalLvReq: TacticalLogic.recvTacticalUpgradeTacticalLvResp,
  ProtoTactical_TacticalReplaceHeroReq: TacticalLogic.recvTacticalReplaceHeroResp,
  ProtoTactical_TacticalReplaceAllHeroReq: TacticalLogic.recvTacticalReplaceAllHeroResp,
});
// CampData keeps its state in an instance, unlike PictureBookLogic, whose state is static. It is
// therefore given as a function, and `CampData.inst` is not touched until that function is called.
addHooks({ HeroData, HeroLogic, CampLogic, TacticalLogic, PictureBookLogic, CampData: () => CampData.inst });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * The five tactics windows share this one array, so changing it in place would change the
 * resources of all of them.
 */
const tactics = ['Bag', 'Common', 'Head', 'UIAni'];

/**
 * The import function is only passed on here, so this call does not load the window classes
 * itself. That is why `_class` is a string and not a reference to the class. The parameter
 * classes, in contrast, are imported at the top and load together with this module. Three of the
 * windows have no `record`.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.HERO_TEAM_WND,
    _class: 'HeroTeam',
    resName: ['HeroTeam', 'Common', 'Head'],
    parentID: PANELLAYER,
    // `record` is a function so that each call makes a fresh object. A single shared object would
    // carry values from one use over to the next.
    record: () => new HeroTeamParam(),
  },
  {
    name: PanelManageIdx.COMMON_HERO_SHOW,
    _class: 'CommonHeroShow',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    showsPrizes: 'inTurn',
    record: () => new CommonHeroShowParam(),
  },
  {
    name: PanelManageIdx.HERO_CAMP_UI,
    _class: 'HeroAndCampUI',
    resName: ['Hero3', 'HeroTeam', 'Common', 'Head', 'UIAni', 'Guide'],
    parentID: PANELLAYER,
    // This data class lies in the folder of the windows but is imported directly. If it came to
    // import window code, that code would load at startup too, and the import function above would
    // no longer defer it.
    record: () => new HeroAndCampUIData(),
  },
  {
    name: PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL,
    _class: 'HeroFragmentDropTotal',
    resName: ['Hero3', 'Head'],
    parentID: PANELLAYER,
    // This is a general class from the core, not one made for this window, so a field added for
    // this window would show up for its other users as well.
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.HERO_LINK,
    _class: 'HeroLink',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTeamLinkEffectParam(),
  },
  {
    name: PanelManageIdx.HERO_TEAM_LINK_EFFECT,
    _class: 'HeroTeamLinkEffect',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
    // Same class as for HERO_LINK, but a separate object. A change to its fields concerns both
    // windows.
    record: () => new HeroTeamLinkEffectParam(),
  },
  {
    name: PanelManageIdx.HERO_TEAM_LINK_EFFECT_ANI,
    _class: 'HeroTeamLinkEffectAni',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.HERO_TEAM_UNION_INFO,
    _class: 'HeroTeamUnionInfo',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTeamUnionInfoParam(),
  },
  { name: PanelManageIdx.HERO_TEAM_FILTER, _class: 'HeroTeamFilter', resName: ['HeroTeam'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.HERO_TEAM_LINE_UP,
    _class: 'HeroTeamLineUp',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTeamLineUpParam(),
  },
  {
    name: PanelManageIdx.HERO_TEAM_REBIRTH_WND,
    _class: 'HeroTeamRebirth',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTeamRebirthData(),
  },
  {
    name: PanelManageIdx.COMMON_BATTLE_REVIVE,
    _class: 'CommonBattleRevive',
    resName: ['HeroTeam', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.RECOMMEND_WND,
    _class: 'Recommend',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new RecommendData(),
  },
  {
    name: PanelManageIdx.TACTICAL_DETAIL,
    _class: 'TacticalDetail',
    resName: tactics,
    parentID: PANELLAYER,
    record: () => new TacticalDetailParam(),
  },
  {
    name: PanelManageIdx.TACTICAL_CARDCHANGE,
    _class: 'TacticalCardChange',
    resName: tactics,
    parentID: POPUPLAYER,
    // The name of this class does not follow the name of its window. It is easily confused with
    // TacticalCardChangeTipsParam, which belongs to the next entry.
    record: () => new TacticalCardComParam(),
  },
  {
    name: PanelManageIdx.TACTICAL_CARDCHANGE_TIPS,
    _class: 'TacticalCardChangeTips',
    resName: tactics,
    parentID: POPUPLAYER,
    record: () => new TacticalCardChangeTipsParam(),
  },
  {
    name: PanelManageIdx.TACTICAL_SKILL_PREVIEW,
    _class: 'TacticalSkillPreview',
    resName: tactics,
    parentID: POPUPLAYER,
    record: () => new TacticalSkillPreviewParam(),
  },
  {
    name: PanelManageIdx.TACTICAL_UPGRADE,
    _class: 'TacticalUpgrade',
    resName: tactics,
    parentID: POPUPLAYER,
    record: () => new TacticalUpgradeParam(),
  },
);

// BAG_DLG is not among the windows registered above; this call only adds pages to it. Its result
// is dropped, so the pages contribute nothing to the interfaces below.
addPages(PanelManageIdx.BAG_DLG, () => import('./lordPages'));

/**
 * This part exists only for the type checker and leaves nothing at run time. The interfaces merge
 * with those of the same name in the core module, so if a key is declared in more than one place,
 * its type must be identical there. The path must lead to the same module as the import of
 * `addHandlers`.
 */
declare module '../core/features' {
  interface MessageData {
    /**
     * The value can be undefined, so a listener has to check for that before it calculates with
     * it. 0 is a valid number and differs from undefined.
     */
    ProtoTactical_TacticalUpgradeTacticalReq: number | undefined;
  }
  // Every entry is a tuple with the arguments of one event in their order. The labels are only
  // documentation: two arguments of the same type can be swapped without a compile error. The enum
  // serves only as a source of keys here, so the type-only import is enough.
  interface EventData {
    [GameEventType.ARMY_GET_HERO_EVENT]: [isHighlighted: boolean, range: number, armyId: number];
    /**
     * Null is allowed, so a listener must handle the event without a troop type.
     */
    [GameEventType.CAMP_REFRESH_PROP]: [troop: ArmyClassData | null];
    [GameEventType.CAMP_SOLDIER_STAR]: [troopId: number];
    [GameEventType.CLICK_ANABLE]: [enabled: boolean];
    [GameEventType.HERO_ACTIVE]: [type: number];
    /**
     * The hero is given by uid but the troop type by id. Both are numbers, so the compiler does
     * not notice if one kind is passed for the other.
     */
    [GameEventType.HERO_BIND_SUP]: [heroUid: number, troopId: number];
    [GameEventType.HERO_CAMP_GOTOPAGE]: [functionId: number];
    /**
     * The first and last arguments are both numbers, with the hero between them, so their order
     * needs care.
     */
    [GameEventType.HERO_SKILL_CLICK]: [index: number, hero: HeroDataClass, all: number];
    [GameEventType.HERO_TALENT_POWER]: [power: number];
    [GameEventType.HERO_TEAM_FILTER_UPDATE]: [job: number];
    /**
     * `object` tells nothing about the fields, so a listener must narrow the type before it reads
     * any.
     */
    [GameEventType.HERO_TEAM_REVIVE_HERO]: [reply: object];
    [GameEventType.HERO_TEAM_UPDATE]: [type: number];
    [GameEventType.HERO_TRAIN_EFFECT]: [index: number];
  }
  // The body is empty because the members come from the constant. An interface is needed rather
  // than a type alias, as only interfaces can merge with the declaration in the core.
  interface FeatureClasses extends Provided<typeof classes> {}
  // Works the same way for the windows, so a window added to the `addPanels` call needs no second
  // entry here.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
