import { vi } from 'vitest';
import { Requests } from '../Requests';

/** The requests that were caught, until the test empties the list. */
export const sent: [code: number, body: Record<string, unknown>][] = [];

/** In place of the session: requests are filed as open, and the number of each is its place in the list, from 1 on. */
export const connection = {
  connected: true,
  isConnected: () => connection.connected,
  canSend: () => connection.connected,
  isAlive: () => connection.connected,
  isCaughtUp: true,
  sendMsg(code: number, body: Record<string, unknown>): boolean {
    if (connection.connected) Requests._sent(code, sent.push([code, body]));
    return connection.connected;
  },
  sendHeartbeat: () => {},
};

/** Keeps requests from the network. With `oneOpen` a second one of a kind is refused while the first stands in the list. */
export function catchRequests({ oneOpen = false } = {}): void {
  vi.spyOn(Requests, 'send').mockImplementation(
    (code, body) => !(oneOpen && Requests.isOpen(code)) && sent.push([code, body as Record<string, unknown>]) > 0,
  );
  if (oneOpen) vi.spyOn(Requests, 'isOpen').mockImplementation((code) => sent.some(([open]) => open === code));
}
