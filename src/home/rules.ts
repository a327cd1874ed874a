import { GameDataConfig } from '../core/GameDataConfig';

/** The setting with the seconds for which nobody pays. */
export const FREE_WINDOW = 702002;
const SECONDS_PER_GOLD = 100109;
/** What one gold is worth of silver; the resources after it follow. */
const SILVER_PER_GOLD = 100104;
/** The type of buildings that can be pulled down. */
export const REMOVABLE = 1001;

/** Gold for a building that is to stand at once: for its time, and for the resources that the player lacks. */
export function priceOfHaste(
  seconds: number,
  lacks: readonly { id: number; count: number }[],
  setting: (id: number) => number,
): number {
  const forTime = Math.ceil(Math.max(seconds - setting(FREE_WINDOW), 0) / setting(SECONDS_PER_GOLD));
  return lacks.reduce(
    (sum, { id, count }) => sum + Math.ceil(count / setting(SILVER_PER_GOLD + id - GameDataConfig.RESOURCE_ID_SILVER)),
    forTime,
  );
}
