import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';

/** The type of buildings that can be pulled down. */
export const REMOVABLE = 1001;

/** Gold for a building that is to stand at once: for its time, and for the resources that the player lacks. */
export function priceOfHaste(
  seconds: number,
  lacks: readonly { id: number; count: number }[],
  setting: (id: SettingId) => number,
): number {
  const forTime = Math.ceil(
    Math.max(seconds - setting(Setting.FREE_BUILDING_SECONDS), 0) / setting(Setting.SECONDS_PER_GOLD),
  );
  return lacks.reduce(
    (sum, { id, count }) =>
      sum + Math.ceil(count / setting((Setting.SILVER_PER_GOLD + id - GameDataConfig.RESOURCE_ID_SILVER) as SettingId)),
    forTime,
  );
}
