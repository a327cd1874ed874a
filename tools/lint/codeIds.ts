import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { Lesson } from '../../src/core/Lesson';
import { rowsOf } from './rows';
import type { Tables } from './tables';

const NO_EFFECTS = ['EFF_PLAY_FRAME_TIME', 'EFF_DISPLAY'];

/** Rows that code asks for by itself. Without them nothing happens, and nobody is told: so all of their ids stand in one place. */
const KINDS = [
  {
    tables: ['Effect'],
    home: 'BattleConfig',
    ids: Object.entries(BattleConfig).filter(([name]) => name.startsWith('EFF_') && !NO_EFFECTS.includes(name)),
    elsewhere: /\bplay\w*Eff\w*\(\s*'?(\d+|(?!EFF_)[A-Z][A-Z_]+\b)/g,
  },
  {
    tables: ['Guide_A', 'Guide_B'],
    home: 'Lesson',
    ids: Object.entries(Lesson),
    elsewhere: /\bRunGuide\(\s*(\d+|[A-Z][A-Z_]+\b)/g,
  },
];

export function lintIdsOfCode(tables: Tables): string[] {
  return KINDS.flatMap(({ tables: names, home, ids }) =>
    names.flatMap((name) => {
      const known = new Set(rowsOf(tables, name).map((row) => Number(Object.values(row)[0])));
      return ids
        .filter(([, id]) => !known.has(Number(id)))
        .map(
          ([constant, id]) => `content/tables/${name}.json has no row ${id}, which code asks for (${home}.${constant})`,
        );
    }),
  );
}

/** Ids that a file keeps for itself, where nobody looks for their rows. */
export const findOwnIds = (file: string, source: string): string[] =>
  KINDS.flatMap(({ home, elsewhere }) =>
    [...source.matchAll(elsewhere)].map(([, id]) => `${file}: ${id} should stand in ${home}, where its row is checked`),
  );

export const lintOwnIds = (): string[] =>
  readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .flatMap((file) => findOwnIds(join('src', file), readFileSync(join('src', file), 'utf8')));
