import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { WATCHMAN, postsOf } from '../seatRules';
import { officeState } from './offices';

/** Finds an office of the lowest type that no player holds, in a city that the player has cleared. For the tutorial. */
export function findFreeOffice(): { cityId: number; index: number } | null {
  for (const { id: cityId, officerid } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
    if (!officerid || !ManageBasis.classes.WorldMapData.getCityIsClearance(cityId)) continue;
    // `fake` is 1 while no player holds the office.
    const isFree = (index: number) => officeState(cityId, index)?.fake === 1;
    const index = postsOf({ officerid }).findIndex((post, i) => post % 100 === WATCHMAN && isFree(i));
    if (index >= 0) return { cityId, index };
  }
  return null;
}
