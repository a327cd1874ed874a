// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Row = Record<string, any> & { _temSort_: number };
/** Rows by the text of the first column. A plain record, so that whole-number keys come first and rise. */
export type Table = Record<string, Row>;

/** A table file in rows with named fields; without columns or rows it is empty. */
export function parseTable(text: string): Table {
  // Texts hold line breaks and tabs as two signs. Turned here, once for the whole file, they cost next to nothing.
  const { key, data } = JSON.parse(
    text.includes('\\\\') ? text.replaceAll('\\\\n', '\\n').replaceAll('\\\\t', '\\t') : text,
  ) as { key?: string[]; data?: unknown[][] };
  const table = Object.create(null) as Table;
  if (!key || !data) return table;
  for (let position = 0; position < data.length; position++) {
    const cells = data[position];
    const row = {} as Row;
    for (let i = 0; i < key.length; i++) row[key[i]] = cells[i];
    row._temSort_ = position;
    table[cells[0] as string] = row;
  }
  return table;
}
