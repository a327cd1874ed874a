import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tables } from './tables';

/** Ids that code and screens write out as numbers, and the table that must hold them. */
const USES: [ending: string, pattern: RegExp, table: string][] = [
  ['.xml', /"@(\d+)/g, 'Language'],
  ['.ts', /\bgetLanguageById2?\((\d+)/g, 'Language'],
  ['.ts', /\bgetGameConfig\((\d+)/g, 'GameConfig'],
];

export function findTexts(file: string, text: string, tables: Tables): string[] {
  const problems: string[] = [];
  for (const [ending, pattern, table] of USES) {
    if (!file.endsWith(ending)) continue;
    const known = new Set(tables[table]?.data.map((row) => String(row[0])));
    for (const match of text.matchAll(pattern)) {
      if (!known.has(match[1]))
        problems.push(`${file}:${text.slice(0, match.index).split('\n').length}: ${table} has no row ${match[1]}`);
    }
  }
  return problems;
}

export function lintTexts(tables: Tables): string[] {
  return [...filesIn('src'), ...filesIn('content/ui')].flatMap((file) =>
    findTexts(file, readFileSync(file, 'utf8'), tables),
  );
}

function filesIn(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.(xml|ts)$/.test(name) && !name.endsWith('.test.ts'))
    .map((name) => join(folder, name));
}
