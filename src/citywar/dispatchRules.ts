import { CityData } from '../worldmap/CityData';
import { CityState } from '../worldmap/cityRules';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

const LAST_WEIGHT = 100;

const isHere = (group: PlayerGroupsItemData) => group.getCityID() === group.curCityID;

/**
 * Sort key of a group in the window that sends groups to the city `curCityID`. Groups with a smaller key come first.
 */
export function getWeight(group: PlayerGroupsItemData): number {
  const { nState, nStateSecond } = group;
  const hasFallen = nStateSecond === HeroCityWarState.DEAD && isHere(group);
  if (nState === HeroState.NORMAL) return nStateSecond === HeroCityWarState.RMAP ? 3 : 0;
  if (nState === HeroState.CAMP) return 1;
  const inWar = nState === HeroState.CITY_WAR;
  const isFoughtFor = inWar && (CityData.inst.getCityInfo(group.getCityID())?.m_nState ?? 0) >= CityState.FOUGHT_FOR;
  if (inWar && !isFoughtFor && !isHere(group)) return 2;
  if (hasFallen && group.getRebirthValue() < group.nMaxRebirthValue) return 4;
  if (inWar) return isHere(group) ? (isFoughtFor ? 6 : 5) : 7;
  if (nState === HeroState.RMAP) return 8;
  if (nState === HeroState.DYNASTY) return 9;
  return hasFallen ? 10 : LAST_WEIGHT;
}

export function onSortGroup(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
  return getWeight(a) - getWeight(b) || a.nCreateTime - b.nCreateTime || a.nUID - b.nUID;
}

/** Pages of the controller `c_state`, which selects the texts and buttons in the row of a group. */
export enum DispatchPage {
  FROM_MAP = 6,
  REVIVE = 8,
  FREE = 10,
  OTHER_WAR = 11,
  FROM_BARRACKS = 12,
  MARCHING = 13,
  FIGHTING_ELSEWHERE = 14,
  BEATEN_ELSEWHERE = 15,
  FOR_FIELD_MAP = 16,
  IN_BARRACKS = 19,
  SETTING_OUT = 20,
  FOR_KINGS_WAR = 22,
  FIGHTING_HERE = 23,
  AUTOMATIC = 24,
  IN_KINGS_WAR = 26,
}

/**
 * Page of `c_state` for the row of a group in the window that chooses a group for `goal`, for example for a city war.
 */
export function dispatchPage(group: PlayerGroupsItemData, goal: HeroState, cityId: number): DispatchPage {
  const { nState, nStateSecond } = group;
  if (nState === HeroState.NORMAL) {
    if (goal === HeroState.RMAP) return DispatchPage.FOR_FIELD_MAP;
    if (goal === HeroState.DYNASTY) return DispatchPage.FOR_KINGS_WAR;
    return nStateSecond === HeroCityWarState.RMAP ? DispatchPage.SETTING_OUT : DispatchPage.FREE;
  }
  if (nState === HeroState.CAMP) return goal === HeroState.CAMP ? DispatchPage.IN_BARRACKS : DispatchPage.FROM_BARRACKS;
  if (nState === HeroState.RMAP) return goal === HeroState.RMAP ? DispatchPage.FROM_MAP : DispatchPage.MARCHING;
  if (nState === HeroState.DYNASTY)
    return goal === HeroState.DYNASTY ? DispatchPage.IN_KINGS_WAR : DispatchPage.MARCHING;
  if (nState === HeroState.CITY_AUTO) return DispatchPage.AUTOMATIC;
  const isBeaten = nStateSecond === HeroCityWarState.DEAD;
  if (group.getCityID() === cityId) return isBeaten ? DispatchPage.REVIVE : DispatchPage.FIGHTING_HERE;
  if (isBeaten) return DispatchPage.BEATEN_ELSEWHERE;
  return nStateSecond === HeroCityWarState.COMBAT ? DispatchPage.FIGHTING_ELSEWHERE : DispatchPage.OTHER_WAR;
}
