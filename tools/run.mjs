// `node tools/run.mjs FILE`: runs a TypeScript file of this folder, also right after a clone.
import { spawn } from 'node:child_process';
import { home, installPackages } from './setup.mjs';

installPackages();
const child = spawn(process.execPath, ['--import', 'tsx', ...process.argv.slice(2)], { cwd: home, stdio: 'inherit' });
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
child.on('exit', (code) => process.exit(code ?? 1));
