import { prompt } from '../../core/prompt';
import { showCity } from '../../worldmap/goToCity';

const NO_CITY_NEEDS_HELP_TEXT = 501137;

/** Opens a city that needs defenders. If there is none (`city` is 0), informs the player and returns false. */
export function toThreatenedCity(city: number): boolean {
  if (city > 0) showCity(city);
  else prompt(NO_CITY_NEEDS_HELP_TEXT);
  return city > 0;
}
