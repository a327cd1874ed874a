import { hostname } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { createServer, type Plugin, type ViteDevServer } from 'vite';
import { StartError } from '../server/core/StartError';
import { hostServices, picturesOnDemand } from './hostServices';

export interface Page {
  /** Address of the page, with a slash at its end. */
  url: string;
  close(): Promise<void>;
}

export interface SourcePage extends Page {
  /** Reloads the page in all browsers that have it open. */
  reload(): void;
  /** Restarts the web server, which would not notice that the content folder was deleted and built again. */
  restart(): Promise<void>;
}

const machine = hostname().toLowerCase();
/**
 * Host names that may be used to open the page, besides `localhost` and IP addresses. All others stay blocked: a
 * malicious website could point its own name to this machine, and could then read the sources.
 */
const OWN_NAMES = [machine, `${machine}.local`];

/** Throws if a folder has a "#" in its name: the bundler ignores everything after it. */
export function needPathWithoutHash(): void {
  const path = process.cwd();
  if (path.includes('#'))
    throw new StartError(`Pages cannot be built in ${path}: rename the folder that has a "#" in its name.`);
}

/**
 * Lets pages wait for the first bundle. Until the bundle is ready, the web server would answer with status 404, or send
 * browsers a page that reloads itself. After a failed build nothing waits, because that page shows the error.
 */
function bundleWaiter() {
  let hasBuildFailed = false;
  return {
    noteBuild: {
      buildStart: () => void (hasBuildFailed = false),
      buildEnd: (error?: Error) => void (hasBuildFailed = !!error),
    },
    waitForBundle: async ({ environments: { client } }: ViteDevServer) => {
      while (client.bundledDev && !client.bundledDev.hasBuildOutput && !hasBuildFailed) await wait(20);
    },
  };
}

/** Answers the requests that are not for files of the page, and lets pages wait for the first bundle. */
function pageServices(gamePort: number): Plugin {
  const { noteBuild, waitForBundle } = bundleWaiter();
  return {
    name: 'services',
    ...noteBuild,
    configureServer: (server) => {
      server.middlewares.use(async (request, _response, next) => {
        if (isPage(request.url)) await waitForBundle(server);
        // The web server shows the errors of a build only at addresses with a file name.
        const opensPage = request.headers.accept?.includes('text/html');
        if (opensPage) request.url = withFileName(request.url);
        next();
      });
      server.middlewares.use(hostServices(gamePort));
      server.middlewares.use(picturesOnDemand());
    },
  };
}

/** Whether this is the address of a page, such as "/", "/?a=1" or "/gallery.html". */
const isPage = (address = ''): boolean => /^\/([^?]*\.html)?(\?|$)/.test(address);

/** Changes "/?a=1" into "/index.html?a=1". The web server sends the page that shows errors only for full names. */
const withFileName = (address: string | undefined): string | undefined =>
  address?.replace(/^\/(?=\?|$)/, '/index.html');

/** Waits for the first bundle. After a failed build the status is 404, until the error is corrected. */
async function waitForPage(url: string): Promise<void> {
  while ((await fetch(url)).status === 404) await wait(50);
}

/**
 * Serves the game's page and the gallery from their sources. Port 0 chooses a free port. A bundled page starts twice as
 * fast. Without bundling its modules can be imported one by one, as measurements do to reach the game's own objects.
 */
export async function servePage({
  port = 0,
  gamePort = 0,
  host = '127.0.0.1',
  bundled = false,
} = {}): Promise<SourcePage> {
  // Some machines set NODE_ENV to "production" for all programs. The page would then lack the tools for developers.
  process.env.NODE_ENV = 'development';
  const server = await createServer({
    // A fixed port is used for development: the page reloads when files change.
    server: {
      port,
      strictPort: port > 0,
      host,
      allowedHosts: OWN_NAMES,
      hmr: port > 0 ? undefined : false,
      warmup: { clientFiles: ['./main.ts', '../src/app/game.ts'] },
    },
    experimental: { bundledDev: bundled },
    build: { rolldownOptions: { input: ['host/index.html', 'host/gallery.html'] } },
    logLevel: 'error',
    plugins: [pageServices(gamePort)],
  });
  await server.listen();
  const url = server.resolvedUrls!.local[0] ?? server.resolvedUrls!.network[0];
  if (bundled) await waitForPage(url);
  return {
    url,
    reload: () => server.ws.send({ type: 'full-reload' }),
    restart: () => server.restart(),
    close: () => server.close(),
  };
}
