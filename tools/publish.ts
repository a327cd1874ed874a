import { appendFileSync, existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { giveUp } from '../server/core/StartError';
import { startSettings } from '../server/core/startSettings';
import { buildContent } from './content/build';
import { writeWhole } from './content/files';
import { replaceVersion, filesIn } from './exchange';
import { serverList, withPort } from './hostServices';
import { needPathWithoutHash } from './page';
import { buildSite } from './site';
import { compress } from './compress';
import { contentLicences } from './licences';
import { copyContent } from './publishedContent';
import { missingFiles } from './missingFiles';

/** Largest compressed size of the scripts that the login needs, and of those that load while the player types. */
const LARGEST_KB = { login: 400, game: 500 };

// Publishes the game: builds everything, writes it into a folder that any web server can serve, and then replaces the version
// that is served there.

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

/** The time zone in the published page, which a later build keeps. */
function zoneOf(served: string): string | undefined {
  const page = join(served, 'index.html');
  return existsSync(page) ? /serverZone = ([-.\d]+)/.exec(readFileSync(page, 'utf8'))?.[1] : undefined;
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

if (process.argv[1]?.endsWith('publish.ts')) await publish(process.argv[2] ?? 'dist').catch(giveUp);
