import { prompt } from '../../core/prompt';
import { showCity } from '../../worldmap/goToCity';

const NOBODY_NEEDS_YOU = 501137;

/** To a city that needs defenders; false when there is none. */
export function toThreatenedCity(city: number): boolean {
  if (city > 0) showCity(city);
  else prompt(NOBODY_NEEDS_YOU);
  return city > 0;
}
