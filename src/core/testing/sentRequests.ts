import { vi } from 'vitest';
import { ManageBasis } from '../ManageBasis';
import { Requests } from '../Requests';
import { partOf } from './partOf';

/** Requests that the code under test has sent. Tests may empty the list. */
export const sent: [code: number, body: Record<string, unknown>][] = [];

/** Replaces the session. Requests count as open; the number of a request is its position in `sent`, from 1 on. */
export const connection: typeof ManageBasis.GameSocket & { connected: boolean } = partOf({
  connected: true,
  isConnected: () => connection.connected,
  canSend: () => connection.connected,
  isAlive: () => connection.connected,
  isCaughtUp: true,
  sendMsg(code: number, body?: any): boolean {
    if (connection.connected) Requests._sent(code, sent.push([code, body]));
    return connection.connected;
  },
  sendHeartbeat: () => {},
});

/** Records requests instead of sending them. With `oneOpen`, a code that is already in `sent` is refused. */
export function catchRequests({ oneOpen = false } = {}): void {
  vi.spyOn(Requests, 'send').mockImplementation(
    (code, body) => !(oneOpen && Requests.isOpen(code)) && sent.push([code, body as Record<string, unknown>]) > 0,
  );
  if (oneOpen) vi.spyOn(Requests, 'isOpen').mockImplementation((code) => sent.some(([open]) => open === code));
}
