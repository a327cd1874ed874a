import { CharData } from '../../player/CharData';
import { PropertySLogic } from '../../player/PropertySLogic';
import { BuildData } from '../BuildData';
import { techNeeds } from './techRules';

// Conditions for the research of a technology: buildings, other technologies, and resources. Each condition also says
// how far the player is. `TechLogic.getTechUnlockNeed` lists the conditions of a technology.

export interface BuildingNeed {
  buildID: number;
  buildLevel: number;
  /**
   * `buildNum`: number of buildings that must have the level `buildLevel`. `buildCurNum`: number of buildings that have
   * it.
   */
  buildNum: number;
  buildCurNum: number;
}

interface TechNeed {
  techID: number;
  techLevel: number;
  techCurLevel: number;
}

export interface ItemNeed {
  itemID: number;
  itemNum: number;
  itemCurNum: number;
}

export type Need = BuildingNeed | TechNeed | ItemNeed;

export function isMet(need: Need): boolean {
  if ('buildID' in need) return need.buildCurNum >= need.buildNum;
  return 'techID' in need ? need.techCurLevel >= need.techLevel : need.itemCurNum >= need.itemNum;
}

/** The condition that the player has a number of buildings with a certain level, and how many he has. */
function buildingNeed({ id, level, count }: { id: number; level: number; count: number }): BuildingNeed {
  const buildings = BuildData.instance.getBuildArrayByBuildID(id);
  const buildCurNum = buildings.filter((building) => building.level >= level).length;
  return { buildID: id, buildLevel: level, buildNum: count, buildCurNum };
}

/**
 * The buildings and technologies that a tree or a level needs. `levelOf` returns the player's level of a technology.
 * `techNeeds` explains the other arguments.
 */
export function needsWithoutCost(levelOf: (techID: number) => number, unlock: string, pretech?: string): Need[] {
  const { buildings, techs } = techNeeds(unlock, pretech);
  return [
    ...buildings.map(buildingNeed),
    ...techs.map(({ id, level }) => ({ techID: id, techLevel: level, techCurLevel: levelOf(id) })),
  ];
}

/** The player's bonuses can make the research of `techID` cheaper than the table says (`usualAmount`). */
export const resourceNeed = (techID: number, resource: number, usualAmount: number): ItemNeed => ({
  itemID: resource,
  itemNum: PropertySLogic.getTechAttr(techID, resource, usualAmount),
  itemCurNum: CharData.getResValue(resource),
});
