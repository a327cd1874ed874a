import { createRequire } from 'node:module';

/**
 * tsx keeps its compiler, which wakes the process every second although everything is loaded. It runs in the thread of the
 * loaders, so it is ended from there; whatever is loaded later starts it again.
 */
export function initialize() {
  const require = createRequire(import.meta.url);
  createRequire(require.resolve('tsx'))('esbuild').stop();
}
