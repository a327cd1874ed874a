import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import type { TableRows } from '../../core/TableRows';
import type { UiButton } from '../../engine/ui/UiButton';
import { CityData } from '../../worldmap/CityData';
import { CitySize, CityState } from '../../worldmap/cityRules';
import { WorldMapData } from '../../worldmap/WorldMapData';

/** Pages of the controller `c1_state`, which shows the state of a city in a list. */
enum CityPage {
  /** A city of the player's legion in which many groups wait already, so that each of them earns less. */
  OWN_AND_FULL,
  OWN,
  OTHERS,
}

/**
 * Whether groups of the automatic city war can go to a city. The player must have won all campaign battles of the city.
 * The city must belong to his legion, or be a small city that belongs to no player's legion.
 */
export function takesAutoGroups(id: number): boolean {
  const city = CityData.inst.getCityInfo(id);
  if (!city || !WorldMapData.getCityIsClearance(id)) return false;
  return city.isMyLegion() || (!city.isPlayerCity() && city.getCityType() === CitySize.SMALL);
}

/** Draws a city in a list: its owner, whether it is full, and whether it is fought for. */
export function drawCity(row: UiButton<'Force/city_pick'>, { id, name }: TableRows['CITY']): void {
  const city = CityData.inst.getCityInfo(id);
  const isFull = (city?.getMyLegionAutoGropsNum() ?? 0) >= numberSetting(Setting.CITY_CROWD);
  const ownPage = isFull ? CityPage.OWN_AND_FULL : CityPage.OWN;
  row.title = name;
  row.setPage('c1_state', city?.isMyLegion() ? ownPage : CityPage.OTHERS);
  row.setPage('c1_iffight', (city?.m_nState ?? 0) >= CityState.FOUGHT_FOR);
}
