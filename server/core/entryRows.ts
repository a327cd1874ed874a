type Entries = Record<string, unknown>;

/** The fields that hold the entries of such slices; none where the slice itself does. */
const fields = new Map<string, string>();

/** For a large slice of the world of which few entries change at a time: each is saved in a row of its own. */
export const saveByEntry = (slice: string, field = ''): void => void fields.set(slice, field);

export const rowOf = (slice: string, key: string | number): string => `${slice}/${key}`;

/** Nothing where a slice is saved as a whole. */
export function entriesOf(slice: string, whole: object): Entries | undefined {
  const field = fields.get(slice);
  return field ? (whole as Record<string, Entries>)[field] : field === '' ? (whole as Entries) : undefined;
}

export const sliceOf = (row: string): string => row.split('/', 1)[0];
const keysIn = (slice: string, rows: Iterable<string>) =>
  [...rows].flatMap((row) => (row.startsWith(rowOf(slice, '')) ? row.slice(slice.length + 1) : []));

/** What is to stand in the row of an entry, or in all rows of a slice; nothing in the rows of entries that are gone. */
export function* rowsOf(
  name: string,
  slices: Entries,
  rows: Iterable<string>,
): Iterable<[row: string, value: unknown]> {
  const slice = sliceOf(name);
  const whole = slices[slice];
  // It could not be saved, nor anything else that time: what was saved before it holds.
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

/** Puts the entries into a slice that has just been read. False when it holds some itself, as in older worlds. */
export function addEntries(slice: string, whole: object, texts: ReadonlyMap<string, string>): boolean {
  const entries = entriesOf(slice, whole);
  if (!entries) return true;
  const isBare = !Object.keys(entries).length;
  for (const key of keysIn(slice, texts.keys())) entries[key] = JSON.parse(texts.get(rowOf(slice, key))!);
  return isBare;
}

/** Puts what stands in a row back to what was saved last, and leaves the other entries as they are. */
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
