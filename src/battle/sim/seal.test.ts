/*
 * Reads the non-test `.ts` sources under this folder as text and gathers forbidden names and
 * imports from outside the folder in one list, which must stay empty.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { expect, it } from 'vitest';

const FOLDER = import.meta.dirname;
/** Functions whose results differ between runs, engines or devices. */
const FORBIDDEN =
  /\bMath\.(sin|cos|tan|asin|acos|atan|atan2|pow|hypot|exp|log\w*|cbrt|random)\b|\*\*|\b(Date|performance|console|setTimeout|setInterval|window|document|localStorage|fetch|process)\b[.(]/g;

it('uses no clock, device, random numbers of its own or mathematics that differ between engines', () => {
  const found: string[] = [];
  for (const file of readdirSync(FOLDER, { recursive: true, encoding: 'utf8' })) {
    if (!/\.ts$/.test(file) || /\.test\.ts$/.test(file)) continue;
    // Comments are cut out first, or a mere mention of `Math.random` in one would fail the test.
    const text = readFileSync(join(FOLDER, file), 'utf8').replace(/\/\*[\s\S]*?\*\/|\/\/.*/g, '');
    for (const [name] of text.matchAll(FORBIDDEN)) found.push(`${file}: ${name}`);
    // Types disappear when the code is compiled.
    for (const [, from] of text.replace(/^import type .*?;/gms, '').matchAll(/\bfrom\s+'([^']+)'/g)) {
      // The `'..'` drops the file name: `../random` in `rvo/a.ts` resolves to `random`, inside the
      // folder, and passes. Package names fail at once.
      if (!from.startsWith('.') || relative(FOLDER, resolve(FOLDER, file, '..', from)).startsWith('..'))
        found.push(`${file} imports ${from}`);
    }
  }
  expect(found).toEqual([]);
});
