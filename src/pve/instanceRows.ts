import type { RowOf, TemplateReader } from '../core/TemplateReader';

export type ListRow = RowOf<typeof TemplateReader.FB_LIST>;

const NEVER_OPEN_LEVEL = 999;

/** Rows of the list of battle modes: all unlocked modes, and the one that is unlocked next. */
export function listedRows(rows: readonly ListRow[], openLevel: (id: number) => number, level: number): ListRow[] {
  const shown = rows.filter(({ show }) => show);
  const opensAt = (row: ListRow) => openLevel(row.id);
  const bySort = (a: ListRow, b: ListRow) => a.sort - b.sort;
  const open = shown.filter((row) => opensAt(row) <= level).sort(bySort);
  const locked = shown.filter((row) => opensAt(row) > level && opensAt(row) !== NEVER_OPEN_LEVEL);
  const next = locked.length ? opensAt(locked[0]) : 0;
  return [
    ...open,
    ...locked
      .filter((row) => opensAt(row) <= next)
      .sort(bySort)
      .slice(0, 1),
  ];
}
