interface Supply {
  /** Minutes that the large step button adds. */
  large: number;
  /** Minutes that one payment of food covers; runs consist of whole turns. */
  turn: number;
  longest: number;
  food: number;
  /** Food that the chosen groups eat per minute. */
  aMinute: number;
}

/** Longest run in minutes, in whole turns, that the food pays for. */
export const affordable = (food: number, aMinute: number, turn: number): number =>
  aMinute > 0 ? Math.floor(Math.floor(food / aMinute + 1e-6) / turn) * turn : Infinity;

/**
 * Changes the length of a run. A large step that would exceed the food stops at the longest affordable run; the next
 * one goes beyond.
 */
export function stepped(minutes: number, delta: number, { large, turn, longest, food, aMinute }: Supply): number {
  const most = affordable(food, aMinute, turn);
  const passesFood = minutes * aMinute <= food && (minutes + delta) * aMinute > food;
  const next = delta === large && passesFood && most !== minutes ? most : minutes + delta;
  return Math.min(longest, Math.max(turn, next));
}
