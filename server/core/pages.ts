import type { IncomingMessage, ServerResponse } from 'node:http';
import type { GameServer } from './GameServer';
import { settleBeforeRequest } from './periods';

/** Returns the HTML of a page, or null if there is no such page. */
type Page = (server: GameServer, query: URLSearchParams, isPost: boolean) => string | null;

const END_OF_REQUEST = '\r\n\r\n';

const pages = new Map<string, Page>();

/** Adds a web page for developers. It is served on the port of the game. */
export function onPage(path: string, page: Page): void {
  pages.set(path, page);
}

/**
 * Erases HTTP requests that arrive together with a first one. A browser waits for each reply, and thousands of requests
 * at once would delay all players.
 */
export function eraseLaterRequests(received: Buffer): void {
  const end = received.indexOf(END_OF_REQUEST);
  if (end >= 0) received.fill(0, end + END_OF_REQUEST.length);
}

/** Answers a browser. Only servers for developers have pages. */
export function answerPage(server: GameServer, request: IncomingMessage, response: ServerResponse): void {
  const [path, query] = (request.url ?? '/').split('?', 2);
  const isPost = request.method === 'POST';
  let text: string | false | null | undefined;
  try {
    settleBeforeRequest(server);
    text = server.forDevelopers && pages.get(path)?.(server, new URLSearchParams(query), isPost);
  } catch (error) {
    server.report(error);
  }
  response.writeHead(text ? 200 : 404, { 'Content-Type': 'text/html; charset=utf-8', Connection: 'close' });
  response.end(text || 'There is no such page.');
}
