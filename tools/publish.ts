import { createHash } from 'node:crypto';
import {
  appendFileSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { giveUp } from '../server/core/StartError';
import { startSettings } from '../server/core/startSettings';
import { LISTS_ALL_FILES } from '../src/engine/wholeList';
import { buildContent } from './content/build';
import { writeWhole } from './content/files';
import { fontLicences } from './content/fonts';
import { rowsOf } from './content/tables';
import { replaceVersion, filesIn } from './exchange';
import { serverList, withPort } from './hostServices';
import { needPathWithoutHash } from './page';
import { buildSite } from './site';

/** Largest compressed size of the scripts that the login needs, and of those that load while the player types. */
const LARGEST_KB = { login: 400, game: 500 };
/** Types of files that compression makes smaller. Pictures and sounds are compressed already. */
const COMPRESSIBLE = new Set(['.html', '.js', '.json', '.fui']);

/** Folder of the screens. Scripts find the parts of a screen by name, so both must be of the same version. */
const SCREENS = 'res/fg/';

const isScreen = (file: string): boolean => file.startsWith(SCREENS);

/** The address under which pages request a file: "res/a.png?Xy3_9a", or "res/fg/Shop.Xy3_9a.fui" for a screen. */
function addressForPages(file: string, path: string): string {
  const hash = createHash('sha1').update(readFileSync(path)).digest('base64url').slice(0, 6);
  return isScreen(file) ? file.replace(/\.\w+$/, `.${hash}$&`) : `${file}?${hash}`;
}

/**
 * Copies the content, and lists in version.json under which address pages request each file. The address contains a hash
 * of the file, so that browsers load a changed file again. Apps request the files by their plain names.
 */
export function copyContent(from: string, out: string): Record<string, string> {
  // The entry tells pages that a file without an address does not exist.
  const addresses: Record<string, string> = { [LISTS_ALL_FILES]: '' };
  const contentFiles = filesIn(from).filter((file) => file !== 'version.json' && !/\.(tmp|hash)$/.test(file));
  for (const file of contentFiles) {
    const path = join(from, file);
    addresses[file] = addressForPages(file, path);
    mkdirSync(join(out, dirname(file)), { recursive: true });
    copyFileSync(path, join(out, file));
    // Updates keep this second copy for a week, so that a page that stays open still gets the screens that fit its scripts.
    if (isScreen(file)) copyFileSync(path, join(out, addresses[file]));
  }
  writeFileSync(join(out, 'version.json'), JSON.stringify(addresses));
  return addresses;
}

/** Files that must exist for every row of a table, with the id of the row in place of "*". */
const FILES_OF_ROWS: Record<string, string[]> = {
  Hero: ['res/atlas/hero/*/figure.atlas', 'res/spine/hero/*.sk', 'res/Icon/Hero/*.png', 'res/Pic/Hero/half_*.png'],
  Army: ['res/atlas/army/*/figure.atlas', 'res/atlas/enemy/*/figure.atlas', 'res/Icon/Army/*.png'],
  Horse: ['res/atlas/horse/*/figure.atlas', 'res/spine/horse/*.sk', 'res/Icon/Horse/*.png'],
  BattleMap: ['res/bg/BattleMap/*/*_0x0.jpg'],
};

/**
 * Files that tables, screens and scripts name but that do not exist. `built` is the folder with the scripts, and the keys
 * of `existingFiles` are the files of the content.
 */
function missingFiles(built: string, existingFiles: Record<string, string>): string[] {
  const texts = [join(built, 'assets'), 'content/tables', 'content/ui'].flatMap((folder) =>
    filesIn(folder)
      .filter((file) => /\.(js|json|xml)$/.test(file))
      .map((file) => readFileSync(join(folder, file), 'utf8')),
  );
  const namedInTexts = texts.flatMap((text) => text.match(/\bres\/[\w./-]+\.\w+/g) ?? []);
  const neededByRows = Object.entries(FILES_OF_ROWS).flatMap(([table, files]) =>
    rowsOf(table).flatMap(({ id }) => files.map((file) => file.replaceAll('*', String(id)))),
  );
  return [...new Set([...namedInTexts, ...neededByRows])].filter((file) => !(file in existingFiles));
}

/** Number of files that are compressed at the same time. Each takes memory as soon as its compression is requested. */
const FILES_AT_ONCE = 4;

/**
 * Credits and licences of pictures and fonts, which every copy must contain. The bundler lists only those of scripts.
 */
function contentLicences(): string {
  const credits = readFileSync('content/gua/gua_.txt', 'utf8').split(/^(?=Credits$)/m)[1];
  if (!credits) throw new Error('content/gua/gua_.txt must have a section "Credits", which the licences require.');
  return ['', `# ${credits.trim()}`, ...fontLicences(), ''].join('\n\n');
}

/**
 * Brotli looks for repetitions in the last 2^n bytes. With more than a small file needs, it would fill 30 MB of memory
 * for each file, which takes longer than the compression itself.
 */
const brotliOptions = (size: number) => ({
  params: {
    [constants.BROTLI_PARAM_QUALITY]: 9,
    [constants.BROTLI_PARAM_LGWIN]: Math.min(22, Math.max(16, Math.ceil(Math.log2(size)))),
  },
});

/** Writes a compressed copy beside each file, which web servers can send instead. */
async function compress(out: string): Promise<void> {
  const files = filesIn(out).filter((file) => COMPRESSIBLE.has(extname(file)));
  const compressNextFiles = async () => {
    for (let file = files.pop(); file; file = files.pop()) {
      const data = readFileSync(join(out, file));
      writeFileSync(join(out, `${file}.br`), await promisify(brotliCompress)(data, brotliOptions(data.length)));
      writeFileSync(join(out, `${file}.gz`), await promisify(gzip)(data, { level: 9 }));
    }
  };
  await Promise.all(Array.from({ length: FILES_AT_ONCE }, compressNextFiles));
}

/**
 * Writes the game into a folder that any web server can serve. Returns the compressed sizes of its two large scripts in
 * KB.
 */
async function writeGame(
  out: string,
  { gamePort, zone }: { gamePort: number; zone: number },
): Promise<Record<keyof typeof LARGEST_KB, number>> {
  await buildSite({ out, zone });
  mkdirSync(join(out, 'host'), { recursive: true });
  const missing = missingFiles(out, copyContent('build', out));
  if (missing.length) throw new Error(`Tables, screens or scripts name files that do not exist: ${missing.join(', ')}`);
  writeFileSync(join(out, 'host/servers'), JSON.stringify(serverList(gamePort)));
  writeFileSync(join(out, 'host/players'), '[]');
  appendFileSync(join(out, 'licenses.md'), contentLicences());
  await compress(out);
  // The bundler may write a second, small file whose name begins in the same way, so the sizes are added.
  const sizeOf = (name: string) => {
    const files = filesIn(out).filter((file) => file.startsWith(`assets/${name}-`) && file.endsWith('.js.gz'));
    return Math.round(files.reduce((sum, file) => sum + statSync(join(out, file)).size, 0) / 1024);
  };
  return { login: sizeOf('login'), game: sizeOf('game') };
}

/** The time zone in the published page, which a later build keeps. */
function zoneOf(served: string): string | undefined {
  const page = join(served, 'index.html');
  return existsSync(page) ? /serverZone = ([-.\d]+)/.exec(readFileSync(page, 'utf8'))?.[1] : undefined;
}

/** Refuses compressed scripts that are larger than allowed. Both sizes are in KB. */
function needSmallScripts(login: number, game: number): void {
  if (login > LARGEST_KB.login)
    throw new Error(
      `The scripts of the login have ${login} KB, more than the allowed ${LARGEST_KB.login}. Remove imports that the login does not need.`,
    );
  if (game > LARGEST_KB.game)
    throw new Error(
      `The scripts of the game have ${game} KB, more than the allowed ${LARGEST_KB.game}. Remove imports that only panels need.`,
    );
}

/** Builds a new version. The old one is served until the new one is complete. */
async function publish(served: string): Promise<void> {
  const { GAME_PORT, ZONE } = process.env;
  const settings = startSettings({ GAME_PORT, ZONE: ZONE || zoneOf(served) });
  needPathWithoutHash();
  await buildContent({ strict: true });
  // A folder on the same disk, so that files need only be moved.
  const next = join(served, '.next');
  try {
    const { login, game } = await writeGame(next, settings);
    needSmallScripts(login, game);
    replaceVersion(next, served);
    // The operator's list of game servers stays. GAME_PORT only changes the port of its first server.
    const servers = join(served, 'host/servers');
    if (GAME_PORT) writeWhole(servers, withPort(readFileSync(servers, 'utf8'), settings.gamePort));
    console.log(`${served}/ is ready. Compressed scripts: ${login} KB for the login, ${game} KB for the game`);
  } finally {
    rmSync(next, { recursive: true, force: true });
  }
}

if (process.argv[1]?.endsWith('publish.ts')) await publish(process.argv[2] ?? 'dist').catch(giveUp);
