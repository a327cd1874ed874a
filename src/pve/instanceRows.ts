import type { RowOf, TemplateReader } from '../core/TemplateReader';

export type ListRow = RowOf<typeof TemplateReader.FB_LIST>;

const NEVER_OPEN_LEVEL = 999;

/**
 * Rows of the list of battle modes: all unlocked modes, and one that is unlocked soon. `openLevel` returns the player
 * level that unlocks a mode.
 */
export function listedRows(rows: readonly ListRow[], openLevel: (id: number) => number, level: number): ListRow[] {
  const shown = rows.filter(({ show }) => show);
  const levelFor = (row: ListRow) => openLevel(row.id);
  const bySort = (a: ListRow, b: ListRow) => a.sort - b.sort;
  const unlocked = shown.filter((row) => levelFor(row) <= level).sort(bySort);
  const locked = shown.filter((row) => levelFor(row) > level && levelFor(row) !== NEVER_OPEN_LEVEL);
  const [firstLocked] = locked;
  if (!firstLocked) return unlocked;
  // The table is not ordered by level: later rows may be unlocked at the same level as `firstLocked`, or earlier.
  const unlockedSoon = locked.filter((row) => levelFor(row) <= levelFor(firstLocked));
  const [nextMode] = unlockedSoon.sort(bySort);
  return [...unlocked, nextMode];
}
