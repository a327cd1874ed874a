import { readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, normalize, relative } from 'node:path';
import { expect, it } from 'vitest';

/** Lower layers come first; a file may import from its own layer and from those before it. */
const LAYERS: [name: string, folders: string[]][] = [
  ['engine', ['engine', 'proto']],
  ['core', ['core']],
  ['battle engine', ['battle/sim']],
  ['panel framework', ['ui/framework']],
  ['widgets and session', ['ui/widgets', 'net', 'platform']],
  [
    'features',
    [
      'player',
      'mainui',
      'hero',
      'battle',
      'home',
      'worldmap',
      'fieldmap',
      'citywar',
      'items',
      'recruit',
      'legion',
      'pve',
      'pvp',
      'events',
      'court',
      'tasks',
      'activity',
      'shop',
      'social',
      'devtools',
    ],
  ],
  ['app', ['app']],
];

function files(folder: string): string[] {
  return readdirSync(folder).flatMap((name) => {
    const path = join(folder, name);
    if (statSync(path).isDirectory()) return name === 'generated' ? [] : files(path);
    return /\.ts$/.test(name) && !/\.(test|d)\.ts$/.test(name) ? [path] : [];
  });
}

function layerOf(file: string): number {
  const path = relative('src', file);
  let found = -1;
  let length = 0;
  LAYERS.forEach(([, folders], layer) => {
    for (const folder of folders) {
      if (path.startsWith(`${folder}/`) && folder.length > length) [found, length] = [layer, folder.length];
    }
  });
  return found;
}

/** What a file needs while it loads; imports of types do not count. */
function importsOf(file: string, all: Set<string>): string[] {
  const text = readFileSync(file, 'utf8');
  const found: string[] = [];
  for (const [, clause, from] of text.matchAll(
    /^(?:import|export)\s+(?!type\b)([^;'"]*?)(?:from\s+)?['"](\.[^'"]+)['"]/gm,
  )) {
    const names = /\{([^}]*)\}/.exec(clause)?.[1];
    const onlyTypes =
      names !== undefined &&
      !/^\s*\w+\s*,/.test(clause) &&
      names
        .split(',')
        .filter((name) => name.trim())
        .every((name) => /^\s*type\s/.test(name));
    if (onlyTypes) continue;
    const target = normalize(join(dirname(file), from));
    const path = [target, `${target}.ts`, `${target}/index.ts`].find((candidate) => all.has(candidate));
    if (path) found.push(path);
  }
  return found;
}

const all = new Set(files('src'));
const graph = new Map([...all].map((file) => [file, importsOf(file, all)]));

it('imports only from the same layer or from below', () => {
  const wrong: string[] = [];
  for (const [file, imports] of graph) {
    const layer = layerOf(file);
    if (layer < 0) wrong.push(`${file} lies in no layer`);
    for (const target of imports) if (layerOf(target) > layer) wrong.push(`${file} imports ${target}`);
  }
  expect(wrong).toEqual([]);
});

it('has no circle of run-time imports', () => {
  const circles: string[] = [];
  const state = new Map<string, 'open' | 'done'>();
  const visit = (file: string, path: string[]) => {
    if (state.get(file) === 'done') return;
    if (state.get(file) === 'open') {
      circles.push([...path.slice(path.indexOf(file)), file].join(' -> '));
      return;
    }
    state.set(file, 'open');
    for (const next of graph.get(file)!) visit(next, [...path, file]);
    state.set(file, 'done');
  };
  for (const file of graph.keys()) visit(file, []);
  expect(circles).toEqual([]);
});
