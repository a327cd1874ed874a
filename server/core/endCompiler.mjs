import { createRequire } from 'node:module';

/**
 * Stops the compiler process of tsx, which would wake up every second although all modules are loaded. The process
 * belongs to the thread of the module loaders, so it is stopped there. Loading another module starts it again.
 */
export function initialize() {
  const require = createRequire(import.meta.url);
  createRequire(require.resolve('tsx'))('esbuild').stop();
}
