/*
 * Works out which animation files the tables and the fixed lists call for, and redraws those that
 * are out of date. `tasks` pairs each output path with the function to run for it.
 * `buildAnimations` filters this list by a hash of the drawing sources and by which files exist,
 * and then a few workers empty one shared queue. The hash is stored only after every task has
 * succeeded, so a failed run never marks its sources as done.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { TOWNSFOLK } from '../figures/cast';
import { hashFiles } from '../files';
import { rowsOf } from '../tables';
import { buildEffect, effectNames } from './effects';
import { buildLogo } from './login';
import { buildSkeleton, skeletonNames } from './skeletons';
import { buildUnit } from './units';

const CACHE = '.cache/animations.json';
const SOURCES = ['emblems.ts', 'palette.ts', 'atlas.ts'].map((file) => join('tools/content', file));
const FOLDER = 'tools/content/art';
const AT_ONCE = 4;
/** `etype` of effects with a drawing for each direction. */
const EIGHT_DIRECTIONS = 2;
/** Heroes that only present a window. */
const PRESENTERS = [1019, 3015, 3025];

interface Task {
  /** The file that must be there. */
  file: string;
  run(out: string): Promise<void>;
}

/** Who runs past the awards of the chapters. */
const RUNNER = '3019';

function tasks(): Task[] {
  const list: Task[] = [];
  for (const [kind, table] of [
    ['hero', 'Hero'],
    ['army', 'Army'],
    ['horse', 'Horse'],
  ]) {
    for (const { id } of rowsOf(table))
      list.push({ file: `res/atlas/${kind}/${id}/figure.atlas`, run: (out) => buildUnit(kind, String(id), out) });
  }
  for (const id of Object.keys(TOWNSFOLK))
    list.push({ file: `res/atlas/army/${id}/figure.atlas`, run: (out) => buildUnit('army', id, out) });
  list.push({ file: `res/atlas/hero/${RUNNER}/figure.atlas`, run: (out) => buildUnit('hero', RUNNER, out) });
  // A set, because an effect can be both drawn in code and listed in the table, and each file
  // needs only one task.
  const effects = new Set(effectNames());
  for (const { name, etype } of rowsOf('Effect')) {
    // A row "a" with a drawing for each direction gives the five names "a_0" to "a_4" instead of
    // "a".
    if (Number(etype) !== EIGHT_DIRECTIONS) effects.add(String(name));
    else for (let direction = 0; direction < 5; direction++) effects.add(`${name}_${direction}`);
  }
  for (const name of effects)
    list.push({ file: `res/atlas/effect/${name}.atlas`, run: (out) => buildEffect(name, out) });
  const skeletons = [
    ...skeletonNames(),
    ...[...rowsOf('Hero'), ...rowsOf('Army')].map(({ id }) => `hero/${id}`),
    ...PRESENTERS.map((id) => `hero/${id}`),
    ...rowsOf('Horse').map(({ id }) => `horse/${id}`),
  ];
  for (const name of skeletons) list.push({ file: `res/spine/${name}.sk`, run: (out) => buildSkeleton(name, out) });
  list.push({ file: 'res/bg/LoginBG/logo.png', run: buildLogo });
  return list;
}

/** Units, effects, skeletons and fields of battles; answers how many were drawn anew. */
export async function buildAnimations(out: string): Promise<number> {
  const hash = hashFiles([
    ...SOURCES,
    ...readdirSync(FOLDER)
      .sort()
      .map((file) => join(FOLDER, file)),
  ]);
  const known = existsSync(CACHE) && readFileSync(CACHE, 'utf8') === hash;
  // With an unchanged hash only missing files are drawn. With a new one every file is.
  const open = tasks().filter(({ file }) => !known || !existsSync(join(out, file)));
  const waiting = [...open];
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      // Nothing is awaited between the test and `shift`, so two workers never get the same task.
      for (let task = waiting.shift(); task; task = waiting.shift()) await task.run(out);
    }),
  );
  mkdirSync('.cache', { recursive: true });
  writeFileSync(CACHE, hash);
  return open.length;
}
