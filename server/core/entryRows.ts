// A slice is a named part of the saved state. Most slices are saved in one row of the database, such as "clock". A
// large slice has a row for each of its entries, such as "later/7", and the row "later" for everything else in it.

type Entries = Record<string, unknown>;

/**
 * The field that contains the entries of a slice, by the name of the slice. The field is empty if the slice itself is
 * the record of entries.
 */
const fields = new Map<string, string>();

/** Saves each entry of a world slice in its own row, for a large slice of which few entries change at a time. */
export const saveByEntry = (slice: string, field = ''): void => void fields.set(slice, field);

/** Name of the database row with one entry: "slice/key". */
export const rowOf = (slice: string, key: string | number): string => `${slice}/${key}`;

/** Returns the entries of a slice, or undefined if the slice is saved as a whole. */
export function entriesOf(slice: string, whole: object): Entries | undefined {
  const field = fields.get(slice);
  if (field === undefined) return undefined;
  return field ? (whole as Record<string, Entries>)[field] : (whole as Entries);
}

export const sliceOf = (row: string): string => row.split('/', 1)[0];
const keyOf = (row: string): string => row.slice(row.indexOf('/') + 1);
/** The keys of a slice's entries in the given rows. */
const keysIn = (slice: string, rows: Iterable<string>): string[] =>
  [...rows].filter((row) => row.startsWith(rowOf(slice, ''))).map(keyOf);

type SavedRow = [row: string, value: unknown];

/**
 * The database rows, with their present values, of a slice ("later") or of one entry in it ("later/7"). The value is
 * undefined for an entry that no longer exists. `savedRows`: the names of all rows in the database.
 */
export function rowsOf(name: string, slices: Entries, savedRows: Iterable<string>): Iterable<SavedRow> {
  const slice = sliceOf(name);
  const whole = slices[slice];
  // A slice that could not be saved was removed from memory. Its last saved value stays.
  const wasRemoved = whole === undefined;
  if (wasRemoved) return [];
  const entries = entriesOf(slice, whole as object);
  const isSavedAsWhole = !entries;
  if (isSavedAsWhole) return [[name, whole]];
  const isOneEntry = name !== slice;
  if (isOneEntry) return [[name, entries[keyOf(name)]]];
  return rowsOfLargeSlice(slice, whole as object, entries, savedRows);
}

/**
 * All rows of a large slice: "later" with the slice itself, without its entries, and one row for each entry, such as
 * "later/7". The value of a deleted entry is undefined.
 */
function* rowsOfLargeSlice(
  slice: string,
  whole: object,
  entries: Entries,
  savedRows: Iterable<string>,
): Iterable<SavedRow> {
  const entriesField = fields.get(slice);
  // A slice that has no such field consists only of its entries.
  const withoutEntries = entriesField ? { ...whole, [entriesField]: {} } : {};
  yield [slice, withoutEntries];
  // Entries that were deleted since the last save are only among the saved rows.
  const keys = new Set([...Object.keys(entries), ...keysIn(slice, savedRows)]);
  for (const key of keys) yield [rowOf(slice, key), entries[key]];
}

/** Whether the row of a slice that was just loaded contains its entries, as in worlds of older servers. */
export const hasEntriesInItsRow = (slice: string, whole: object): boolean =>
  Object.keys(entriesOf(slice, whole) ?? {}).length > 0;

/** Adds the entries from their own rows to a slice that was just loaded. */
export function addEntries(slice: string, whole: object, texts: ReadonlyMap<string, string>): void {
  const entries = entriesOf(slice, whole);
  if (!entries) return;
  for (const key of keysIn(slice, texts.keys())) entries[key] = JSON.parse(texts.get(rowOf(slice, key))!);
}

/** Restores the last saved value of a row, without changing the other entries. */
export function forgetRow(row: string, slices: Entries, texts: ReadonlyMap<string, string>): void {
  const slice = sliceOf(row);
  const isEntry = row !== slice;
  const entries = isEntry && entriesOf(slice, slices[slice] as object);
  // The whole slice is loaded again at the next request.
  if (!entries) delete slices[slice];
  else if (texts.has(row)) entries[keyOf(row)] = JSON.parse(texts.get(row)!);
  else delete entries[keyOf(row)];
}
