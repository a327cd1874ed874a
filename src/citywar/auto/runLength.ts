interface Supply {
  /** The large step up. */
  large: number;
  /** Minutes of one turn. */
  turn: number;
  longest: number;
  food: number;
  /** Food that the chosen groups eat in a minute. */
  aMinute: number;
}

/** The longest run of whole turns that the food pays for. */
export const affordable = (food: number, aMinute: number, turn: number): number =>
  aMinute > 0 ? Math.floor(Math.floor(food / aMinute + 1e-6) / turn) * turn : Infinity;

/** The large step up stops once where the food ends. */
export function stepped(minutes: number, delta: number, { large, turn, longest, food, aMinute }: Supply): number {
  const most = affordable(food, aMinute, turn);
  const passesFood = minutes * aMinute <= food && (minutes + delta) * aMinute > food;
  const next = delta === large && passesFood && most !== minutes ? most : minutes + delta;
  return Math.min(longest, Math.max(turn, next));
}
