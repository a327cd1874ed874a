/**
 * Values and functions that the page around the client offers on its window. All are optional.
 * Tests and runs without a page have none of them.
 */
export const hostPage: Record<string, any> = globalThis;

/**
 * Calls a function of the page and returns its result. Undefined if the page lacks the function or the function fails.
 */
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
