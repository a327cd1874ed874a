/** A possible reward in the preview of a pool, with the data that decide its place in the list. */
export interface PreviewEntry {
  item: string;
  /** Whether the entry is a hero or a troop type. */
  isUnit: boolean;
  grade: number;
  star: number;
  id: number;
  isFeatured: boolean;
  /** Id of the city whose campaign battles must be won before the hero can be drawn; 0 for none. */
  lockedBy: number;
}

/**
 * Sorts units before items, the featured hero before other units, and higher grades first. In each grade, heroes that
 * are locked until a city is won come first, in ascending order of city id.
 */
function sortFun(a: PreviewEntry, b: PreviewEntry): number {
  const isLocked = ({ lockedBy }: PreviewEntry) => lockedBy > 0;
  return (
    Number(b.isUnit) - Number(a.isUnit) ||
    Number(b.isFeatured) - Number(a.isFeatured) ||
    b.grade - a.grade ||
    Number(isLocked(b)) - Number(isLocked(a)) ||
    a.lockedBy - b.lockedBy ||
    b.star - a.star ||
    b.id - a.id
  );
}

export type PreviewRow = { title: number } | { entries: PreviewEntry[] };

/** `title` of the heading above the items. Headings above heroes and troop types have their grade as `title`. */
export const ITEMS = 0;
const NO_TITLE = -1;

/** Divides the entries into rows. `withTitles` adds a title above each grade and above the items. */
export function previewRows(entries: readonly PreviewEntry[], withTitles: boolean, perLine: number): PreviewRow[] {
  const rows: PreviewRow[] = [];
  let currentTitle = NO_TITLE;
  for (const entry of [...entries].sort(sortFun)) {
    // A title is the grade of the units below it, or `ITEMS`.
    const title = titleAbove(entry, currentTitle);
    if (withTitles && title !== currentTitle) {
      currentTitle = title;
      rows.push({ title });
    }
    const lastRow = rows[rows.length - 1];
    const fitsIntoLastRow = lastRow && 'entries' in lastRow && lastRow.entries.length < perLine;
    if (fitsIntoLastRow) lastRow.entries.push(entry);
    else rows.push({ entries: [entry] });
  }
  return rows;
}

/** Title below which an entry is listed, if the entry before it is listed below `currentTitle`. */
function titleAbove({ isUnit, grade }: PreviewEntry, currentTitle: number): number {
  if (!isUnit) return ITEMS;
  // The featured hero comes first, even if other heroes have a higher grade. Heroes with a higher grade are then
  // listed below his title.
  const isOfHigherGrade = currentTitle !== NO_TITLE && grade >= currentTitle;
  return isOfHigherGrade ? currentTitle : grade;
}
