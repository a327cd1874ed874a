import type { IncomingMessage, ServerResponse } from 'node:http';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { translate } from '../server/core/translation';
import { drawPicture } from './content/pictures/pictures';

/** Answers a request, or calls `next` to pass it on. */
export type Service = (request: IncomingMessage, response: ServerResponse, next: (error?: unknown) => void) => void;

interface RecentServer {
  serverid: string;
  level: string;
  imgid: string;
  uptime: number;
}

const playedServer = (serverid: string, query: URLSearchParams): RecentServer => ({
  serverid,
  level: query.get('level') ?? '1',
  imgid: query.get('imgid') ?? '',
  uptime: Math.floor(Date.now() / 1000),
});

/**
 * Answers the requests that the page around the game sends to its own web server: for the list of game servers, and for
 * the servers where an account has played.
 */
export function hostServices(gamePort: number): Service {
  /** The servers where each account has played, by the id of the server. */
  const recent = new Map<string, Map<string, RecentServer>>();
  // Logins ask for the list. After a login the game updates it with the player's level and portrait.
  const recentServers = (query: URLSearchParams): RecentServer[] => {
    const account = query.get('loginname') ?? '';
    const servers = recent.get(account) ?? new Map<string, RecentServer>();
    const serverid = query.get('serverid');
    const isUpdate = query.get('type') === 'update';
    if (isUpdate && serverid) recent.set(account, servers.set(serverid, playedServer(serverid, query)));
    return [...servers.values()];
  };
  const answerTo = ({ pathname, searchParams }: URL) => {
    if (pathname === '/host/players') return recentServers(searchParams);
    if (pathname === '/host/servers') return serverList(gamePort);
    return null;
  };
  return (request, response, next) => {
    const answer = answerTo(new URL(request.url ?? '/', 'http://localhost'));
    if (!answer) return next();
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify(answer));
  };
}

/** The list with one game server. If `ip` is empty, pages look for the server on their own host. */
export const serverList = (port: number, ip = '') => [
  { id: 1, name: translate('Riverlands'), status: 1, ip, port, stime: 1_600_000_000, cross: 0, serverId: 1 },
];

/** Changes the port of the first server in the list of the operator. A list without a port is replaced by a new one. */
export function withPort(list: string, port: number): string {
  const first = /(?<="port"\s*:\s*)"?\d+"?/;
  return first.test(list) ? list.replace(first, String(port)) : JSON.stringify(serverList(port));
}

/**
 * Draws a picture when a page requests one that the build has not drawn because no table names it. Published games have
 * no such pictures, so this prints a warning.
 */
export function picturesOnDemand(): Service {
  // Each picture is drawn once, however often pages request it.
  const drawn = new Map<string, Promise<Buffer | null>>();
  return async (request, response, next) => {
    const path = (request.url ?? '').slice(1).split('?')[0];
    const isPicture = /^res\/(Icon|Pic|bg|Img)\/[\w.,/-]+\.(png|jpg|webp)$/.test(path) && !path.includes('..');
    if (!isPicture || existsSync(join('build', path))) return next();
    try {
      if (!drawn.has(path)) drawn.set(path, drawPicture(path));
      const picture = await drawn.get(path);
      // Null for paths that no drawing belongs to.
      if (!picture) return next();
      console.warn(`The published game would have no picture ${path}. Add it in tools/content/pictures.`);
      response.setHeader('Content-Type', `image/${path.slice(path.lastIndexOf('.') + 1).replace('jpg', 'jpeg')}`);
      response.end(picture);
    } catch (error) {
      next(error);
    }
  };
}
