import { createServer, type Plugin } from 'vite';
import { StartError } from '../server/core/StartError';
import { hostServices, picturesOnDemand } from './hostServices';

export interface Page {
  /** Address with a slash at its end. */
  url: string;
  close(): Promise<void>;
}

export interface SourcePage extends Page {
  /** Wherever it is open. */
  reload(): void;
  /** Finds the content again when its folder was away. */
  restart(): Promise<void>;
}

/** The bundler takes the rest of the path for a note of its own. */
export function needPlainPath(): void {
  const path = process.cwd();
  if (path.includes('#'))
    throw new StartError(`Pages cannot be built in ${path}: rename the folder that has a "#" in its name.`);
}

/**
 * Serves the game's page and the gallery from their sources; port 0 takes a free one. Bundled, a page starts twice as fast;
 * else its modules can be loaded one by one, as measurements do to meet the game's own objects.
 */
export async function servePage({
  port = 0,
  gamePort = 0,
  host = '127.0.0.1',
  bundled = false,
} = {}): Promise<SourcePage> {
  const services: Plugin = {
    name: 'services',
    configureServer: (server) => {
      // A browser that comes before the first bundle gets a page that waits for it; only under its full name.
      server.middlewares.use((request, _response, next) => {
        if (request.headers.accept?.includes('text/html'))
          request.url = request.url?.replace(/^\/(?=\?|$)/, '/index.html');
        next();
      });
      server.middlewares.use(hostServices(gamePort));
      server.middlewares.use(picturesOnDemand());
    },
  };
  // Some machines set "production" for all programs: the page would lack what developers have.
  process.env.NODE_ENV = 'development';
  const server = await createServer({
    // With a fixed port somebody develops: changed files reload the page.
    server: {
      port,
      strictPort: port > 0,
      host,
      hmr: port > 0 ? undefined : false,
      warmup: { clientFiles: ['./main.ts', '../src/app/game.ts'] },
    },
    experimental: { bundledDev: bundled },
    build: { rolldownOptions: { input: ['host/index.html', 'host/gallery.html'] } },
    logLevel: 'error',
    plugins: [services],
  });
  await server.listen();
  const url = server.resolvedUrls!.local[0] ?? server.resolvedUrls!.network[0];
  // The first bundle takes a second; until then there is no page.
  while (bundled && (await fetch(url)).status === 404) await new Promise((resolve) => setTimeout(resolve, 50));
  return {
    url,
    reload: () => server.ws.send({ type: 'full-reload' }),
    restart: () => server.restart(),
    close: () => server.close(),
  };
}
