import { existsSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import { giveUp } from '../../server/core/StartError';
import { readWords } from '../../server/core/translation';
import { artWorks } from './art/works';
import { buildingWorks } from './buildings/works';
import { cloudWorks } from './clouds/works';
import { buildPackages, CACHE } from './buildPackages';
import { buildTables } from './buildTables';
import { filesIn, writeChanged } from './files';
import { type Work, drawKept } from './kept/keptDrawings';
import { fieldWorks } from './field/works';
import { buildFonts } from './fonts';
import { artifactWorks } from './items/works';
import { landWorks } from './land/works';
import { seaWorks } from './sea/works';
import { siegeWorks } from './siege/works';
import { buildMessages } from './messages';
import { placeWorks } from './places/works';
import { buildPictures } from './pictures/pictures';
import { soundWorks } from './sound/works';
import { SourceError } from '../../server/core/SourceError';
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
  seaWorks,
  siegeWorks,
  placeWorks,
  soundWorks,
];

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

/** Prints the mistakes. With `strict`, the last one is thrown instead, so that the caller fails. */
function reportProblems(problems: SourceError[], strict: boolean): void {
  const thrownProblem = strict ? problems.pop() : undefined;
  for (const problem of problems) console.error(problem.message);
  if (thrownProblem) throw thrownProblem;
}

if (process.argv[1]?.endsWith('build.ts')) {
  const { values } = parseArgs({
    options: { force: { type: 'boolean' }, package: { type: 'string', multiple: true } },
  });
  const onScreens = () => console.log('content: the screens are ready');
  buildContent({ force: values.force, packages: values.package, strict: true, onScreens }).catch(giveUp);
}
