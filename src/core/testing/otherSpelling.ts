import { zipSync } from 'fflate';
import { readTable, tableNames } from '../../../tools/content/tables';

/** Each number as a text, and each text that holds one as a number. */
function otherwise(cell: unknown): unknown {
  if (typeof cell === 'number') return String(cell);
  return cell !== '' && String(Number(cell)) === cell ? Number(cell) : cell;
}

/** The archive of tables as somebody else's tool may write it: "410" for 410 and the other way round. */
export function tablesInOtherSpelling(): Uint8Array {
  const files = tableNames().map((name) => {
    const { key, data } = readTable(name);
    const text = JSON.stringify({ key, data: data.map((cells) => cells.map(otherwise)) });
    return [`${name}.json`, new TextEncoder().encode(text)] as const;
  });
  return zipSync(Object.fromEntries(files), { level: 0 });
}
