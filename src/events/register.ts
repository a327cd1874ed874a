/*
 * Connects the events to the rest of the game through calls that run once, when this module is
 * imported. Server replies are assigned to their receiving functions, features are entered for
 * hooks, and windows are described by name so that they can be opened without importing their
 * classes here. The declarations at the end carry the types of these registrations into
 * `core/features`, so that shared code can check names and data without depending on the events.
 */
import { ComPublicData } from '../core/ComPublicData';
import { addHandlers, addHooks, provide } from '../core/features';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { GodHeroLogic } from './GodHeroLogic';
import { MainEventData } from './MainEventData';
import { TimeAxisInfoData } from './TimeAxisInfoData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { ServerMissionLogic } from './ServerMissionLogic';
import { WorldBossData } from './WorldBossData';
import { WorldBossLogic } from './WorldBossLogic';
import { GodHeroRankings } from './GodHeroRankings';
import { recvWorldBossSendBulletChat } from './boss/bossChat';

/**
 * The result is needed for its type: `FeatureClasses` below is derived from it, so a class added
 * to this call appears there without a second entry.
 */
const classes = provide({ ServerMissionLogic });

// Each key is the name of a request, and its value is the function that receives the reply; the
// functions are only handed over here, not called. The reply to
// `ProtoGodHero_TreasureGodHeroRankReq` also matters to the window `GodHeroRank`, which listens
// for the same message and draws what `GodHeroRankings` holds.
addHandlers({
  ProtoGodHero_TreasureGodHeroGetIntoReq: GodHeroLogic.recvHeroAttackResetResp,
  ProtoGodHero_TreasureGodHeroRankReq: GodHeroRankings.recvGodHeroResp,
  ProtoGodHero_TreasureUpdateGodHeroRankReq: GodHeroRankings.recvUpdateGodHeroRank,
  ProtoActivity_ActivityEpicTaskGetReq: ServerMissionLogic.recvActivityEpicTaskGetResp,
  ProtoEscort_EscortGetBaseEscortInfoReq: EscortLogic.recvBaseEscortInfo,
  ProtoEscort_EscortGetAllEscortMarchTimeReq: EscortLogic.recvAllEscortMarchTime,
  ProtoEscort_EscortGetAllEscortMarchRouteInfoReq: EscortLogic.recvAllEscortMarchRouteInfo,
  ProtoEscort_EscortGetEventLogReq: EscortLogic.recvEventLog,
  ProtoEscort_EscortEscortMarchSetOffReq: EscortLogic.recvEscortMarchSetOff,
  ProtoEscort_EscortRefreshEscortQualityReq: EscortLogic.recvRefreshEscortQuality,
  ProtoEscort_EscortReceiveEscortAwardReq: EscortLogic.recvReceiveEscortAward,
  ProtoEscort_EscortReceiveEscortLvAwardReq: EscortLogic.recvReceiveEscortLvAward,
  ProtoWorldBoss_WorldBossInitReq: WorldBossLogic.recvWorldBossInit,
  ProtoWorldBoss_WorldBossFirstDayInfoReq: WorldBossLogic.recvWorldBossFirstDayInfo,
  ProtoWorldBoss_WorldBossRankAwardReq: WorldBossLogic.recvWorldBossRankAward,
  ProtoWorldBoss_WorldBossAttackReq: WorldBossLogic.recvBossBattle,
  ProtoWorldBoss_WorldBossBugBuffReq: WorldBossLogic.recvWorldBossBugBuff,
  ProtoWorldBoss_WorldBossRevivePlayerReq: WorldBossLogic.recvWorldBossRevivePlayer,
  ProtoWorldBoss_WorldBossGetRandomRewardReq: WorldBossLogic.recvWorldBossGetRandomReward,
  ProtoWorldBoss_WorldBossGetRewardReq: WorldBossLogic.recvWorldBossGetReward,
  ProtoWorldBoss_WorldBossSendBulletChatReq: recvWorldBossSendBulletChat,
});
addHooks({
  TimeAxisLogic,
  GodHeroLogic,
  // The arrow function puts off the access to `inst` until the hooks are looked up, so importing
  // this module does not touch the instance. Entries without a function hand over the class
  // itself.
  ServerMissionLogic: () => ServerMissionLogic.inst,
  EscortLogic,
  EscortData: () => EscortData.inst,
  WorldBossLogic,
  WorldBossData: () => WorldBossData.inst,
});

const { PANELLAYER } = PanelManageLayer;

/**
 * The dynamic import delays loading the window classes. Since `_class` is a plain string, renaming
 * a class also means changing its entry here and its export in `./panels`.
 */
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.TIME_AXIS, _class: 'TimeAxisWindow', resName: ['Common', 'AcEvent'], parentID: PANELLAYER },
  {
    name: PanelManageIdx.TIME_AXIS_INFO,
    _class: 'TimeAxisInfo',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    // `record` is a function, so each call creates a fresh object, and nothing is created while
    // the windows are being registered.
    record: () => new TimeAxisInfoData(),
  },
  {
    name: PanelManageIdx.AC_EVENT,
    _class: 'MainEvent',
    resName: ['Common', 'AcEvent', 'ActivityOpen'],
    parentID: PANELLAYER,
    record: () => new MainEventData(),
  },
  {
    name: PanelManageIdx.EVENT_ESCORT,
    _class: 'EscortMain',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.WORLD_BOSS,
    _class: 'WorldBoss',
    resName: ['Common', 'AcEvent', 'BattleStage'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.WORLD_BOSS_RANK,
    _class: 'WorldBossRank',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
    // `RMapRanking` opens this window with a `tab` of 1 to lead the player from the small boss
    // ranking to the large one.
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.WORLD_BOSS_BUFF,
    _class: 'WorldBossBuff',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.WORLD_BOSS_DEAD,
    _class: 'WorldBossDead',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.WORLD_BOSS_BOX_RANK,
    _class: 'WorldBossBoxRank',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.WORLD_BOSS_KILLAWARD,
    _class: 'WorldBossKillAward',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.ESCORT_CREATE_TEAM,
    _class: 'EscortCreateTeam',
    resName: ['Common', 'AcEvent'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.SERVER_MISSION,
    _class: 'ServerMission',
    resName: ['Common', 'Head', 'Rise', 'Activity', 'ActivityOpen'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.SERVER_MISSION,
    // `tab` -1 opens the first page with something to claim.
    record: () => Object.assign(new ComPublicData(), { tab: -1 }),
  },
  {
    name: PanelManageIdx.SERVER_MISSION_POP,
    _class: 'ServerMissionPop',
    resName: ['Common', 'Rise'],
    parentID: PANELLAYER,
  },
);

/**
 * Adds to interfaces that are declared in `core/features`. This exists only for the type checker
 * and has no effect at run time. Declarations of the same interface merge, so `PanelTypes`
 * receives the windows of this module beside those that `rankings/register.ts` adds.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface MessageData {
    /**
     * Kind of the request for a better cart: 0 searched for one, 1 took the best one. Listeners receive the reply as
     * their second argument.
     */
    ProtoEscort_EscortRefreshEscortQualityReq: number;
  }
  // The key is computed from the enum member, and the tuple lists the arguments that go with the
  // event: here exactly one number.
  interface EventData {
    /** Page that the window of the server missions opens, from 1. */
    [GameEventType.SERVER_MISSION_UPDATE_CHAPTER]: [page: number];
  }
  // Derived from the `addPanels` call above, so a new window needs no separate type entry.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
