import { timer } from '../engine/Timers';
import { ManageBasis } from './ManageBasis';
import { Requests } from './Requests';

const MS_BETWEEN_REQUESTS = 10000;

/**
 * Requests data that is out of date, for example because a countdown has ended. Timers may call this at every tick:
 * nothing is sent while the last request is unanswered, or within ten seconds after it. With `onceKey`, this holds for
 * each key separately; `send` must pass the same key as the option `once`. Returns whether `send` was called.
 */
export function askWhenDue(code: number, send: () => void, onceKey?: string | number): boolean {
  const requestKey = `${code}:${onceKey ?? ''}`;
  // Send nothing while disconnected: the login after a reconnect requests all of this data.
  if (!ManageBasis.GameSocket.canSend()) return false;
  const lastTime = Requests._askedAt.get(requestKey);
  const wasJustSent = lastTime !== undefined && timer.now - lastTime < MS_BETWEEN_REQUESTS;
  if (wasJustSent || Requests.isOpen(code, onceKey)) return false;
  Requests._askedAt.set(requestKey, timer.now);
  send();
  return true;
}
