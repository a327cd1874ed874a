import type { IncomingMessage, Server } from 'node:http';
import { WebSocketServer } from 'ws';

// Opens the server's port, for browsers and for the WebSockets of game clients.

/** Most bytes of one message from a client. The longest legitimate one is a login with 10,000 letters. */
const MAX_MESSAGE_BYTES = 64 * 1024;
/** Most fragments in which one WebSocket message may arrive. */
const MAX_FRAGMENTS = 200;
/**
 * Connections that may wait to be accepted. If more clients connect, their next attempt follows only after a second.
 */
const MAX_WAITING_CONNECTIONS = 4096;

/** Lets game clients open a WebSocket on the port of `pages`. */
export function socketServerOn(pages: Server, isWelcome: (request: IncomingMessage) => boolean): WebSocketServer {
  return new WebSocketServer({
    server: pages,
    maxPayload: MAX_MESSAGE_BYTES,
    maxFragments: MAX_FRAGMENTS,
    maxBufferedChunks: MAX_FRAGMENTS,
    perMessageDeflate: false,
    // `Connection` answers pings itself, after all messages that it has received before.
    autoPong: false,
    verifyClient: ({ req }: { req: IncomingMessage }) => isWelcome(req),
  });
}

/** Opens the port. Fails if that is not possible, for example because another program uses it. */
export function listen(pages: Server, sockets: WebSocketServer, port: number, host: string): Promise<void> {
  pages.listen(port, host, MAX_WAITING_CONNECTIONS);
  return new Promise((resolve, reject) => {
    sockets.once('listening', resolve);
    sockets.once('error', reject);
  });
}
