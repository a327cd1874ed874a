import { CellDetails } from './RMapFieldInfoData';
import { ElementType } from '../rules';
import type { PartData } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';
import { RMapFieldInfo_Area, RMapFieldInfo_Box, RMapFieldInfo_Collect, RMapFieldInfo_Monster } from './bodies';
import { RMapFieldInfo_Diamond, RMapFieldInfo_GodHero } from './rareBodies';
import {
  RMapFieldInfo_KingwarArea,
  RMapFieldInfo_KingwarBox,
  RMapFieldInfo_KingwarGrail,
  RMapFieldInfo_KingwarMonster,
  RMapFieldInfo_KingwarScore,
} from './warBodies';
import { RMapFieldInfo_MonsterHunter } from './huntedMonsterBody';
import { ResouMapData } from '../ResouMapData';

// Which body the window `RMapFieldInfo` shows for a cell. The body is the part of the window that depends on what is on the
// cell. Each body has a page of the window, and a class that draws it.

/** Pages of the controller `c_Type`: one for each body. */
export enum BodyPage {
  RESOURCE,
  MONSTER,
  PLOT,
  HUNTED_MONSTER,
  WAR_BEACON,
  WAR_GRAIL,
  WAR_CHEST,
  WAR_MONSTER,
  WAR_PLOT,
  KINGS_TREASURE,
  LEGENDARY_HERO,
  RUIN,
}
/** Classes that draw the bodies of the window, by `BodyPage`. */
export const partNode: readonly (new () => RMapFieldInfoPartBase)[] = [
  RMapFieldInfo_Collect,
  RMapFieldInfo_Monster,
  RMapFieldInfo_Area,
  RMapFieldInfo_MonsterHunter,
  RMapFieldInfo_KingwarScore,
  RMapFieldInfo_KingwarGrail,
  RMapFieldInfo_KingwarBox,
  RMapFieldInfo_KingwarMonster,
  RMapFieldInfo_KingwarArea,
  RMapFieldInfo_Diamond,
  RMapFieldInfo_GodHero,
  RMapFieldInfo_Box,
];
/** Page of the window by `ElementType`. */
const PAGES: Record<number, BodyPage | undefined> = {
  [ElementType.RESOURCE]: BodyPage.RESOURCE,
  [ElementType.MONSTER]: BodyPage.MONSTER,
  [ElementType.HUNTED_MONSTER]: BodyPage.HUNTED_MONSTER,
  [ElementType.HUNTED_BOSS]: BodyPage.HUNTED_MONSTER,
  [ElementType.WAR_CHEST]: BodyPage.WAR_CHEST,
  [ElementType.WAR_GRAIL]: BodyPage.WAR_GRAIL,
  [ElementType.WAR_BEACON]: BodyPage.WAR_BEACON,
  [ElementType.LEGENDARY_HERO]: BodyPage.LEGENDARY_HERO,
  [ElementType.RUIN]: BodyPage.RUIN,
  [ElementType.KINGS_TREASURE]: BodyPage.KINGS_TREASURE,
};
/** In the king war, these pages replace the pages of the treasure map. */
const WAR_PAGES: Record<number, BodyPage | undefined> = {
  [BodyPage.MONSTER]: BodyPage.WAR_MONSTER,
  [BodyPage.PLOT]: BodyPage.WAR_PLOT,
};

/** The body that describes what is on the cell. */
export function bodyPageOf({ detailsType, detailsData, hlTMData: element }: PartData): BodyPage {
  const isMonster = detailsType === CellDetails.MONSTER;
  const reportedType = isMonster ? detailsData.elementType : 0;
  const type = reportedType || element?.type || (isMonster ? ElementType.MONSTER : 0);
  const page = PAGES[type] ?? BodyPage.PLOT;
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  return (isKingWar && WAR_PAGES[page]) || page;
}
