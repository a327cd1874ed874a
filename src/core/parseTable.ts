// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type Row = Record<string, any> & { _temSort_: number };
/** Rows by the text of the first column. A plain record, so that whole-number keys come first and rise. */
export type Table = Record<string, Row>;

/** A table as the archive holds it, in rows with named fields. Without columns or rows it is empty. */
export function parseTable(file: { key?: string[]; data?: unknown[][] } | null): Table {
  const table = Object.create(null) as Table;
  if (!file?.key || !file.data) return table;
  const { key, data } = file;
  for (let position = 0; position < data.length; position++) {
    const cells = data[position];
    const row = {} as Row;
    for (let i = 0; i < key.length; i++) {
      const cell = cells[i];
      row[key[i]] = typeof cell === 'string' && cell.includes('\\') ? cell.replaceAll('\\n', '\n').replaceAll('\\t', '\t') : cell;
    }
    row._temSort_ = position;
    table[String(cells[0])] = row;
  }
  return table;
}
