type Entries = Record<string, unknown>;

/**
 * By the name of a slice (a part of the saved state): the field that contains its entries. The field is empty if the
 * slice itself is the record of entries.
 */
const fields = new Map<string, string>();

/** Saves each entry of a world slice in its own row, for a large slice of which few entries change at a time. */
export const saveByEntry = (slice: string, field = ''): void => void fields.set(slice, field);

export const rowOf = (slice: string, key: string | number): string => `${slice}/${key}`;

/** Returns the entries of a slice, or undefined if the slice is saved as a whole. */
export function entriesOf(slice: string, whole: object): Entries | undefined {
  const field = fields.get(slice);
  return field ? (whole as Record<string, Entries>)[field] : field === '' ? (whole as Entries) : undefined;
}

export const sliceOf = (row: string): string => row.split('/', 1)[0];
const keysIn = (slice: string, rows: Iterable<string>) =>
  [...rows].flatMap((row) => (row.startsWith(rowOf(slice, '')) ? row.slice(slice.length + 1) : []));

/**
 * The values for the row of one entry, or for all rows of a slice. The value is undefined for an entry that no longer
 * exists.
 */
export function* rowsOf(
  name: string,
  slices: Entries,
  rows: Iterable<string>,
): Iterable<[row: string, value: unknown]> {
  const slice = sliceOf(name);
  const whole = slices[slice];
  // The slice was removed from memory because it could not be saved. Its last saved value stays.
  if (whole === undefined) return;
  const entries = entriesOf(slice, whole as object);
  if (!entries) yield [name, whole];
  else if (name !== slice) yield [name, entries[name.slice(slice.length + 1)]];
  else {
    yield [name, entries === whole ? {} : { ...(whole as object), [fields.get(slice)!]: {} }];
    for (const key of new Set([...Object.keys(entries), ...keysIn(slice, rows)]))
      yield [rowOf(slice, key), entries[key]];
  }
}

/**
 * Adds the entries from their own rows to a slice that was just loaded. Returns false if the slice's own row contains
 * entries, as in worlds of older servers.
 */
export function addEntries(slice: string, whole: object, texts: ReadonlyMap<string, string>): boolean {
  const entries = entriesOf(slice, whole);
  if (!entries) return true;
  const isBare = !Object.keys(entries).length;
  for (const key of keysIn(slice, texts.keys())) entries[key] = JSON.parse(texts.get(rowOf(slice, key))!);
  return isBare;
}

/** Restores the last saved value of a row, without changing the other entries. */
export function forgetRow(row: string, slices: Entries, texts: ReadonlyMap<string, string>): void {
  const slice = sliceOf(row);
  const entries = row !== slice && entriesOf(slice, slices[slice] as object);
  if (!entries) delete slices[slice];
  else {
    const key = row.slice(slice.length + 1);
    if (texts.has(row)) entries[key] = JSON.parse(texts.get(row)!);
    else delete entries[key];
  }
}
