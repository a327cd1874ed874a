import { constants, createContext } from 'node:vm';
import type { Environment } from 'vitest/runtime';

/**
 * Vitest's environment for Node, but with an ordinary object as global object. In Node's usual contexts, each use of a
 * global such as `Math` takes 200 ns instead of 5.
 */
export default {
  name: 'node-without-interceptors',
  viteEnvironment: 'ssr',
  setupVM() {
    const global = createContext(constants.DONT_CONTEXTIFY);
    for (const name of Object.getOwnPropertyNames(globalThis)) {
      if (name in global) continue;
      const options = { enumerable: true, configurable: true };
      Object.defineProperty(global, name, {
        ...options,
        // A getter, because reading the value here would already load `fetch` and others that most tests never use.
        get: () => globalThis[name as never],
        set(value) {
          Object.defineProperty(global, name, { ...options, value, writable: true });
        },
      });
    }
    // Functions of Node return objects of these classes. The test context has its own classes of the same names, so
    // `instanceof` would fail without this.
    Object.assign(global, { Buffer, ArrayBuffer, Uint8Array });
    return { getVmContext: () => global, teardown() {} };
  },
  setup: () => ({ teardown() {} }),
} satisfies Environment;
