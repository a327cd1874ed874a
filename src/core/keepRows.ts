/** Rows where the player sees them, so that none moves under his finger: newcomers stand at the end, and whoever has gone keeps his place. */
export function keepRows<T>(shown: readonly T[], now: readonly T[], idOf: (row: T) => unknown): T[] {
  const left = new Map(now.map((row) => [idOf(row), row]));
  const kept = shown.map((row) => {
    const id = idOf(row);
    const renewed = left.get(id) ?? row;
    left.delete(id);
    return renewed;
  });
  return [...kept, ...left.values()];
}

/** Where rows cannot keep their places: for so long, in milliseconds, nothing that has moved takes a press that was on its way to something else. */
export const MOVED_ROW_LOCK_MS = 500;
