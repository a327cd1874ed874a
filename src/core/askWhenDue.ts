import { timer } from '../engine/Timers';
import { Requests } from './Requests';

const AGAIN_AFTER = 10000;

/** Sends what a tick asks for "when its time is past": not while one is open, and at the earliest ten seconds after the last. */
export function askWhenDue(code: number, send: () => void): boolean {
  const last = Requests._askedAt.get(code);
  if (Requests.isOpen(code) || (last !== undefined && timer.now - last < AGAIN_AFTER)) return false;
  Requests._askedAt.set(code, timer.now);
  send();
  return true;
}
