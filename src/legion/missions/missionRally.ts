import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CAPITAL, CityState, DECLARED_FROM } from '../../worldmap/cityRules';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { isWarTime, hasRight, rally } from '../territory/cityActions';

// Rallies for the cities of missions. A rally calls all members of the legion to a city.

/** Pages of the controller "c_jihuo" for a city: which button for rallies it has. */
enum RallyButton {
  SET,
  CANCEL,
  NONE,
}

/** Calls the legion to a city of a mission. The mission may name a city that the player has not reached yet. */
export function callLegionTo(city: CityCellData): void {
  if (!isWarTime() || !hasRight('declare')) return;
  if (WorldMapData.JudgeCityJump(city.m_nCityID)) rally(city, () => {});
  else prompt(Text.OUT_OF_REACH);
}

export function rallyButtonOf(city: CityCellData | null | undefined): RallyButton {
  if (city?.isFire()) return RallyButton.CANCEL;
  return !city || cannotBeCalledTo(city) ? RallyButton.NONE : RallyButton.SET;
}

/** Whether the legion cannot be called to a city: its own cities, and cities on which war must be declared first. */
function cannotBeCalledTo(city: CityCellData): boolean {
  const grade = city.m_temCity?.cityType ?? 0;
  const needsWar = grade >= DECLARED_FROM && grade < CAPITAL && city.isPlayerCity();
  return city.isMyLegion() || (needsWar && city.m_nState < CityState.DECLARED);
}
