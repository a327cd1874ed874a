import { CityData } from '../worldmap/CityData';
import { CityState } from '../worldmap/cityRules';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

/**
 * Order of the groups in the window that sends groups to a city. "Here" is that city. Groups that the player can send
 * or revive at once come first.
 */
enum Weight {
  AT_HOME,
  IN_BARRACKS,
  WAITS_ELSEWHERE,
  SETTING_OUT,
  CAN_BE_REVIVED,
  WAITS_HERE,
  FIGHTS_HERE,
  FIGHTS_ELSEWHERE,
  ON_FIELD_MAP,
  IN_KINGS_WAR,
  FALLEN_HERE,
  OTHERS = 100,
}

/**
 * Place of a group in the list of the window that sends groups to the city `curCityID` ("here"). The list begins with
 * the smallest value.
 */
export function getWeight(group: PlayerGroupsItemData): Weight {
  const { nState: place, nStateSecond: activity } = group;
  const isSettingOut = activity === HeroCityWarState.RMAP;
  if (place === HeroState.NORMAL) return isSettingOut ? Weight.SETTING_OUT : Weight.AT_HOME;
  if (place === HeroState.CAMP) return Weight.IN_BARRACKS;
  const isHere = group.getCityID() === group.curCityID;
  const hasFallenHere = isHere && activity === HeroCityWarState.DEAD;
  const canBeRevived = hasFallenHere && group.getRebirthValue() < group.nMaxRebirthValue;
  if (canBeRevived) return Weight.CAN_BE_REVIVED;
  if (place === HeroState.CITY_WAR) return weightInWar(group, isHere);
  if (place === HeroState.RMAP) return Weight.ON_FIELD_MAP;
  if (place === HeroState.DYNASTY) return Weight.IN_KINGS_WAR;
  return hasFallenHere ? Weight.FALLEN_HERE : Weight.OTHERS;
}

function weightInWar(group: PlayerGroupsItemData, isHere: boolean): Weight {
  const cityState = CityData.inst.getCityInfo(group.getCityID())?.m_nState ?? 0;
  const hasBattleBegun = cityState >= CityState.FOUGHT_FOR;
  if (isHere) return hasBattleBegun ? Weight.FIGHTS_HERE : Weight.WAITS_HERE;
  return hasBattleBegun ? Weight.FIGHTS_ELSEWHERE : Weight.WAITS_ELSEWHERE;
}

/** Sorts by `getWeight`, and older groups before younger ones. */
export function onSortGroup(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
  return getWeight(a) - getWeight(b) || a.nCreateTime - b.nCreateTime || a.nUID - b.nUID;
}

/** Pages of the controller `c_state`, which selects the texts and buttons in the row of a group. */
export enum DispatchPage {
  CAN_MARCH_ON = 6,
  REVIVE = 8,
  FREE = 10,
  OTHER_WAR = 11,
  CAN_LEAVE_BARRACKS = 12,
  BUSY_ON_MAP = 13,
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
 * What the row of a group shows in the window that chooses a group for `destination`. The row depends on where the
 * group is now, and on whether that is the destination. `cityId`: the city, if the destination is a city war.
 */
export function dispatchPage(group: PlayerGroupsItemData, destination: HeroState, cityId: number): DispatchPage {
  const isThere = group.nState === destination;
  switch (group.nState) {
    case HeroState.NORMAL:
      return pageAtHome(group, destination);
    case HeroState.CAMP:
      return isThere ? DispatchPage.IN_BARRACKS : DispatchPage.CAN_LEAVE_BARRACKS;
    case HeroState.RMAP:
      return isThere ? DispatchPage.CAN_MARCH_ON : DispatchPage.BUSY_ON_MAP;
    case HeroState.DYNASTY:
      return isThere ? DispatchPage.IN_KINGS_WAR : DispatchPage.BUSY_ON_MAP;
    case HeroState.CITY_AUTO:
      return DispatchPage.AUTOMATIC;
    default:
      return pageInCityWar(group, cityId);
  }
}

function pageAtHome({ nStateSecond }: PlayerGroupsItemData, destination: HeroState): DispatchPage {
  if (destination === HeroState.RMAP) return DispatchPage.FOR_FIELD_MAP;
  if (destination === HeroState.DYNASTY) return DispatchPage.FOR_KINGS_WAR;
  return nStateSecond === HeroCityWarState.RMAP ? DispatchPage.SETTING_OUT : DispatchPage.FREE;
}

/** Row of a group in a city war: either in the war for `cityId`, which is its destination, or in another one. */
function pageInCityWar(group: PlayerGroupsItemData, cityId: number): DispatchPage {
  const isBeaten = group.nStateSecond === HeroCityWarState.DEAD;
  if (group.getCityID() === cityId) return isBeaten ? DispatchPage.REVIVE : DispatchPage.FIGHTING_HERE;
  if (isBeaten) return DispatchPage.BEATEN_ELSEWHERE;
  return group.nStateSecond === HeroCityWarState.COMBAT ? DispatchPage.FIGHTING_ELSEWHERE : DispatchPage.OTHER_WAR;
}
