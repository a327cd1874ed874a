import { ManageBasis } from '../../core/ManageBasis';
import type { Source } from './sourcePlaces';

// Buildings of the player's city to which links lead.

/** `isBd`: whether the source names a building. `isOpen`: whether the player has it; true if none is named. */
export function isBdOpen(source: Source): { isBd: boolean; isOpen: boolean } {
  const key = Object.keys(source.dropData).find((name) => name.includes('bd_'));
  return key ? { isBd: true, isOpen: !!buildingOf(key, source.dropData[key]) } : { isBd: false, isOpen: true };
}

/**
 * Finds the building that a link names. For example, "bd_viewbytype:1001_harvest" is a building of type 1001 that can
 * be harvested.
 */
export function buildingOf(key: string, text: string) {
  const [wanted, state] = text.split('_');
  const homes = ManageBasis.classes.BuildData.instance;
  const value = Number(wanted);
  if (key === 'bd_viewbytype') return homes.getBuildByBuildType(value, state);
  if (key === 'bd_viewbyotype') return homes.getBuildByBuildKey('otype', value, state);
  return homes.getBuildByBuildID(value, state);
}
