import type { IncomingMessage, ServerResponse } from 'node:http';
import type { GameServer } from './GameServer';
import { keepTime } from './periods';

/** Answers a page's text, or nothing when there is no such page. */
type Page = (server: GameServer, query: URLSearchParams, isPost: boolean) => string | null;

const END_OF_REQUEST = '\r\n\r\n';

const pages = new Map<string, Page>();

/** A plain page for developers; it answers beside the game on the same port. */
export function onPage(path: string, page: Page): void {
  pages.set(path, page);
}

/** Nobody has more to ask before he is answered: thousands of requests that come at once would keep all players waiting. */
export function hearOne(received: Buffer): void {
  const end = received.indexOf(END_OF_REQUEST);
  if (end >= 0) received.fill(0, end + END_OF_REQUEST.length);
}

export function answerPage(server: GameServer, request: IncomingMessage, response: ServerResponse): void {
  const [path, query] = (request.url ?? '/').split('?', 2);
  let text: string | false | null | undefined;
  try {
    keepTime(server);
    text = server.forDevelopers && pages.get(path)?.(server, new URLSearchParams(query), request.method === 'POST');
  } catch (error) {
    server.report(error);
  }
  response.writeHead(text ? 200 : 404, { 'Content-Type': 'text/html; charset=utf-8', Connection: 'close' });
  response.end(text || 'There is no such page.');
}
