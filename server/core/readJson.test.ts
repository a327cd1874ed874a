/*
 * Writes broken tables to a file and expects `readJson` to name the line of the mistake.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { dataFolder } from '../testing/dataFolder';
import { readJson } from './readJson';

// In the first text each row is valid alone, so the line comes from the parser's message.
it.each([
  ['{"data":[\n[1, "one row"],\n[2, "another row"],\n]}\n', /:4: Unexpected token ']'$/],
  ['{"data":[\n[1, "one row"],\n[2 "another row"]\n]}\n', /:3: Expected ',' or ']' after array element$/],
  ['{"data":[\n[1, "one row"],\n[2, "another row",\n[3, "one more"]\n]}\n', /:3: Expected/],
])('reports the line of a mistake: %j', (text, problem) => {
  const file = join(dataFolder(), 'Table.json');
  writeFileSync(file, text);
  expect(() => readJson(file)).toThrow(problem);
});
