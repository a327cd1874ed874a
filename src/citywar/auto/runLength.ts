/** Tolerance for rounding errors of the divisions. */
export const ROUNDING_ERROR = 1e-6;

interface Supply {
  /** Minutes that the large step button adds. */
  large: number;
  /** Minutes that one payment of food covers. The automatic city war always lasts a multiple of this number. */
  minutesPerTurn: number;
  longest: number;
  food: number;
  /** Food that the chosen groups eat per minute. */
  foodPerMinute: number;
}

/** Most minutes of automatic city war that the food pays for, as a multiple of `minutesPerTurn`. */
export const affordableMinutes = (food: number, foodPerMinute: number, minutesPerTurn: number): number => {
  if (foodPerMinute <= 0) return Infinity;
  const minutes = Math.floor(food / foodPerMinute + ROUNDING_ERROR);
  return Math.floor(minutes / minutesPerTurn) * minutesPerTurn;
};

/**
 * Duration of the automatic city war after the player has tapped a button that changes it by `delta` minutes. The
 * player may choose more than his food pays for, but the large step up first stops at the longest affordable duration.
 * For example, with large steps of 60 minutes and food for 100, two steps lead from 60 minutes to 100 and then to 160.
 */
export function minutesAfterStep(
  minutes: number,
  delta: number,
  { large, minutesPerTurn, longest, food, foodPerMinute }: Supply,
): number {
  const next = minutes + delta;
  const isLargeStepUp = delta === large;
  const isAffordable = (duration: number) => duration * foodPerMinute <= food;
  const longestAffordable = affordableMinutes(food, foodPerMinute, minutesPerTurn);
  const passesLimit = isAffordable(minutes) && !isAffordable(next) && minutes !== longestAffordable;
  const duration = isLargeStepUp && passesLimit ? longestAffordable : next;
  return Math.min(longest, Math.max(minutesPerTurn, duration));
}
