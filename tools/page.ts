import type { IncomingMessage } from 'node:http';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createServer, type Plugin } from 'vite';
import { drawPicture } from './content/pictures/pictures';

interface RecentServer {
  serverid: string;
  level: string;
  imgid: string;
  uptime: number;
}

/** What a real page gets from its own web server: the list of game servers, and where an account has played. */
function hostServices(gamePort: number): Plugin {
  const recent = new Map<string, Map<string, RecentServer>>();
  const players = (query: URLSearchParams): RecentServer[] => {
    const account = query.get('loginname') ?? '';
    const servers = recent.get(account) ?? new Map<string, RecentServer>();
    const serverid = query.get('serverid');
    if (query.get('type') === 'update' && serverid) {
      recent.set(
        account,
        servers.set(serverid, {
          serverid,
          level: query.get('level') ?? '1',
          imgid: query.get('imgid') ?? '',
          uptime: Math.floor(Date.now() / 1000),
        }),
      );
    }
    return [...servers.values()];
  };
  const answer = (request: IncomingMessage): unknown => {
    const url = new URL(request.url ?? '/', 'http://localhost');
    if (url.pathname === '/players') return players(url.searchParams);
    if (url.pathname !== '/servers') return undefined;
    const ip = (request.headers.host ?? 'localhost').replace(/:\d+$/, '');
    return [{ id: 1, name: 'Riverlands', status: 1, ip, port: gamePort, stime: 1_600_000_000, cross: 0, serverId: 1 }];
  };
  return {
    name: 'host-services',
    configureServer(server) {
      server.middlewares.use('/host', (request, response, next) => {
        const body = answer(request);
        if (body === undefined) return next();
        response.setHeader('Content-Type', 'application/json');
        response.end(JSON.stringify(body));
      });
    },
  };
}

/** Pictures that no table names yet are drawn when somebody asks for them, so that no id is without one. */
function picturesOnDemand(): Plugin {
  const drawn = new Map<string, Promise<Buffer | null>>();
  return {
    name: 'pictures-on-demand',
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const path = (request.url ?? '').slice(1).split('?')[0];
        if (
          !/^res\/(Icon|Pic|bg|Img)\/[\w.,/-]+\.(png|jpg)$/.test(path) ||
          path.includes('..') ||
          existsSync(join('build', path))
        )
          return next();
        try {
          if (!drawn.has(path)) drawn.set(path, drawPicture(path));
          const picture = await drawn.get(path);
          if (!picture) return next();
          response.setHeader('Content-Type', path.endsWith('.png') ? 'image/png' : 'image/jpeg');
          response.end(picture);
        } catch (error) {
          next(error);
        }
      });
    },
  };
}

export interface Page {
  /** Address with a slash at its end. */
  url: string;
  close(): Promise<void>;
}

/**
 * Serves the game's page and the gallery; port 0 takes a free one. Bundled, a page starts twice as fast;
 * else its modules can be loaded one by one, as tests do to meet the game's own objects.
 */
export async function servePage({ port = 0, gamePort = 0, host = '127.0.0.1', bundled = false } = {}): Promise<Page> {
  const server = await createServer({
    // With a fixed port somebody develops: changed files reload the page.
    server: {
      port,
      strictPort: port > 0,
      host,
      hmr: port > 0 ? undefined : false,
      warmup: { clientFiles: ['./main.ts', '../src/app/Main.ts'] },
    },
    experimental: { bundledDev: bundled },
    build: { rolldownOptions: { input: ['host/index.html', 'host/gallery.html'] } },
    logLevel: 'error',
    plugins: [hostServices(gamePort), picturesOnDemand()],
  });
  await server.listen();
  const url = server.resolvedUrls!.local[0] ?? server.resolvedUrls!.network[0];
  // The first bundle takes a second; until then there is no page.
  while (bundled && (await fetch(url)).status === 404) await new Promise((resolve) => setTimeout(resolve, 50));
  return { url, close: () => server.close() };
}
