import type { ActivityLogic } from '../activity/ActivityLogic';
import type { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import type { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import type { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import type { GodHeroLogic } from '../events/GodHeroLogic';
import type { ServerMissionLogic } from '../events/ServerMissionLogic';
import type { WorldBossData } from '../events/WorldBossData';
import type { ResouMapData } from '../fieldmap/ResouMapData';
import type { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { CampData } from '../hero/CampData';
import type { HeroData } from '../hero/HeroData';
import type { BuildData } from '../home/BuildData';
import type { BagData } from '../items/BagData';
import type { LegionData } from '../legion/LegionData';
import type { LegionLogic } from '../legion/LegionLogic';
import type { GameSocket } from '../net/GameSocket';
import type { LoginLogic } from '../net/LoginLogic';
import type { QF_DataStatistics } from '../platform/QF_DataStatistics';
import type { QF_SdkProcess } from '../platform/QF_SdkProcess';
import type { CharData } from '../player/CharData';
import type { PlayerLogic } from '../player/PlayerLogic';
import type { PropertySLogic } from '../player/PropertySLogic';
import type { InstanceListLogic } from '../pve/InstanceListLogic';
import type { CrossCartoonData } from '../pvp/CrossCartoonData';
import type { CrossReport } from '../pvp/CrossReport';
import type { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { CrossSettlementLogic } from '../pvp/CrossSettlementLogic';
import type { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import type { FourWarWgbyLogic } from '../pvp/FourWarWgbyLogic';
import type { TriggerGiftLogic } from '../shop/TriggerGiftLogic';
import type { GuideMain } from '../tasks/GuideMain';
import type { TaskLogic } from '../tasks/TaskLogic';
import type { PanelManage } from '../ui/framework/PanelManage';
import type { PopPanelLogic } from '../ui/framework/PopPanelLogic';
import type { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import type { TweenEffect } from '../ui/framework/TweenEffect';
import type { CityData } from '../worldmap/CityData';
import type { WorldMap } from '../worldmap/WorldMap';
import type { WorldMapData } from '../worldmap/WorldMapData';
import type { FunctionManage } from './FunctionManage';

/** Classes of features that lower layers ask. Absent in runs that do not load the feature. */
interface FeatureClasses {
  ActivityPrivilegeLogic: typeof ActivityPrivilegeLogic;
  BagData: typeof BagData;
  BuildData: typeof BuildData;
  CampData: typeof CampData;
  CrossCartoonData: typeof CrossCartoonData;
  CrossReport: typeof CrossReport;
  CrossSettlementLogic: typeof CrossSettlementLogic;
  FourWarWgbyLogic: typeof FourWarWgbyLogic;
  HeroData: typeof HeroData;
  LegionData: typeof LegionData;
  LoginLogic: typeof LoginLogic;
  ServerMissionLogic: typeof ServerMissionLogic;
  TriggerGiftLogic: typeof TriggerGiftLogic;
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
}
