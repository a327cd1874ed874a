import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, watchFile } from 'node:fs';
import { createServer } from 'node:net';
import { lockFolder } from '../server/core/folderLock';
import { StartError, printError } from '../server/core/StartError';
import { needFolder, listenError, startSettings } from '../server/core/startSettings';
import { Changes } from './Changes';
import { buildContent, needsNewProcess } from './content/build';
import { GameProcess } from './GameProcess';
import { needPlainPath, servePage, type SourcePage } from './page';

const PORT = process.env.PORT || '8080';
const port = Number(PORT);
const host = process.env.HOST || 'localhost';
const data = process.env.DATA || 'data';
const LAST_PORT = 65_535;
/** Editors write a file in several steps, and git many files. */
const SETTLED = 200;
/** What the content is made of. */
const SOURCES = /^(content|src\/proto\/schema|tools\/content)\//;
/** The last file of the content. */
const BUILT = 'build/version.json';

const server = new GameProcess({ PORT: String(port + 1), HOST: host, DEVELOPERS: '1' });
const ending = new AbortController();
let page: SourcePage;

async function start(): Promise<void> {
  // What cannot hold is said before anything is built.
  startSettings({ ...process.env, PORT });
  if (port < 1 || port >= LAST_PORT)
    throw new StartError(
      `PORT is from 1 to ${LAST_PORT - 1} here, as the game server takes the next one; "${PORT}" is not.`,
    );
  needPlainPath();
  await mustBeFree(port);
  await mustBeFree(port + 1);
  folderMustBeFree();
  let timer: NodeJS.Timeout | undefined;
  const changes = new Changes(['content', 'server', 'src', 'tools'], hear);
  let running = open(changes);
  function hear(): void {
    clearTimeout(timer);
    timer = setTimeout(() => (running = running.then(() => follow(changes).catch(complain))), SETTLED);
  }
  await running;
  // Somebody may clear it away.
  watchFile(BUILT, { interval: 1000 }, hear);
}

async function open(changes: Changes): Promise<void> {
  await buildContent();
  // The game server has read nothing yet, so only sources that were edited during the build need another one.
  while (changes.look().some((file) => SOURCES.test(file))) await build();
  if (!(await server.start())) throw new StartError('The game server did not start; why stands above.');
  // Programs wait until the page's port opens and log in at once: the game server must answer by then.
  page = await servePage({ port, gamePort: port + 1, host, bundled: true });
  console.log(`\n  The game:    ${page.url}\n  All screens: ${page.url}gallery.html\n\n  Ctrl+C ends it.`);
}

/** Changed since the game server started. */
const changed = new Set<string>();

async function follow(changes: Changes): Promise<void> {
  const wasAway = !existsSync(BUILT);
  let isBuilt = false;
  for (let files = changes.look(); files.length; files = changes.look()) {
    for (const file of files) changed.add(file);
    if (files.some((file) => SOURCES.test(file))) isBuilt = (await build()) || isBuilt;
  }
  if (!existsSync(BUILT)) isBuilt = await build();
  if (wasAway) await page.restart();
  // With a mistake in the content it does not come so far: the old one goes on.
  const reason = [...changed].find((file) => server.uses(file));
  changed.clear();
  if (reason) {
    console.log(`game server: starts anew, ${reason} has changed`);
    if (!(await server.start())) throw new StartError('game server: starts again when that is mended');
  }
  if (reason || isBuilt) page.reload();
}

/** Changed tools and translations are read anew by a process of their own. */
async function build(): Promise<boolean> {
  if (!needsNewProcess()) return buildContent();
  const { signal } = ending;
  const child = spawn(process.execPath, ['--import', 'tsx', 'tools/content/build.ts'], { stdio: 'inherit', signal });
  const [code] = await once(child, 'exit');
  if (code) throw new StartError('content: the rest follows when that is mended');
  return true;
}

function mustBeFree(wanted: number): Promise<void> {
  const other = port + 10 < LAST_PORT ? port + 10 : port - 10;
  const advice = `End the other program, or start a second game beside it: PORT=${other} DATA=.cache/second npm start`;
  return new Promise((resolve, reject) => {
    const probe = createServer().once('error', (error: NodeJS.ErrnoException) =>
      reject(
        error.code === 'EADDRINUSE'
          ? new StartError(`Port ${wanted} is in use. ${advice}`)
          : listenError(error, wanted, host),
      ),
    );
    probe.listen(wanted, host, () => probe.close(() => resolve()));
  });
}

function folderMustBeFree(): void {
  needFolder(data);
  const leave = lockFolder(data);
  if (!leave)
    throw new StartError(`Another game server uses ${data}. End it, or choose another folder: DATA=.cache/second`);
  leave();
}

/** What is ended on purpose need not say so. */
function complain(error: unknown): void {
  if (!ending.signal.aborted) printError(error);
}

async function end(code: number): Promise<void> {
  // Ctrl+C may come from the terminal and from whoever started this.
  if (ending.signal.aborted) return;
  ending.abort();
  await server.end();
  process.exit(code);
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => void end(0));
start().catch((error) => {
  complain(error);
  return end(1);
});
