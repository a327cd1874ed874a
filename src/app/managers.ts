import type { ActivityLogic } from '../activity/ActivityLogic';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionLogic } from '../legion/LegionLogic';
import { GameSocket } from '../net/GameSocket';
import { QF_DataStatistics } from '../platform/QF_DataStatistics';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { CharData } from '../player/CharData';
import { PlayerLogic } from '../player/PlayerLogic';
import { PropertySLogic } from '../player/PropertySLogic';
import { InstanceListLogic } from '../pve/InstanceListLogic';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { GuideMain } from '../tasks/tutorial/GuideMain';
import { TaskLogic } from '../tasks/TaskLogic';
import { PanelManage } from '../ui/framework/PanelManage';
import { PopPanelLogic } from '../ui/framework/PopPanelLogic';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { TweenEffect } from '../ui/framework/TweenEffect';
import { CityData } from '../worldmap/CityData';
import { WorldMap } from '../worldmap/WorldMap';

const managers = () => ({
  PanelManage: PanelManage.inst,
  InstanceListLogic: InstanceListLogic.inst,
  GameSocket: GameSocket.inst,
  SceneManage: QF_SceneManage.inst,
  FunctionManage: FunctionManage.inst,
  HeroData: HeroData.inst,
  TweenEffect: TweenEffect.inst,
  PlayerGroupsData: PlayerGroupsData.inst,
  PropertySLogic: PropertySLogic.inst,
  GuideMain: GuideMain.instance,
  PopPanelLogic: PopPanelLogic.inst,
  CrossServerLogic: CrossServerLogic.inst,
  CharData,
  ResouMapLogic,
  ResouMapData,
  LegionLogic,
  PlayerLogic,
  DataStatistics: new QF_DataStatistics(),
  SdkProcess: QF_SdkProcess.inst,
  CityData: CityData.inst,
  WorldMap,
  TaskLogic,
  GodHeroLogic,
  PlayerGroupsLogic,
  FourServerWarLogic,
});

export function fillManagers(): void {
  Object.assign(ManageBasis, managers());
}

declare module '../core/ManageBasis' {
  interface Managers extends ReturnType<typeof managers> {
    /** Filled last, just before the first scene. */
    ActivityLogic: ActivityLogic;
  }
}
