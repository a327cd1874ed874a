interface Supply {
  /** Minutes that the large step button adds. */
  large: number;
  /** Minutes that one payment of food covers. The automatic city war always lasts a multiple of this number. */
  turn: number;
  longest: number;
  food: number;
  /** Food that the chosen groups eat per minute. */
  aMinute: number;
}

/** Most minutes of automatic city war that the food pays for, as a multiple of `turn`. */
export const affordable = (food: number, aMinute: number, turn: number): number =>
  aMinute > 0 ? Math.floor(Math.floor(food / aMinute + 1e-6) / turn) * turn : Infinity;

/**
 * Changes the duration of the automatic city war by `delta` minutes. The first large step that the food cannot pay for
 * stops at the longest affordable duration. The next step goes beyond it.
 */
export function stepped(minutes: number, delta: number, { large, turn, longest, food, aMinute }: Supply): number {
  const most = affordable(food, aMinute, turn);
  const passesFood = minutes * aMinute <= food && (minutes + delta) * aMinute > food;
  const next = delta === large && passesFood && most !== minutes ? most : minutes + delta;
  return Math.min(longest, Math.max(turn, next));
}
