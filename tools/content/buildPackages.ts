import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SourceError } from '../../server/core/SourceError';
import { declareComponents } from './declarations';
import type { ShapeOf } from './elements';
import { filesIn, hashFiles, writeChanged, writeWhole } from './files';
import { LONG_LIST } from './kept/keptDrawings';
import { readLanguage } from './language';
import { PackageBuild } from './PackageBuild';
import { packageFiles, packageNames } from './packageFiles';
import { PackageSources } from './PackageSources';
import { packageTexts } from './screenTexts';

// Builds the UI packages that have changed since the last build. A cache file keeps a hash of everything from which each
// package was built. It also keeps what the declarations for the compiler need, because they cover all packages.

const OUT = 'build/res/fg';
export const CACHE = '.cache/content.json';

/** What the cache keeps of a built package. */
interface CacheEntry {
  hash: string;
  /** Other packages whose components this one shows. */
  uses: string[];
  /** The names inside of each component. */
  shapes: [component: string, ShapeOf][];
  /** Types of the items, such as "button". Pictures and plain components have none. */
  types: [path: string, type: string | undefined][];
}

/**
 * Hash of the code that builds UI packages. The hash is computed at the start, because this process works with the code
 * that it has loaded, even if the files change later.
 */
const PACKAGE_TOOLS = hashFiles(
  ['tools/content', 'tools/content/skins'].flatMap(filesIn).filter((file) => !file.endsWith('.test.ts')),
);

/**
 * Builds the UI packages (folders of content/ui) that have changed. A package with a mistake keeps its last built
 * files; all others are still built.
 */
export async function buildPackages(force: boolean, chosenNames: string[], problems: SourceError[]): Promise<string[]> {
  const cache = readCache();
  const names = packageNames();
  const hashOf = hashPackages(names);
  const wantedNames = names.filter((name) => !chosenNames.length || chosenNames.includes(name));
  const outdated = wantedNames.filter((name) => force || !isUpToDate(name, cache[name], hashOf));
  if (outdated.length > LONG_LIST) console.log(`content: ${outdated.length} packages of screens are built anew`);
  const built = outdated.length ? await writePackages(outdated, cache, hashOf, problems) : [];
  // Packages whose folder was deleted.
  for (const name of Object.keys(cache)) if (!names.includes(name)) delete cache[name];
  writeDeclarations(cache);
  return built;
}

/** Computes the hash of everything from which a package is built. `uses` names the packages whose components it shows. */
type HashOf = (name: string, uses: string[]) => string;

/** A package is built from its own files and texts, from those of the packages that it uses, and by this code. */
function hashPackages(names: string[]): HashOf {
  const textsOf = packageTexts();
  const hashes = new Map(names.map((name) => [name, hashFiles(packageFiles(name), PACKAGE_TOOLS + textsOf(name))]));
  return (name, uses) => [name, ...uses].map((used) => hashes.get(used)).join();
}

/** Whether the last built files of a package can stay. */
const isUpToDate = (name: string, lastBuild: CacheEntry | undefined, hashOf: HashOf): boolean =>
  !!lastBuild?.uses && lastBuild.hash === hashOf(name, lastBuild.uses) && existsSync(join(OUT, `${name}.fui`));

/**
 * Builds these packages and notes them in the cache. Adds the mistakes in their sources to `problems`. Returns the
 * packages without mistakes.
 */
async function writePackages(
  names: string[],
  cache: Record<string, CacheEntry>,
  hashOf: HashOf,
  problems: SourceError[],
): Promise<string[]> {
  const built: string[] = [];
  const sources = new PackageSources();
  const language = readLanguage();
  // A package that cannot be read may cause mistakes in others, so nothing else is reported until it is mended.
  const unreadable: SourceError[] = [];
  const mistakesInContents: SourceError[] = [];
  for (const name of names) {
    try {
      const entry = await writePackage(new PackageBuild(sources, sources.get(name), language));
      cache[name] = { hash: hashOf(name, entry.uses), ...entry };
      // Saved after each package, so that an interrupted build keeps the finished ones.
      writeWhole(CACHE, JSON.stringify(cache));
      built.push(name);
    } catch (error) {
      if (!(error instanceof SourceError)) throw error;
      if (sources.isReadable(name)) mistakesInContents.push(error);
      else unreadable.push(error);
    }
  }
  problems.push(...(unreadable.length ? unreadable : mistakesInContents));
  return built;
}

/** Builds a package and writes its files. Returns what the cache keeps of it. */
async function writePackage(build: PackageBuild): Promise<Omit<CacheEntry, 'hash'>> {
  const { file, pages, shapes, uses } = await build.run();
  const { name } = file;
  pages.forEach((page, i) => writeWhole(join(OUT, `${name}_atlas${i}.webp`), page));
  writeWhole(join(OUT, `${name}.fui`), JSON.stringify(file));
  return {
    uses: [...uses].filter((other) => other !== name).sort(),
    shapes: [...shapes],
    types: file.items.map((item) => [`${name}/${item.name}`, item.kind === 'component' ? item.type : undefined]),
  };
}

/**
 * Whether the component is written inside another one, such as "Shop/Shop.lst_goods_item". Other names may contain a
 * number such as 0.6.
 */
const isInnerComponent = (name: string): boolean => name.includes('.') && !/\.\d/.test(name);

/** Writes the types of all components for the compiler, and the list of the components that can be opened by name. */
function writeDeclarations(cache: Record<string, CacheEntry>): void {
  const shapes = new Map(
    Object.entries(cache).flatMap(([name, entry]) =>
      entry.shapes.map(([item, shape]): [string, ShapeOf] => [`${name}/${item}`, shape]),
    ),
  );
  const types = new Map(Object.values(cache).flatMap((entry) => entry.types));
  const declarations = declareComponents(shapes, (name) => types.get(name));
  writeChanged('src/generated/ui.d.ts', declarations);
  const components = [...shapes.keys()].filter((name) => !isInnerComponent(name)).sort();
  writeChanged(join(OUT, 'index.json'), JSON.stringify(components));
}

function readCache(): Record<string, CacheEntry> {
  try {
    return JSON.parse(readFileSync(CACHE, 'utf8'));
  } catch {
    return {};
  }
}
