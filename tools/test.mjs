import { spawn } from 'node:child_process';
import { setPriority } from 'node:os';
import { fail, home, installPackages } from './setup.mjs';

/** Takes what the others leave of the processor. */
const MODEST = 10;

/** One step of the tests, a script for Node; its output shows when it fails. */
function run(name, args, { onOutput = () => {}, priority = 0 } = {}) {
  const start = Date.now();
  return new Promise((resolve) => {
    const child = spawn(process.execPath, args, { cwd: home, stdio: ['ignore', 'pipe', 'pipe'] });
    if (priority) setPriority(child.pid, priority);
    let output = '';
    child.stdout.on('data', (data) => {
      output += data;
      onOutput(output);
    });
    child.stderr.on('data', (data) => (output += data));
    child.on('close', (code) => {
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`);
      if (code !== 0) console.log(output.trimEnd());
      resolve(code === 0);
    });
  });
}

const vitest = (name, args, options) =>
  run(name, ['node_modules/vitest/vitest.mjs', 'run', '--reporter=dot', ...args], options);

await installPackages();
let content;
await new Promise((ready) => {
  content = run('content', ['--import', 'tsx', 'tools/content/build.ts'], {
    onOutput: (output) => output.includes('screens are ready') && ready(),
  });
  content.then(ready);
});
const [isBuilt, ...quick] = await Promise.all([
  content,
  run('types', ['node_modules/typescript/bin/tsc']),
  run('lint', ['node_modules/oxlint/bin/oxlint', '--deny-warnings']),
  run('format', ['node_modules/oxfmt/bin/oxfmt', '--check']),
  run('tables', ['--import', 'tsx', 'tools/lint/tables.ts']),
]);
if (!isBuilt) fail('The content does not build.');
// Pages wait half of their time; the others use it.
const tests = await Promise.all([
  vitest('browser tests', ['--config', 'tests/browser/vitest.config.ts']),
  vitest('unit tests', [], { priority: MODEST }),
]);
if ([...quick, ...tests].includes(false)) fail('Some checks failed.');
console.log('all is well');
