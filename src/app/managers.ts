/*
 * Copies a second set of managers onto `ManageBasis`. None of its keys occurs in the login's set,
 * so neither fill overwrites the other. Code that reads one of these keys has to run after
 * `fillManagers`.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { ManageBasis } from '../core/ManageBasis';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { PlayerLogic } from '../player/PlayerLogic';
import { PropertySLogic } from '../player/PropertySLogic';
import { InstanceListLogic } from '../pve/InstanceListLogic';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { GuideMain } from '../tasks/tutorial/GuideMain';
import { TaskLogic } from '../tasks/TaskLogic';
import { CityData } from '../worldmap/CityData';
import { WorldMap } from '../worldmap/WorldMap';

/**
 * Some entries are instances, others such as `CharData` and `WorldMap` are the imported values
 * themselves, so callers use the members of those directly.
 */
const managers = () => ({
  ActivityLogic: ActivityLogic.inst,
  InstanceListLogic: InstanceListLogic.inst,
  HeroData: HeroData.inst,
  PlayerGroupsData: PlayerGroupsData.inst,
  PropertySLogic: PropertySLogic.inst,
  GuideMain: GuideMain.instance,
  CrossServerLogic: CrossServerLogic.inst,
  CharData,
  ResouMapLogic,
  ResouMapData,
  LegionLogic,
  PlayerLogic,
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
  // Interface merging adds these keys to those that src/app/loginManagers.ts declares. The types
  // promise them from the start, although the values exist only once `fillManagers` has run.
  interface Managers extends ReturnType<typeof managers> {}
}
