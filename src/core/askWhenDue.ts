import { timer } from '../engine/Timers';
import { ManageBasis } from './ManageBasis';
import { Requests } from './Requests';

const AGAIN_AFTER = 10000;

/**
 * Sends what a tick asks for "when its time is past": not while one is open, and at the earliest ten seconds after the last.
 * With a key, each key has its own turn; the request has to be sent `once` under it.
 */
export function askWhenDue(code: number, send: () => void, key?: string | number): boolean {
  const turn = `${code}:${key ?? ''}`;
  // Behind a new line the login comes first, and asks for all of it.
  if (!ManageBasis.GameSocket.canSend()) return false;
  const last = Requests._askedAt.get(turn);
  if (Requests.isOpen(code, key) || (last !== undefined && timer.now - last < AGAIN_AFTER)) return false;
  Requests._askedAt.set(turn, timer.now);
  send();
  return true;
}
