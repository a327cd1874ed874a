import { NUMBER_COLUMNS } from '../generated/numberColumns';

export type Row = Record<string, any> & { _temSort_: number };
/**
 * Table rows by the text of their first column. A plain object, so that whole-number keys come first, in ascending
 * order.
 */
export type Table = Record<string, Row>;

/** The columns of a table that hold numbers. Numbered tables such as "OpenRank_4" have the columns of the first one. */
const numberColumnsOf = (file: string): string[] | undefined =>
  [file, file.replace(/_\d+$/, '_1'), file.replace(/_\d+$/, '')]
    .flatMap((name) => NUMBER_COLUMNS[name] ?? [])[0]
    ?.split(' ');

/** The type of each column's cells. Undefined for the columns of unknown tables, whose cells stay as they are. */
function columnTypes(file: string, columns: string[]): ('number' | 'string' | undefined)[] {
  const numberColumns = numberColumnsOf(file);
  return columns.map((column) => numberColumns && (numberColumns.includes(column) ? 'number' : 'string'));
}

/**
 * Table cells contain line breaks and tabs as a backslash and a letter. Replaces them in the whole file at once, which
 * is much faster than in each cell.
 */
const withRealLineBreaks = (text: string): string =>
  text.includes('\\\\') ? text.replaceAll('\\\\n', '\\n').replaceAll('\\\\t', '\\t') : text;

/**
 * Converts the text of a table file into rows with named fields. A file without columns or rows gives an empty table.
 * Files may hold the number 410 as the text "410" and vice versa: cells of a known table get the type of their column.
 */
export function parseTable(text: string, file = ''): Table {
  const { key, data } = JSON.parse(withRealLineBreaks(text)) as { key?: string[]; data?: unknown[][] };
  const table = Object.create(null) as Table;
  if (!key || !data) return table;
  const types = columnTypes(file, key);
  for (let position = 0; position < data.length; position++) {
    const cells = data[position];
    const row = {} as Row;
    for (let i = 0; i < key.length; i++) {
      const cell = cells[i];
      const hasWrongType = types[i] && typeof cell !== types[i];
      row[key[i]] = hasWrongType ? retyped(cell) : cell;
    }
    row._temSort_ = position;
    // The first column is the key of the row.
    table[cells[0] as string] = row;
  }
  return table;
}

/** Converts a number to a text, and a text to its number. A text without a number stays a text. */
function retyped(cell: unknown): unknown {
  if (typeof cell === 'number') return String(cell);
  const number = typeof cell === 'string' ? Number(cell) : NaN;
  return Number.isNaN(number) ? cell : number;
}
