import { NUMBER_COLUMNS } from '../generated/numberColumns';

export type Row = Record<string, any> & { _temSort_: number };
/** Rows by the text of the first column. A plain record, so that whole-number keys come first and rise. */
export type Table = Record<string, Row>;

/** A table file in rows with named fields; without columns or rows it is empty. What its type calls a number is one, whoever wrote the file. */
export function parseTable(text: string, file = ''): Table {
  // Texts hold line breaks and tabs as two signs. Turned here, once for the whole file, they cost next to nothing.
  const { key, data } = JSON.parse(
    text.includes('\\\\') ? text.replaceAll('\\\\n', '\\n').replaceAll('\\\\t', '\\t') : text,
  ) as { key?: string[]; data?: unknown[][] };
  const table = Object.create(null) as Table;
  if (!key || !data) return table;
  const numbers = (NUMBER_COLUMNS[file] ?? '').split(' ').map((column) => key.indexOf(column));
  for (let position = 0; position < data.length; position++) {
    const cells = data[position];
    for (const column of numbers) {
      if (typeof cells[column] !== 'string') continue;
      const number = Number(cells[column]);
      if (!Number.isNaN(number)) cells[column] = number;
    }
    const row = {} as Row;
    for (let i = 0; i < key.length; i++) row[key[i]] = cells[i];
    row._temSort_ = position;
    table[cells[0] as string] = row;
  }
  return table;
}
