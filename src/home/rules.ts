import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';

/** The type of buildings that can be pulled down. */
export const REMOVABLE = 1001;

/** Seconds of production that are worth a harvest. */
export const HARVEST_FROM = 701038;

/** Gold for a building or a research that is to be done at once: for its time, and for the resources that the player lacks. */
export function priceOfHaste(
  seconds: number,
  lacks: readonly { id: number; count: number }[],
  setting: (id: SettingId) => number,
  freeSeconds: SettingId = Setting.FREE_BUILDING_SECONDS,
): number {
  const forTime = Math.ceil(Math.max(seconds - setting(freeSeconds), 0) / setting(Setting.SECONDS_PER_GOLD));
  return lacks.reduce(
    (sum, { id, count }) =>
      sum + Math.ceil(count / setting((Setting.SILVER_PER_GOLD + id - GameDataConfig.RESOURCE_ID_SILVER) as SettingId)),
    forTime,
  );
}

/** What a larger territory makes of the bonus of prosperity; `rate` is a share in ten-thousandths. */
export const withTerritory = (flat: number, rate: number): number => Math.floor((flat * (10000 + rate)) / 10000);
