import { readdirSync } from 'node:fs';
import module from 'node:module';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { GameConfig } from '../src/core/GameConfig';
import { onMisfit } from '../src/proto/write';
import { GameServer, type ServerOptions } from './core/GameServer';
import { startSeason } from './core/season';
import { passFirstSecond } from './core/seconds';
import { giveUp } from './core/StartError';
import { needFolder, startSettings } from './core/startSettings';
import { proxiesOf } from './core/addresses';

/** Folders without request handlers. */
const FOLDERS_WITHOUT_HANDLERS = ['core', 'testing'];

/** Loads all files in the folders of the subjects. Each file registers its own request handlers. */
async function loadSubjects(): Promise<void> {
  const serverFolder = new URL('./', import.meta.url);
  const subjects = readdirSync(serverFolder, { withFileTypes: true }).filter(
    (entry) => entry.isDirectory() && !FOLDERS_WITHOUT_HANDLERS.includes(entry.name),
  );
  const files = subjects.flatMap(({ name }) =>
    readdirSync(new URL(`${name}/`, serverFolder)).map((file) => [file, name]),
  );
  // Sorted by file name, not by folder, so that the order stays the same when a file moves. File names are unique.
  for (const [file, subject] of files.sort())
    // Some editors create a link ".#name.ts" beside a file with unsaved changes.
    if (file.endsWith('.ts') && !/^\.|\.test\.ts$/.test(file))
      await import(new URL(`${subject}/${file}`, serverFolder).href);
}

/**
 * Stops the compiler process of tsx, which is not needed once all modules are loaded. Versions of Node without
 * `register` keep it running.
 */
export const endCompiler = (): void => module.register?.('./core/endCompiler.mjs', import.meta.url);

/** Starts a complete game server in this process. Tests use it too. */
export async function startServer(options: ServerOptions = {}): Promise<GameServer> {
  await loadSubjects();
  return GameServer.start(options);
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  await run().catch(giveUp);
}

/** Starts the game server from the command line, with the settings of the environment variables. */
async function run(): Promise<void> {
  const { port, lords, zone, editions } = startSettings(process.env);
  const { HOST, PROXY, DEVELOPERS, SEASON, LIMITS, COLOR_GOLD } = process.env;
  const forDevelopers = DEVELOPERS === '1';
  // A server with the developers' commands accepts connections only from this machine, others from everywhere.
  const usualHost = forDevelopers ? 'localhost' : '';
  const data = process.env.DATA || fileURLToPath(new URL('../data', import.meta.url));
  needFolder(data);
  GameConfig.serverZone = zone;

  const server = await startServer({
    port,
    host: HOST || usualHost,
    proxies: proxiesOf(PROXY),
    data,
    forDevelopers,
    limits: LIMITS !== '0',
    lords,
    tutorial: true,
    begins: Date.now() / 1000,
  });

  // Reports numbers that do not fit their field in a message.
  if (server.forDevelopers) onMisfit((error) => server.notice(String(error.stack)));
  server.colorGold = COLOR_GOLD === '1';
  server.editions = editions;
  if (SEASON === '1') startSeason(server);
  // Loads tables and maps now, so that the first player does not have to wait for them.
  passFirstSecond(server);
  // All modules are loaded now, so the compiler process is not needed any more.
  endCompiler();

  const computerPlayers = lords ? `${lords} computer players (LORDS=0: none)` : 'no computer players';
  console.log(`game server on port ${server.port}: ${computerPlayers}`);
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => void server.close().then(() => process.exit(0)));
}
