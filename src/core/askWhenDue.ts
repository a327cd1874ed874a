import { timer } from '../engine/Timers';
import { ManageBasis } from './ManageBasis';
import { Requests } from './Requests';

const MS_BETWEEN_REQUESTS = 10000;

/**
 * Requests data that is out of date, for example because a countdown has ended. Timers may call this at every tick:
 * nothing is sent while the last request is unanswered, or within ten seconds after it. With `key`, this holds for each
 * key separately; `send` must pass the same key as `once`.
 */
export function askWhenDue(code: number, send: () => void, key?: string | number): boolean {
  const turn = `${code}:${key ?? ''}`;
  // Send nothing while disconnected: the login after a reconnect requests all of this data.
  if (!ManageBasis.GameSocket.canSend()) return false;
  const last = Requests._askedAt.get(turn);
  if (Requests.isOpen(code, key) || (last !== undefined && timer.now - last < MS_BETWEEN_REQUESTS)) return false;
  Requests._askedAt.set(turn, timer.now);
  send();
  return true;
}
