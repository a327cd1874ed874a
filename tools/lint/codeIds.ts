import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import { Lesson } from '../../src/core/Lesson';
import { rowsOf } from './rows';
import type { Tables } from './tables';

const NOT_EFFECT_IDS = ['EFF_PLAY_FRAME_TIME', 'EFF_DISPLAY'];

/**
 * Rows that the code uses by their ids. Without this check a missing row would fail silently. The constants in `home`
 * hold these ids; `elsewhere` finds ids that other files write out.
 */
const CHECKED_IDS = [
  {
    tables: ['Effect'],
    home: 'BattleConfig',
    ids: Object.entries(BattleConfig).filter(([name]) => name.startsWith('EFF_') && !NOT_EFFECT_IDS.includes(name)),
    elsewhere: /\bplay\w*Eff\w*\(\s*'?(\d+|(?!EFF_)[A-Z][A-Z_]+\b)/g,
  },
  {
    tables: ['Guide_A', 'Guide_B'],
    home: 'Lesson',
    ids: Object.entries(Lesson),
    elsewhere: /\bRunGuide\(\s*(\d+|[A-Z][A-Z_]+\b)/g,
  },
];

/** Finds ids in the code for which a table has no row. */
export function lintIdsOfCode(tables: Tables): string[] {
  return CHECKED_IDS.flatMap(({ tables: names, home, ids }) =>
    names.flatMap((name) => {
      const known = new Set(rowsOf(tables, name).map((row) => Number(Object.values(row)[0])));
      return ids
        .filter(([, id]) => !known.has(Number(id)))
        .map(
          ([constant, id]) => `content/tables/${name}.json has no row ${id}, which the code uses (${home}.${constant})`,
        );
    }),
  );
}

/**
 * Finds ids that a file writes out instead of using a constant in `home`. No check would notice that the rows of such
 * ids are missing.
 */
export const findOwnIds = (file: string, source: string): string[] =>
  CHECKED_IDS.flatMap(({ home, elsewhere }) =>
    [...source.matchAll(elsewhere)].map(([, id]) => `${file}: ${id} belongs into ${home}, where its row is checked`),
  );

export const lintOwnIds = (): string[] =>
  readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .flatMap((file) => findOwnIds(join('src', file), readFileSync(join('src', file), 'utf8')));
