import { NUMBER_COLUMNS } from '../generated/numberColumns';

export type Row = Record<string, any> & { _temSort_: number };
/** Rows by the text of the first column. A plain record, so that whole-number keys come first and rise. */
export type Table = Record<string, Row>;

/** Of tables that come numbered, the schema describes the first. */
const numberColumnsOf = (file: string): string[] | undefined =>
  [file, file.replace(/_\d+$/, '_1'), file.replace(/_\d+$/, '')]
    .flatMap((name) => NUMBER_COLUMNS[name] ?? [])[0]
    ?.split(' ');

/**
 * A table file in rows with named fields; without columns or rows it is empty.
 * Files may hold 410 as "410" and the other way round: cells of a known table get the type of their column.
 */
export function parseTable(text: string, file = ''): Table {
  // Texts hold line breaks and tabs as two signs. Turned here, once for the whole file, they cost next to nothing.
  const { key, data } = JSON.parse(
    text.includes('\\\\') ? text.replaceAll('\\\\n', '\\n').replaceAll('\\\\t', '\\t') : text,
  ) as { key?: string[]; data?: unknown[][] };
  const table = Object.create(null) as Table;
  if (!key || !data) return table;
  const numbers = numberColumnsOf(file);
  const types = key.map((column) => numbers && (numbers.includes(column) ? 'number' : 'string'));
  for (let position = 0; position < data.length; position++) {
    const cells = data[position];
    const row = {} as Row;
    for (let i = 0; i < key.length; i++) {
      const cell = cells[i];
      row[key[i]] = types[i] && typeof cell !== types[i] ? retyped(cell) : cell;
    }
    row._temSort_ = position;
    table[cells[0] as string] = row;
  }
  return table;
}

/** A number as text, a text as the number in it; what holds none stays a text. */
function retyped(cell: unknown): unknown {
  if (typeof cell === 'number') return String(cell);
  const number = typeof cell === 'string' ? Number(cell) : NaN;
  return Number.isNaN(number) ? cell : number;
}
