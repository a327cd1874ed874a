import { prompt } from '../../core/prompt';
import { showCity } from '../../worldmap/goToCity';

const NOBODY_NEEDS_YOU_TEXT = 501137;

/** Opens a city that needs defenders. Returns false if there is none. */
export function toThreatenedCity(city: number): boolean {
  if (city > 0) showCity(city);
  else prompt(NOBODY_NEEDS_YOU_TEXT);
  return city > 0;
}
