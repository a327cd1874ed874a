/**
 * Orders a list so that no row moves under the player's finger. Rows that are shown keep their places, also if their
 * entry is gone. New rows come last.
 */
export function keepRows<T>(shown: readonly T[], now: readonly T[], idOf: (row: T) => unknown): T[] {
  const unplacedRows = new Map(now.map((row) => [idOf(row), row]));
  const kept = shown.map((row) => {
    const id = idOf(row);
    const renewed = unplacedRows.get(id) ?? row;
    unplacedRows.delete(id);
    return renewed;
  });
  return [...kept, ...unplacedRows.values()];
}

/**
 * Milliseconds after the rows of a list have moved in which the rows ignore taps, because such a tap was meant for
 * another row. For lists whose rows cannot keep their places.
 */
export const MOVED_ROW_LOCK_MS = 500;
