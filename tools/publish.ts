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
import { exchange, filesIn } from './exchange';
import { serverList, withPort } from './hostServices';
import { needPlainPath } from './page';
import { buildSite } from './site';

/** Compressed scripts: what the login needs, and what comes while the player types. */
const MOST_KB = { login: 400, game: 500 };
/** These are not compressed yet. */
const PLAIN = new Set(['.html', '.js', '.json', '.fui', '.ttf']);

/** Scripts name what is in them. */
const SCREENS = 'res/fg/';

/**
 * Files keep their names, by which apps ask for them; the list for pages gives each an address that changes with its content.
 * Screens also lie there under a name of their own: pages that stay open get those that their scripts know.
 */
export function copyContent(from: string, out: string): Record<string, string> {
  const names: Record<string, string> = { [LISTS_ALL_FILES]: '' };
  for (const file of filesIn(from)) {
    if (file === 'version.json' || /\.(tmp|hash)$/.test(file)) continue;
    const hash = createHash('sha1')
      .update(readFileSync(join(from, file)))
      .digest('base64url')
      .slice(0, 6);
    const isScreen = file.startsWith(SCREENS);
    names[file] = isScreen ? file.replace(/\.\w+$/, `.${hash}$&`) : `${file}?${hash}`;
    mkdirSync(join(out, dirname(file)), { recursive: true });
    for (const name of isScreen ? [file, names[file]] : [file]) copyFileSync(join(from, file), join(out, name));
  }
  writeFileSync(join(out, 'version.json'), JSON.stringify(names));
  return names;
}

/** What every row of a table has under its id. */
const FILES_OF_ROWS: Record<string, string[]> = {
  Hero: ['res/atlas/hero/*/figure.atlas', 'res/spine/hero/*.sk', 'res/Icon/Hero/*.png', 'res/Pic/Hero/half_*.png'],
  Army: ['res/atlas/army/*/figure.atlas', 'res/atlas/enemy/*/figure.atlas', 'res/Icon/Army/*.png'],
  Horse: ['res/atlas/horse/*/figure.atlas', 'res/spine/horse/*.sk', 'res/Icon/Horse/*.png'],
  BattleMap: ['res/bg/BattleMap/*/*_0x0.jpg'],
};

/** Addresses that tables, screens and scripts name, and that lead nowhere. */
function deadAddresses(out: string, names: Record<string, string>): string[] {
  const texts = [join(out, 'assets'), 'content/tables', 'content/ui'].flatMap((folder) =>
    filesIn(folder).flatMap((file) => (/\.(js|json|xml)$/.test(file) ? readFileSync(join(folder, file), 'utf8') : [])),
  );
  const named = texts.flatMap((text) => text.match(/\bres\/[\w./-]+\.\w+/g) ?? []);
  const ofRows = Object.entries(FILES_OF_ROWS).flatMap(([table, files]) =>
    rowsOf(table).flatMap(({ id }) => files.map((file) => file.replaceAll('*', String(id)))),
  );
  return [...new Set([...named, ...ofRows])].filter((address) => !(address in names));
}

/** Node compresses so many at a time; each takes memory from the moment that it is asked for. */
const AT_ONCE = 4;

/** Pictures and fonts ask for it with every copy; the bundler lists only the scripts. */
function licencesOfContent(): string {
  const credits = readFileSync('content/gua/gua_.txt', 'utf8').split(/^(?=Credits$)/m)[1];
  if (!credits) throw new Error('content/gua/gua_.txt lacks the credits that licences ask for.');
  return ['', `# ${credits.trim()}`, ...fontLicences(), ''].join('\n\n');
}

/** Beside each file stand its compressed forms, which web servers send instead. */
async function compress(out: string): Promise<void> {
  const quality = { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } };
  const files = filesIn(out).filter((file) => PLAIN.has(extname(file)));
  const takeNext = async () => {
    for (let file = files.pop(); file; file = files.pop()) {
      const data = readFileSync(join(out, file));
      writeFileSync(join(out, `${file}.br`), await promisify(brotliCompress)(data, quality));
      writeFileSync(join(out, `${file}.gz`), await promisify(gzip)(data));
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, takeNext));
}

/** Writes the game into a folder that any web server can serve; answers the compressed sizes of its two large scripts. */
async function writeGame(
  out: string,
  { gamePort, zone }: { gamePort: number; zone: number },
): Promise<Record<keyof typeof MOST_KB, number>> {
  await buildSite({ out, zone });
  mkdirSync(join(out, 'host'), { recursive: true });
  const dead = deadAddresses(out, copyContent('build', out));
  if (dead.length) throw new Error(`These files are named, but not there: ${dead.join(', ')}`);
  writeFileSync(join(out, 'host/servers'), JSON.stringify(serverList(gamePort)));
  writeFileSync(join(out, 'host/players'), '[]');
  appendFileSync(join(out, 'licenses.md'), licencesOfContent());
  await compress(out);
  // The bundler may put a small file of the same name before the large one.
  const sizeOf = (name: string) => {
    const files = filesIn(out).filter((one) => one.startsWith(`assets/${name}-`) && one.endsWith('.js.gz'));
    return Math.round(files.reduce((sum, file) => sum + statSync(join(out, file)).size, 0) / 1024);
  };
  return { login: sizeOf('login'), game: sizeOf('game') };
}

/** That of the page which is there: a later build keeps it. */
function zoneOf(served: string): string | undefined {
  const page = join(served, 'index.html');
  return existsSync(page) ? /serverZone = ([-.\d]+)/.exec(readFileSync(page, 'utf8'))?.[1] : undefined;
}

/** The version before is served until the new one is ready. */
async function publish(served: string): Promise<void> {
  const { GAME_PORT, ZONE } = process.env;
  const settings = startSettings({ GAME_PORT, ZONE: ZONE || zoneOf(served) });
  needPlainPath();
  await buildContent({ strict: true });
  // On the same disk, so that its files need only be moved.
  const next = join(served, '.next');
  try {
    const { login, game } = await writeGame(next, settings);
    if (login > MOST_KB.login)
      throw new Error(
        `The login takes more than ${MOST_KB.login} KB: something that it does without is imported by it.`,
      );
    if (game > MOST_KB.game)
      throw new Error(
        `The game takes more than ${MOST_KB.game} KB: something that only panels need is imported by it.`,
      );
    exchange(next, served);
    // It keeps the list of game servers that is there, unless somebody names another port for the first.
    const servers = join(served, 'host/servers');
    if (GAME_PORT) writeWhole(servers, withPort(readFileSync(servers, 'utf8'), settings.gamePort));
    console.log(`${served}/ is ready; the login takes ${login} KB of compressed script, the game behind it ${game} KB`);
  } finally {
    rmSync(next, { recursive: true, force: true });
  }
}

if (process.argv[1]?.endsWith('publish.ts')) await publish(process.argv[2] ?? 'dist').catch(giveUp);
