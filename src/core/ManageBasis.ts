import type { ActivityGetBackLogic } from '../activity/ActivityGetBackLogic';
import type { ActivityLogic } from '../activity/ActivityLogic';
import type { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import type { CampaginLogic } from '../battle/CampaginLogic';
import type { BattleEffectPlay } from '../battle/view/BattleEffectPlay';
import type { CityWarLogic } from '../citywar/CityWarLogic';
import type { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import type { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import type { DynastyLogic } from '../court/DynastyLogic';
import type { GodHeroLogic } from '../events/GodHeroLogic';
import type { ServerMissionLogic } from '../events/ServerMissionLogic';
import type { WorldBossData } from '../events/WorldBossData';
import type { HegemonyScene } from '../fieldmap/HegemonyScene';
import type { ResouMapData } from '../fieldmap/ResouMapData';
import type { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { BanLogic } from '../hero/BanLogic';
import type { CampData } from '../hero/CampData';
import type { ComHero } from '../hero/ComHero';
import type { CommonBattleTeamData } from '../hero/CommonBattleTeamData';
import type { HeroData } from '../hero/HeroData';
import type { HeroLogic } from '../hero/HeroLogic';
import type { HeroTeam } from '../hero/HeroTeam';
import type { HeroTeamLogic } from '../hero/HeroTeamLogic';
import type { BuildData } from '../home/BuildData';
import type { TaxesLogic } from '../home/TaxesLogic';
import type { TechLogic } from '../home/TechLogic';
import type { BagData } from '../items/BagData';
import type { EquipData } from '../items/EquipData';
import type { LegionData } from '../legion/LegionData';
import type { LegionLogic } from '../legion/LegionLogic';
import type { GameSocket } from '../net/GameSocket';
import type { LoginLogic } from '../net/LoginLogic';
import type { ActivitySdkNewLogic } from '../platform/ActivitySdkNewLogic';
import type { QF_DataStatistics } from '../platform/QF_DataStatistics';
import type { QF_SdkProcess } from '../platform/QF_SdkProcess';
import type { CharData } from '../player/CharData';
import type { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { PlayerLogic } from '../player/PlayerLogic';
import type { PropertySLogic } from '../player/PropertySLogic';
import type { InstanceDWLogic } from '../pve/InstanceDWLogic';
import type { InstanceJDZYLogic } from '../pve/InstanceJDZYLogic';
import type { InstanceListLogic } from '../pve/InstanceListLogic';
import type { InstanceXBLogic } from '../pve/InstanceXBLogic';
import type { InstanceYXSLLogic } from '../pve/InstanceYXSLLogic';
import type { CrossCartoonData } from '../pvp/CrossCartoonData';
import type { CrossReport } from '../pvp/CrossReport';
import type { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { CrossSettlementLogic } from '../pvp/CrossSettlementLogic';
import type { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import type { FourWarWgbyLogic } from '../pvp/FourWarWgbyLogic';
import type { GodOfWarData } from '../pvp/GodOfWarData';
import type { GodOfWarLogic } from '../pvp/GodOfWarLogic';
import type { ShopLogic } from '../shop/ShopLogic';
import type { TriggerGiftLogic } from '../shop/TriggerGiftLogic';
import type { VipData } from '../shop/VipData';
import type { VipLogic } from '../shop/VipLogic';
import type { GuideMain } from '../tasks/GuideMain';
import type { TaskLogic } from '../tasks/TaskLogic';
import type { PanelManage } from '../ui/framework/PanelManage';
import type { PopPanelLogic } from '../ui/framework/PopPanelLogic';
import type { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import type { TweenEffect } from '../ui/framework/TweenEffect';
import type { CityData } from '../worldmap/CityData';
import type { CityLogic } from '../worldmap/CityLogic';
import type { WorldMap } from '../worldmap/WorldMap';
import type { WorldMapData } from '../worldmap/WorldMapData';
import type { FunctionManage } from './FunctionManage';

/** Classes of features that lower layers ask. Absent in runs that do not load the feature. */
interface FeatureClasses {
  ActivityLogic: typeof ActivityLogic;
  ActivityGetBackLogic: typeof ActivityGetBackLogic;
  ActivityPrivilegeLogic: typeof ActivityPrivilegeLogic;
  ActivitySdkNewLogic: typeof ActivitySdkNewLogic;
  BagData: typeof BagData;
  BanLogic: typeof BanLogic;
  BattleEffectPlay: typeof BattleEffectPlay;
  BuildData: typeof BuildData;
  CampaginLogic: typeof CampaginLogic;
  CampData: typeof CampData;
  CityLogic: typeof CityLogic;
  CityWarLogic: typeof CityWarLogic;
  ComHero: typeof ComHero;
  CommonBattleTeamData: typeof CommonBattleTeamData;
  /** The tab of the rating prompt that is due, or -1. */
  ComWellComment: { SHOW_COMMON_WELL_COMMENT: number };
  CrossCartoonData: typeof CrossCartoonData;
  CrossReport: typeof CrossReport;
  CrossSettlementLogic: typeof CrossSettlementLogic;
  DynastyLogic: typeof DynastyLogic;
  EquipData: typeof EquipData;
  FourWarWgbyLogic: typeof FourWarWgbyLogic;
  GodOfWarData: typeof GodOfWarData;
  GodOfWarLogic: typeof GodOfWarLogic;
  HegemonyScene: typeof HegemonyScene;
  HeroData: typeof HeroData;
  HeroLogic: typeof HeroLogic;
  HeroTeam: typeof HeroTeam;
  HeroTeamLogic: typeof HeroTeamLogic;
  InstanceDWLogic: typeof InstanceDWLogic;
  InstanceJDZYLogic: typeof InstanceJDZYLogic;
  InstanceXBLogic: typeof InstanceXBLogic;
  InstanceYXSLLogic: typeof InstanceYXSLLogic;
  LegionData: typeof LegionData;
  LoginLogic: typeof LoginLogic;
  PlayerHeadFrameLogic: typeof PlayerHeadFrameLogic;
  ServerMissionLogic: typeof ServerMissionLogic;
  ShopLogic: typeof ShopLogic;
  TaxesLogic: typeof TaxesLogic;
  TechLogic: typeof TechLogic;
  TriggerGiftLogic: typeof TriggerGiftLogic;
  VipData: typeof VipData;
  VipLogic: typeof VipLogic;
  WorldBossData: typeof WorldBossData;
  WorldMapData: typeof WorldMapData;
}

/**
 * The way up: through these slots lower layers reach the managers and features above them.
 * They are filled at start-up, so read them when a call happens, never while a module loads.
 */
export class ManageBasis {
  static PanelManage: PanelManage;
  static InstanceListLogic: InstanceListLogic;
  static GameSocket: GameSocket;
  static SceneManage: QF_SceneManage;
  static FunctionManage: FunctionManage;
  static HeroData: HeroData;
  static TweenEffect: TweenEffect;
  static PlayerGroupsData: PlayerGroupsData;
  static PropertySLogic: PropertySLogic;
  static GuideMain: GuideMain;
  static PopPanelLogic: PopPanelLogic;
  static CrossServerLogic: CrossServerLogic;
  static CharData: typeof CharData;
  static ResouMapLogic: typeof ResouMapLogic;
  static ResouMapData: typeof ResouMapData;
  static LegionLogic: typeof LegionLogic;
  static PlayerLogic: typeof PlayerLogic;
  static DataStatistics: QF_DataStatistics;
  static SdkProcess: QF_SdkProcess;
  static CityData: CityData;
  static WorldMap: typeof WorldMap;
  static TaskLogic: typeof TaskLogic;
  static GodHeroLogic: typeof GodHeroLogic;
  static PlayerGroupsLogic: typeof PlayerGroupsLogic;
  static FourServerWarLogic: typeof FourServerWarLogic;
  static ActivityLogic: ActivityLogic;

  static readonly classes: Partial<FeatureClasses> = {};

  /** Run after each change of the scene. */
  static readonly afterSceneChange: (() => void)[] = [];
}
