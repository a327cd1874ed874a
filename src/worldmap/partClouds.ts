import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import { Tween } from '../engine/Tween';
import type { UiObject } from '../engine/ui/UiObject';
import type { CityRow } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';

/** Clouds drift this far while they disappear. */
const CLOUD_DRIFT_PIXELS = 200;
const CLOUD_DRIFT_MS = 1000;

/**
 * Removes the clouds over a city of the world map that opens, and then runs `onEnd`. Some clouds have an animation of
 * their own ("ani1" for the cloud "city1"). All others drift away.
 */
export function partClouds(city: CityRow, onEnd: Callback): void {
  const clouds = WorldMapData.WMapCloudCom;
  const name = city.cloud ?? '';
  const cloud = clouds && name ? clouds.findChild(name) : null;
  const parting = clouds && name.includes('city') ? clouds.findTransition(name.replace('city', 'ani')) : null;
  if (parting) parting.play(onEnd);
  else if (cloud) driftAway(cloud, onEnd);
  else onEnd.run();
}

/** Lets a cloud move to the left and fade, and then runs `onEnd`. */
function driftAway(cloud: UiObject, onEnd: Callback): void {
  const { x } = cloud;
  const end = () => {
    // The clouds are reused when another player logs in.
    cloud.x = x;
    onEnd.run();
  };
  Tween.to(cloud, { x: x - CLOUD_DRIFT_PIXELS, alpha: 0 }, CLOUD_DRIFT_MS, Ease.linear, Callback.of(null, end));
}
