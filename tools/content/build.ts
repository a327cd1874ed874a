import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { giveUp } from '../../server/core/StartError';
import { readWords } from '../../server/core/translation';
import { artWorks } from './art/works';
import { buildingWorks } from './buildings/works';
import { cloudWorks } from './clouds/works';
import type { ShapeOf } from './elements';
import { declareComponents } from './declarations';
import { hashFiles, hashFolders, isHiddenOrBackup, writeChanged, writeWhole } from './files';
import { type Work, drawKept, LONG_LIST } from './kept/keptDrawings';
import { fieldWorks } from './field/works';
import { buildFonts } from './fonts';
import { artifactWorks } from './items/works';
import { landWorks } from './land/works';
import { buildMessages } from './messages';
import { packageFiles, packageNames, PackageSources } from './packages';
import { placeWorks } from './places/works';
import { buildPictures } from './pictures/pictures';
import { soundWorks } from './sound/works';
import { SourceError } from '../../server/core/SourceError';
import { packageTexts } from './screenTexts';
import { buildTables, languageFiles } from './tables';
import { writeVersions } from './versions';

// Builds everything that the game needs besides its code, from the folder `content`: messages, tables, the packages of
// screens, pictures and sounds. Only what has changed is built again. `buildContent` tells the order.

const OUT = 'build';
/** Drawings and sounds that worker threads make. Their files are kept between builds. */
const DRAWINGS: (() => Work[])[] = [
  artWorks,
  artifactWorks,
  buildingWorks,
  cloudWorks,
  fieldWorks,
  landWorks,
  placeWorks,
  soundWorks,
];
const CACHE = '.cache/content.json';

/** What the last build of a UI package has left for the next one. */
interface CacheEntry {
  hash: string;
  uses: string[];
  shapes: [string, ShapeOf][];
  types: [string, string | undefined][];
}

function filesIn(folder: string): string[] {
  return existsSync(folder)
    ? readdirSync(folder)
        .sort()
        .map((file) => join(folder, file))
        .filter((file) => !isHiddenOrBackup(file) && statSync(file).isFile())
    : [];
}

/**
 * Hash of the code that builds UI packages. The hash is computed at the start, because this process works with the code
 * that it has loaded, even if the files change later.
 */
const PACKAGE_TOOLS = hashFiles(
  ['tools/content', 'tools/content/skins'].flatMap(filesIn).filter((file) => !file.endsWith('.test.ts')),
);

/** Hash of everything that a process reads only once: this folder's code, and the translation file. */
const hashLoaded = (): string => hashFolders(['tools/content', ...languageFiles().filter((file) => existsSync(file))]);
const LOADED_HASH = hashLoaded();
/** Whether code or translations have changed since this process loaded them. */
export const needsNewProcess = (): boolean => hashLoaded() !== LOADED_HASH;

function readCache(): Record<string, CacheEntry> {
  try {
    return JSON.parse(readFileSync(CACHE, 'utf8'));
  } catch {
    return {};
  }
}

/**
 * Builds a UI package and writes its files. Returns what the cache keeps of the package: the packages that it uses, and
 * the shapes and types of its components, which the declarations for the compiler need even if the package is not built
 * again.
 */
async function writePackage(sources: PackageSources, name: string): Promise<Omit<CacheEntry, 'hash'>> {
  const { file, pages, shapes, uses } = await sources.build(name);
  pages.forEach((page, i) => writeWhole(join(OUT, `res/fg/${name}_atlas${i}.webp`), page));
  writeWhole(join(OUT, `res/fg/${name}.fui`), JSON.stringify(file));
  /** "button", "slider" and the like. Pictures and plain components have no type. */
  const typeOf = (item: (typeof file.items)[number]) => (item.kind === 'component' ? item.type : undefined);
  return {
    uses: [...uses].filter((other) => other !== name).sort(),
    shapes: [...shapes],
    types: file.items.map((item) => [`${name}/${item.name}`, typeOf(item)]),
  };
}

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
  // A package that cannot be read may cause mistakes in others, so nothing else is reported until it is mended.
  const unreadable: SourceError[] = [];
  const mistakesInContents: SourceError[] = [];
  for (const name of names) {
    try {
      const entry = await writePackage(sources, name);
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
  writeChanged(join(OUT, 'res/fg/index.json'), JSON.stringify(components));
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
  !!lastBuild?.uses && lastBuild.hash === hashOf(name, lastBuild.uses) && existsSync(join(OUT, `res/fg/${name}.fui`));

/**
 * Builds the UI packages (folders of content/ui) that have changed. A package with a mistake keeps its last built
 * files; all others are still built.
 */
async function buildPackages(force: boolean, chosenNames: string[], problems: SourceError[]): Promise<string[]> {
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

interface BuildOptions {
  force?: boolean;
  /** Names of the UI packages (folders of content/ui) to build. An empty list means all. */
  packages?: string[];
  /**
   * Whether a mistake in a screen makes the build fail. Otherwise it is logged, and the screen keeps its last built
   * form.
   */
  strict?: boolean;
  /** Called when the screens and their types are built. The drawings take longer. */
  onScreens?: () => void;
}

/** Prints the mistakes. With `strict`, the last one is thrown instead, so that the caller fails. */
function reportProblems(problems: SourceError[], strict: boolean): void {
  const thrownProblem = strict ? problems.pop() : undefined;
  for (const problem of problems) console.error(problem.message);
  if (thrownProblem) throw thrownProblem;
}

/** Builds everything that has changed. Returns whether there was anything to build. */
export async function buildContent({
  force = false,
  packages: chosenNames = [],
  strict = false,
  onScreens = () => {},
}: BuildOptions = {}): Promise<boolean> {
  const start = Date.now();
  // Reports mistakes in the translation file before anything is built with it.
  readWords();
  if (!existsSync(CACHE)) console.log('content: everything is built once, which takes a few minutes');
  const problems: SourceError[] = [];
  await buildFonts(join(OUT, 'font'));
  for (const file of filesIn('content/gua')) writeChanged(join(OUT, 'gua', basename(file)), readFileSync(file, 'utf8'));
  const messages = buildMessages();
  const tables = buildTables(OUT);
  const works = DRAWINGS.flatMap((list) => list());
  const [packages, drawings, pictures] = await Promise.all([
    buildPackages(force, chosenNames, problems).finally(onScreens),
    drawKept(works, OUT),
    // Tables also name pictures that have a work. Drawn twice, such a picture would show whichever came last.
    buildPictures(OUT, new Set(works.flatMap(({ files }) => files))),
  ]);
  writeVersions(OUT);
  reportProblems(problems, strict);
  const builtParts = [
    messages ? 'messages' : '',
    tables ? 'tables' : '',
    packages.length ? `${packages.length} packages` : '',
    pictures ? `${pictures} pictures` : '',
    drawings ? `${drawings} drawings` : '',
  ]
    .filter(Boolean)
    .join(', ');
  console.log(
    builtParts
      ? `content: built ${builtParts} in ${((Date.now() - start) / 1000).toFixed(1)} s`
      : 'content: nothing has changed',
  );
  return !!builtParts;
}

if (process.argv[1]?.endsWith('build.ts')) {
  const { values } = parseArgs({
    options: { force: { type: 'boolean' }, package: { type: 'string', multiple: true } },
  });
  const onScreens = () => console.log('content: the screens are ready');
  buildContent({ force: values.force, packages: values.package, strict: true, onScreens }).catch(giveUp);
}
