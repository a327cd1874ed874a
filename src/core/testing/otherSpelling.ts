import { zipSync } from 'fflate';
import { readTable, tableNames } from '../../../tools/content/tables';

/** Converts a number to a text, and a text that holds a number to that number. */
function otherwise(cell: unknown): unknown {
  if (typeof cell === 'number') return String(cell);
  return cell !== '' && String(Number(cell)) === cell ? Number(cell) : cell;
}

/** The archive of all tables as another tool may write it: the text "410" for the number 410 and vice versa. */
export function tablesInOtherSpelling(): Uint8Array {
  const files = tableNames().map((name) => {
    const { key, data } = readTable(name);
    const text = JSON.stringify({ key, data: data.map((cells) => cells.map(otherwise)) });
    return [`${name}.json`, new TextEncoder().encode(text)] as const;
  });
  return zipSync(Object.fromEntries(files), { level: 0 });
}
