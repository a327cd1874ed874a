import { startServer } from '../server/main';
import { buildContent } from './content/build';
import { SourceError } from './content/sourceError';
import { servePage } from './page';

const port = Number(process.env.PORT ?? 8080);
const host = process.env.HOST ?? 'localhost';

async function start(): Promise<void> {
  await buildContent();
  const server = await startServer({ port: port + 1, host, data: 'data' });
  const page = await servePage({ port, gamePort: server.port, host, bundled: true });
  console.log(`\n  The game:    ${page.url}\n  All screens: ${page.url}gallery.html\n\n  Ctrl+C ends it.`);
  const stop = async () => {
    await Promise.race([
      Promise.all([page.close(), server.close()]),
      new Promise((resolve) => setTimeout(resolve, 2000)),
    ]);
    process.exit(0);
  };
  process.on('SIGINT', stop);
  process.on('SIGTERM', stop);
}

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
