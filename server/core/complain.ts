import { HOUR } from '../../src/core/day';

/** When each was told last, in seconds. */
const told = new Map<string, number>();

/** For what fails again and again until somebody mends it: it is told once an hour. */
export function reportError(what: string, error: unknown, tell = console.error): void {
  const now = performance.now() / 1000;
  if (now < (told.get(what) ?? -Infinity) + HOUR) return;
  told.set(what, now);
  tell(what, error);
}
