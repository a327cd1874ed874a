import { HOUR } from '../../src/core/day';

/** When each message was logged last, in seconds. */
const loggedAt = new Map<string, number>();

/** Logs an error at most once an hour, for errors that repeat until their cause is removed. */
export function reportError(what: string, error: unknown, log = console.error): void {
  const now = performance.now() / 1000;
  if (now < (loggedAt.get(what) ?? -Infinity) + HOUR) return;
  loggedAt.set(what, now);
  log(what, error);
}
