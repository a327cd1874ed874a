/** What decides about the place of an entry in the preview of a pool. */
export interface PreviewEntry {
  item: string;
  /** A hero or a troop type. */
  isUnit: boolean;
  grade: number;
  star: number;
  id: number;
  isFeatured: boolean;
  /** The city that he waits for, or 0. */
  lockedBy: number;
}

/** Units before items, the best first; heroes who wait for a city lead their grade, the nearest city first. */
function sortFun(a: PreviewEntry, b: PreviewEntry): number {
  return (
    Number(b.isUnit) - Number(a.isUnit) ||
    Number(b.isFeatured) - Number(a.isFeatured) ||
    b.grade - a.grade ||
    (a.lockedBy && b.lockedBy ? a.lockedBy - b.lockedBy : b.lockedBy - a.lockedBy) ||
    b.star - a.star ||
    b.id - a.id
  );
}

export type PreviewRow = { title: number } | { entries: PreviewEntry[] };

/** The title above what is no unit. */
export const ITEMS = 0;

/** Lines of entries; with titles one above each grade and one above the items. */
export function previewRows(entries: readonly PreviewEntry[], withTitles: boolean, perLine: number): PreviewRow[] {
  const rows: PreviewRow[] = [];
  let title = -1;
  for (const entry of [...entries].sort(sortFun)) {
    // The hero of an event leads even better ones; they stand below his title.
    const due = entry.isUnit ? (title === -1 || title > entry.grade ? entry.grade : title) : ITEMS;
    if (withTitles && due !== title) {
      title = due;
      rows.push({ title });
    }
    const line = rows[rows.length - 1];
    if (line && 'entries' in line && line.entries.length < perLine) line.entries.push(entry);
    else rows.push({ entries: [entry] });
  }
  return rows;
}
