/**
 * What the page around the client offers: values and functions on its window, all optional.
 * Without a page (tests, the server-less runs) nothing is there.
 */
export const hostPage: Record<string, any> = globalThis;

/** The answer of a function of the page; nothing when the page lacks it or it fails. */
export function askHostPage<T = unknown>(name: string, ...args: unknown[]): T | undefined {
  const fn = hostPage[name];
  if (typeof fn !== 'function') return undefined;
  try {
    return fn.apply(hostPage, args) as T;
  } catch (error) {
    console.error(`the page's ${name} failed`, error);
    return undefined;
  }
}
