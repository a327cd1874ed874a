// `node tools/run.mjs FILE`: runs a TypeScript file of this folder, also right after a clone.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { installPackages } from './setup.mjs';

/** npm waits for half a second. */
const CHECK = 100;

/** npm passes a signal on to its shell alone, and most shells end without a word to what they have started. */
function endWithNpm() {
  const shell = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(timer);
    process.kill(process.pid, 'SIGTERM');
  }, CHECK).unref();
}

if (process.env.npm_lifecycle_event) endWithNpm();
await installPackages();
// In this process: whoever ends it ends the program itself, which may have something to save.
process.argv.splice(1, 2, resolve(process.argv[2]));
await import('tsx');
await import(pathToFileURL(process.argv[1]).href);
