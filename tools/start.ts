import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import { buildContent } from './content/build';
import { SCHEMAS } from './content/messages';
import { SourceError } from '../server/core/SourceError';
import { servePage, type SourcePage } from './page';

const port = Number(process.env.PORT ?? 8080);
const host = process.env.HOST ?? 'localhost';
/** Editors write a file in several steps. */
const SETTLED = 200;

async function start(): Promise<void> {
  let page: SourcePage | undefined;
  const built = buildContent();
  rebuildContent(built, () => page?.reload());
  await built;
  await mustBeFree(port + 1);
  page = await servePage({ port, gamePort: port + 1, host, bundled: true });
  const server = await runGameServer(page);
  console.log(`\n  The game:    ${page.url}\n  All screens: ${page.url}gallery.html\n\n  Ctrl+C ends it.`);
  const stop = async () => {
    server.kill();
    await Promise.race([
      Promise.all([page?.close(), once(server, 'exit')]),
      new Promise((resolve) => setTimeout(resolve, 2000)),
    ]);
    process.exit(0);
  };
  process.on('SIGINT', stop);
  process.on('SIGTERM', stop);
}

/** A process of its own: it starts anew when a file changes that it has read. */
async function runGameServer(page: SourcePage): Promise<ChildProcess> {
  const read = ['server/**/*.ts', 'content/tables/*.json', 'content/languages/*.json'].flatMap((files) => [
    '--include',
    files,
  ]);
  const child = spawn(
    process.execPath,
    ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', ...read, 'server/main.ts'],
    {
      env: { ...process.env, PORT: String(port + 1), HOST: host, DEVELOPERS: '1' },
      stdio: ['ignore', 'pipe', 'inherit'],
    },
  );
  const runs = new Promise<void>((resolve) => {
    createInterface({ input: child.stdout }).on('line', (line) => {
      const changed = /change in (\S+)/.exec(line)?.[1];
      if (changed) console.log(`game server: starts anew, ${changed} has changed`);
      else console.log(line);
      if (!line.startsWith('game server on port')) return;
      resolve();
      page.reload();
    });
  });
  await runs;
  return child;
}

/** Follows what changes, also during the first build. */
function rebuildContent(first: Promise<void>, onBuilt: () => void): void {
  let timer: NodeJS.Timeout | undefined;
  let running = first;
  const follow = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      running = running.then(() => buildContent()).then(onBuilt, (error) => console.error(explain(error)));
    }, SETTLED);
  };
  for (const folder of ['content', SCHEMAS]) watch(folder, { recursive: true }, follow);
}

const mustBeFree = (wanted: number): Promise<void> =>
  new Promise((resolve, reject) => {
    const probe = createServer().once('error', reject);
    probe.listen(wanted, host, () => probe.close(() => resolve()));
  });

/** One line that says what to do; anything unforeseen keeps its stack. */
function explain(error: unknown): unknown {
  if (error instanceof SourceError) return error.message;
  const { code, port: taken, message } = error as { code?: string; port?: number; message?: string };
  const inUse = code === 'EADDRINUSE' ? taken : /Port (\d+) is already in use/.exec(message ?? '')?.[1];
  return inUse ? `Port ${inUse} is in use. End the other program, or choose another port: PORT=8090 npm start` : error;
}

start().catch((error) => {
  console.error(explain(error));
  process.exit(1);
});
