// `node tools/run.mjs FILE`: runs a TypeScript file of this folder, also right after a clone.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { endWithNpm } from './endWith.mjs';
import { installPackages } from './setup.mjs';

void endWithNpm();
await installPackages();
// In this process: whoever ends it ends the program itself, which may have something to save.
process.argv.splice(1, 2, resolve(process.argv[2]));
await import('tsx');
await import(pathToFileURL(process.argv[1]).href);
