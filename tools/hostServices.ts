import type { IncomingMessage, ServerResponse } from 'node:http';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { translate } from '../server/core/translation';
import { drawPicture } from './content/pictures/pictures';

/** Answers a request, or lets the next one try. */
export type Service = (request: IncomingMessage, response: ServerResponse, next: (error?: unknown) => void) => void;

interface RecentServer {
  serverid: string;
  level: string;
  imgid: string;
  uptime: number;
}

/** What a real page gets from its own web server: the list of game servers, and where an account has played. */
export function hostServices(gamePort: number): Service {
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
  return (request, response, next) => {
    const url = new URL(request.url ?? '/', 'http://localhost');
    const body =
      url.pathname === '/host/players'
        ? players(url.searchParams)
        : url.pathname === '/host/servers'
          ? serverList(gamePort)
          : null;
    if (!body) return next();
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify(body));
  };
}

/** Without an address a server runs where the page comes from. */
export const serverList = (port: number, ip = '') => [
  { id: 1, name: translate('Riverlands'), status: 1, ip, port, stime: 1_600_000_000, cross: 0, serverId: 1 },
];

/** The operator's own list with another port for its first server; a new one where it names no port. */
export function withPort(list: string, port: number): string {
  const first = /(?<="port"\s*:\s*)"?\d+"?/;
  return first.test(list) ? list.replace(first, String(port)) : JSON.stringify(serverList(port));
}

/** Pictures that no table names are drawn when somebody asks for them, so that no id is without one. */
export function picturesOnDemand(asked: (path: string) => void = () => {}): Service {
  const drawn = new Map<string, Promise<Buffer | null>>();
  return async (request, response, next) => {
    const path = (request.url ?? '').slice(1).split('?')[0];
    if (!/^res\/(Icon|Pic|bg|Img)\/[\w.,/-]+\.(png|jpg|webp)$/.test(path) || path.includes('..')) return next();
    if (existsSync(join('build', path))) return next();
    try {
      if (!drawn.has(path)) drawn.set(path, drawPicture(path));
      const picture = await drawn.get(path);
      if (!picture) return next();
      asked(path);
      response.setHeader('Content-Type', `image/${path.slice(path.lastIndexOf('.') + 1).replace('jpg', 'jpeg')}`);
      response.end(picture);
    } catch (error) {
      next(error);
    }
  };
}
