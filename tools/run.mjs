// `node tools/run.mjs FILE` runs a TypeScript file of this folder. If packages are missing, it installs them first.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { endWithNpm } from './endWith.mjs';
import { installPackages } from './setup.mjs';

void endWithNpm();
await installPackages();
// Runs the file in this process, so that signals reach the program itself, which may have to save.
process.argv.splice(1, 2, resolve(process.argv[2]));
await import('tsx');
await import(pathToFileURL(process.argv[1]).href);
