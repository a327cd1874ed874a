import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, watchFile } from 'node:fs';
import { StartError, printError } from '../server/core/StartError';
import { startSettings } from '../server/core/startSettings';
import { Changes } from './Changes';
import { buildContent } from './content/build';
import { needsNewProcess } from './content/loadedCode';
import { GameProcess } from './GameProcess';
import { needPathWithoutHash, servePage, type SourcePage } from './page';
import { needFreePort, needUnusedFolder, needValidPort } from './startChecks';

const PORT = process.env.PORT || '8080';
const port = Number(PORT);
const host = process.env.HOST || 'localhost';
const data = process.env.DATA || 'data';
/**
 * Milliseconds without another change before an update starts. Editors write a file in several steps, and git writes
 * many files.
 */
const SETTLE_MS = 200;
/** The files from which the content is built. */
const CONTENT_SOURCES = /^(content|src\/proto\/schema|tools\/content)\//;
/** The pages themselves. When only their scripts change, the web server updates open pages by itself. */
const PAGES = /^host\/.*\.html$/;
/** The file that a build of the content writes last. */
const LAST_BUILT_FILE = 'build/version.json';

const server = new GameProcess({ PORT: String(port + 1), HOST: host, DEVELOPERS: '1' });
const ending = new AbortController();
let page: SourcePage;

/** Checks the settings, then starts the game and keeps it up to date while files change. */
async function start(): Promise<void> {
  // Reports invalid settings before anything is built.
  startSettings({ ...process.env, PORT });
  needValidPort(PORT);
  needPathWithoutHash();
  await needFreePort(port, port, host);
  await needFreePort(port + 1, port, host);
  needUnusedFolder(data);
  const changes: Changes = new Changes(['content', 'host', 'server', 'src', 'tools'], () => scheduleUpdate(changes));
  lastUpdate = startGame(changes);
  await lastUpdate;
  // If the built content is deleted while the game runs, it is built again.
  watchFile(LAST_BUILT_FILE, { interval: 1000 }, () => scheduleUpdate(changes));
}

/** The start of the game, or the last update that was scheduled. */
let lastUpdate: Promise<void>;
let settleTimer: NodeJS.Timeout | undefined;

/** Updates the game as soon as no further file changes. Each update begins when the one before has ended. */
function scheduleUpdate(changes: Changes): void {
  clearTimeout(settleTimer);
  settleTimer = setTimeout(() => {
    lastUpdate = lastUpdate.then(() => applyChanges(changes).catch(printUnlessEnding));
  }, SETTLE_MS);
}

/** Builds the content, then starts the game server and the web server with the page. */
async function startGame(changes: Changes): Promise<void> {
  await buildContent();
  // Changes of the server's code do not matter yet, because the game server has not started. Only changed content
  // sources make another build necessary.
  while (changes.takeChanges().some((file) => CONTENT_SOURCES.test(file))) await rebuildContent();
  if (!(await server.start())) throw new StartError('The game server did not start. The reason is printed above.');
  // Programs wait until the page's port opens and log in at once: the game server must answer by then.
  page = await servePage({ port, gamePort: port + 1, host, bundled: true });
  console.log(`\n  The game:    ${page.url}\n  All screens: ${page.url}gallery.html\n\n  Ctrl+C ends it.`);
}

/**
 * Files that have changed since the game server started. `takeChanges` returns only those that have changed since its
 * last call, for the next build of the content.
 */
const changedSinceServerStart = new Set<string>();

/**
 * Brings the running game up to date after files have changed: builds the content, restarts the game server, and
 * reloads open pages, each only if a changed file requires it.
 */
async function applyChanges(changes: Changes): Promise<void> {
  const wasContentDeleted = !existsSync(LAST_BUILT_FILE);
  // Throws if the build fails. The old game server then continues.
  const isPageOutdated = await buildChangedContent(changes);
  // The web server would otherwise not notice that the content folder was deleted and built again.
  if (wasContentDeleted) await page.restart();
  const hasRestarted = await restartChangedServer();
  if (hasRestarted || isPageOutdated) page.reload();
}

/** Builds the content if its sources have changed or if it was deleted. Returns whether open pages are outdated. */
async function buildChangedContent(changes: Changes): Promise<boolean> {
  let isBuilt = false;
  let hasPageChanged = false;
  // More files may change while the content is built.
  for (let files = changes.takeChanges(); files.length; files = changes.takeChanges()) {
    // `restartChangedServer` needs these files afterwards.
    for (const file of files) changedSinceServerStart.add(file);
    const hasContentChanged = files.some((file) => CONTENT_SOURCES.test(file));
    if (hasContentChanged && (await rebuildContent())) isBuilt = true;
    if (files.some((file) => PAGES.test(file))) hasPageChanged = true;
  }
  // The content was deleted, and no changed source has caused a build.
  const isStillMissing = !existsSync(LAST_BUILT_FILE);
  if (isStillMissing) isBuilt = await rebuildContent();
  return isBuilt || hasPageChanged;
}

/** Restarts the game server if one of its files has changed. Returns whether it did. */
async function restartChangedServer(): Promise<boolean> {
  const changedFile = [...changedSinceServerStart].find((file) => server.uses(file));
  changedSinceServerStart.clear();
  if (!changedFile) return false;
  console.log(`game server: restarting, because ${changedFile} has changed`);
  if (!(await server.start())) throw new StartError('Game server stopped. Fix the error above to restart it.');
  return true;
}

/**
 * Builds the content. If tools or translations have changed, a new process builds it, since this one has the old ones
 * loaded.
 */
async function rebuildContent(): Promise<boolean> {
  if (!needsNewProcess()) return buildContent();
  const { signal } = ending;
  const child = spawn(process.execPath, ['--import', 'tsx', 'tools/content/build.ts'], { stdio: 'inherit', signal });
  const [code] = await once(child, 'exit');
  if (code) throw new StartError('The content was not updated. Fix the error above to build it again.');
  return true;
}

/** Prints an error, except while the program ends: ending causes errors of its own. */
function printUnlessEnding(error: unknown): void {
  if (!ending.signal.aborted) printError(error);
}

async function end(code: number): Promise<void> {
  // Ctrl+C may send two signals: from the terminal and from npm.
  if (ending.signal.aborted) return;
  ending.abort();
  await server.end();
  process.exit(code);
}

// The bundler does not catch all of its errors when very many files change, as with `git checkout` of an old version.
// The bundler builds the page again for the next request.
process.on('unhandledRejection', printUnlessEnding);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => void end(0));
start().catch((error) => {
  printUnlessEnding(error);
  return end(1);
});
