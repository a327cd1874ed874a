/** Limits a value to the range from `lowest` to `highest`. If the range is empty, returns `lowest`. */
export function clamp(value: number, lowest: number, highest: number): number {
  return Math.max(lowest, Math.min(value, highest));
}
