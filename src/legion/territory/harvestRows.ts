import { numberSetting } from '../../core/numberSetting';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';

// What the player and his legion can do with a city in a season: harvest it, conquer it, or give it up.

const NEARLY_EMPTY_SETTING = 1022059;

export interface Row {
  city: CityCellData;
  isOwn: boolean;
  /** How often the player can harvest the city now. */
  harvests: number;
  stockPercent: number;
  /** Whether a road leads from the legion's cities to this one. */
  hasRoad: boolean;
  /** Whether the legion's level lets it hold this city too. */
  canBeHeld: boolean;
}

/** Pages of a city's controller "c_own". */
export enum Harvest {
  OTHER_OWNER,
  READY,
  NOTHING_YET,
}

/** Pages of a city's controller "c_power": what an own city with hardly any stock shows. */
export enum Stock {
  NEARLY_EMPTY,
  NEARLY_EMPTY_CAN_GIVE_UP,
  ENOUGH,
}

/** Pages of a city's controller "c_line": whether the legion can conquer it. */
export enum Reach {
  OWN,
  NO_ROAD,
  LEVEL_TOO_LOW,
  CONQUERABLE,
}

/** What the list of cities shows and sorts by: the player's harvests there, and whether his legion can conquer it. */
export function rowOf(city: CityCellData): Row {
  const { m_nCityID: id } = city;
  return {
    city,
    isOwn: city.isMyLegion(),
    harvests: LegionData.inst.m_mapLegionHarvest[id]?.getCrossHarvestValue() ?? 0,
    stockPercent: city.resourcePercentageValue(),
    hasRoad: CityData.inst.isCityRoute(id),
    // False if the level of the legion does not allow it another city like this.
    canBeHeld: CityData.inst.isDominate(id),
  };
}

/** Order of the cities: own ones with a harvest, other own ones, then the others by how easily they can be conquered. */
export function sortKey(row: Row): number {
  const order = [Reach.OWN, Reach.CONQUERABLE, Reach.LEVEL_TOO_LOW, Reach.NO_ROAD];
  const hasHarvest = row.isOwn && row.harvests > 0;
  return hasHarvest ? -1 : order.indexOf(reachOf(row));
}

export function reachOf({ isOwn, hasRoad, canBeHeld }: Row): Reach {
  if (isOwn) return Reach.OWN;
  if (!hasRoad) return Reach.NO_ROAD;
  return canBeHeld ? Reach.CONQUERABLE : Reach.LEVEL_TOO_LOW;
}

export const canHarvest = ({ isOwn, harvests, stockPercent }: Row): boolean =>
  isOwn && harvests > 0 && stockPercent > 0;

export function harvestPageOf(row: Row): Harvest {
  if (canHarvest(row)) return Harvest.READY;
  return row.isOwn ? Harvest.NOTHING_YET : Harvest.OTHER_OWNER;
}

/** Whether a city of the legion has hardly any stock left, so that the player may want to give it up. */
export function stockPageOf({ isOwn, stockPercent }: Row): Stock {
  const isNearlyEmpty = isOwn && stockPercent <= numberSetting(NEARLY_EMPTY_SETTING);
  if (!isNearlyEmpty) return Stock.ENOUGH;
  return LegionData.inst.factionJudge('drop') ? Stock.NEARLY_EMPTY_CAN_GIVE_UP : Stock.NEARLY_EMPTY;
}
