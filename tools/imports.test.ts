/*
 * Reads the client's sources as text and checks which file may import which, without running them.
 * Loading the module fills `texts`, then `imports` and `baseOf` from it, and the tests filter
 * these lists. The order matters, because `importsOf` resolves paths against `texts` and
 * `isScreen` follows `baseOf`. Each test collects its violations as messages and expects none, so
 * a failure prints what to change.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, normalize, relative } from 'node:path/posix';
import { expect, it } from 'vitest';

/** Lower layers come first; a file may import from its own layer and from those before it. */
const LAYERS: [name: string, folders: string[]][] = [
  ['engine', ['engine', 'proto']],
  ['core', ['core']],
  ['battle engine', ['battle/sim']],
  ['panel framework', ['ui/framework']],
  ['widgets and session', ['ui/widgets', 'net', 'platform']],
  // Every folder that no other layer names is a feature.
  ['features', readdirSync('src').filter((folder) => !['ui', 'mainui', 'app'].includes(folder))],
  ['main interface', ['mainui']],
  ['app', ['app']],
];

/**
 * Walks down recursively and leaves out tests, declaration files and folders named `generated`, so
 * imports of those find no target later.
 */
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
      // The longest folder wins: `battle/sim/x.ts` also fits the feature `battle`, but belongs to
      // the battle engine. On equal length the earlier layer stays, which keeps `core` out of the
      // features although that list contains it too.
      if (path.startsWith(`${folder}/`) && folder.length > length) [found, length] = [layer, folder.length];
    }
  });
  return found;
}

interface Import {
  from: string;
  to: string;
  typesOnly: boolean;
  names: string[];
}

function importsOf(from: string): Import[] {
  const found: Import[] = [];
  // Matches statements at the start of a line with a relative path. Packages and calls of
  // `import()` do not match, so code loaded on demand counts as no import.
  const statements = texts.get(from)!.matchAll(/^(?:import|export)\s+([^;'"]*?)(?:from\s+)?['"](\.[^'"]+)['"]/gm);
  for (const [, clause, path] of statements) {
    const target = normalize(join(dirname(from), path));
    // A path can name the file itself, omit `.ts`, or mean a folder's index.
    const to = [target, `${target}.ts`, `${target}/index.ts`].find((candidate) => texts.has(candidate));
    if (!to) continue;
    const listed = (/\{([^}]*)\}/.exec(clause)?.[1] ?? '')
      .split(',')
      .map((name) => name.trim())
      .filter(Boolean);
    found.push({
      from,
      to,
      typesOnly: clause.startsWith('type '),
      names: listed.map((name) => name.replace(/^type\s+/, '').replace(/\s+as\s.*/, '')),
    });
  }
  return found;
}

const texts = new Map(files('src').map((file) => [file, readFileSync(file, 'utf8')]));
const imports = [...texts.keys()].flatMap(importsOf);

const baseOf = new Map<string, string>();
for (const text of texts.values())
  for (const [, name, base] of text.matchAll(/^(?:export )?(?:abstract )?class (\w+)(?:<.*?>)? extends (\w+)/gm))
    baseOf.set(name, base);

/**
 * Climbs from class to base class until it meets `UiObject` or a name without a known base.
 */
function isScreen(name: string | undefined): boolean {
  return !!name && (name === 'UiObject' || isScreen(baseOf.get(name)));
}

const isFeature = (file: string) => ['features', 'main interface'].includes(LAYERS[layerOf(file)][0]);

it('every file of the client belongs to a layer', () => {
  expect([...texts.keys()].filter((file) => layerOf(file) < 0)).toEqual([]);
});

it('files import only from their own layer or from lower ones, types included', () => {
  const wrong = imports
    .filter(({ from, to }) => layerOf(to) > layerOf(from))
    .map(
      ({ from, to }) =>
        `${from} imports ${to}, which is in a higher layer. Move what both need down, or let the upper feature's register.ts provide the class and read it from ManageBasis.classes.`,
    );
  expect(wrong).toEqual([]);
});

it('features import no screens of other features', () => {
  const featureOf = (file: string) => relative('src', file).split('/')[0];
  const wrong = imports
    .filter(({ from, to }) => isFeature(from) && isFeature(to) && featureOf(from) !== featureOf(to))
    .flatMap(({ from, to, names }) =>
      names
        .filter(isScreen)
        .map(
          (name) =>
            `${from} imports the screen ${name} of ${featureOf(to)}. Open a panel with openPanel; take data and rules from the files that hold them; a base or widget that several features share belongs into ui/framework or ui/widgets.`,
        ),
    );
  expect(wrong).toEqual([]);
});

it('the login loads no feature', () => {
  const needed = new Set(['src/app/start.ts']);
  // A Set also visits entries added during its loop, so this reaches indirect imports too.
  for (const file of needed)
    for (const { from, to, typesOnly } of imports) if (from === file && !typesOnly) needed.add(to);
  const wrong = imports
    .filter(({ from, to, typesOnly }) => !typesOnly && needed.has(from) && isFeature(to))
    .map(
      ({ from, to }) =>
        `${from} imports ${to}, so players must load it before they see the login. Import it from src/app/game.ts, or read it from ManageBasis when a call happens.`,
    );
  expect(wrong).toEqual([]);
});

it('server/core imports no feature of the server', () => {
  // Needs a letter right after `../`, so paths that climb two folders are not matched.
  const wrong = files('server/core').flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/from '(\.\.\/[a-z][^']*)'/g)].map(
      ([, path]) => `${file} imports ${path}: let the subject register itself with handlers.ts or seconds.ts.`,
    ),
  );
  expect(wrong).toEqual([]);
});
