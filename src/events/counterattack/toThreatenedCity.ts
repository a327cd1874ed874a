import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';

const NOBODY_NEEDS_YOU = 501137;

/** To a city that needs defenders; false when there is none. */
export function toThreatenedCity(city: number): boolean {
  if (city <= 0) {
    prompt(NOBODY_NEEDS_YOU);
    return false;
  }
  ManageBasis.SceneManage.changeScene(
    SceneType.WMAP,
    false,
    Callback.of(null, () => ManageBasis.WorldMap.MapMoveToCity(city, true, true, true)),
  );
  return true;
}
