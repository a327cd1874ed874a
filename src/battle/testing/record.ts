import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { record } from './recording';

// Run this after an intended change of the battle rules: npx tsx src/battle/testing/record.ts
const { tables, battles } = record();
const lines = (entries: string[]) => `{\n${entries.join(',\n')}\n}`;
const tableTexts = Object.entries(tables).map(
  ([name, { key, data }]) =>
    `"${name}":{"key":${JSON.stringify(key)},"data":[\n${data.map((cells) => JSON.stringify(cells)).join(',\n')}]}`,
);
const text = `{"tables":${lines(tableTexts)},\n"battles":[\n${battles.map((battle) => JSON.stringify(battle)).join(',\n')}]}\n`;
writeFileSync(join(import.meta.dirname, 'recorded.json'), text);
