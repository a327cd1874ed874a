import { spawn } from 'node:child_process';
import fs from 'node:fs';
import module from 'node:module';
import { availableParallelism, setPriority } from 'node:os';
import path from 'node:path';
import url from 'node:url';
import { endWithNpm } from './endWith.mjs';
import { fail, home, installPackages } from './setup.mjs';

/** Priority of a step that uses only the processor time that other steps leave. */
const LOW_PRIORITY = 5;
const SECONDS_BETWEEN_REPORTS = 30;
/**
 * Limits each process to one helper thread for garbage collection. More of them would wait for a free processor, and
 * the process would wait for them.
 */
const ONE_HELPER_THREAD = '--v8-pool-size=1';
/**
 * Leaves some processors to the browser tests: with more threads than processors, all tests together take longer. A single
 * worker would run all test files in one process, with the state that earlier files have left.
 */
const UNIT_TEST_WORKERS = Math.max(2, Math.round(availableParallelism() * 0.6));

/** Loaded into every process of the tests, also those that tests start. */
const PRELOADED = `--import=${new URL('testProcess.mjs', import.meta.url)}`;
const env = { ...process.env, NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} ${PRELOADED}`.trim() };
// No colors in files and logs.
if (!process.stdout.isTTY && !env.FORCE_COLOR) env.NO_COLOR = '1';

/** The state of each running step, by its name. */
const running = new Map();

/** Runs one step of the tests, such as the browser tests, in a separate process. Prints its output only if it fails. */
function run(name, [command, ...args], { onOutput = () => {}, priority = 0 } = {}) {
  const start = Date.now();
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: home, env, stdio: ['ignore', 'pipe', 'pipe', 'ipc'] });
    const end = () => child.kill();
    process.once('exit', end);
    running.set(name, '');
    if (priority) setPriority(child.pid, priority);
    let output = '';
    child.stdout.setEncoding('utf8').on('data', (data) => {
      output += data;
      onOutput(output);
    });
    child.stderr.setEncoding('utf8').on('data', (data) => (output += data));
    child.on('message', ({ files, filesDone, passed, failed }) =>
      running.set(name, `: ${passed} passed, ${failed} failed, ${filesDone} of ${files} files done`),
    );
    child.on('close', (code, signal) => {
      process.off('exit', end);
      running.delete(name);
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`);
      if (code !== 0) {
        console.log(output.trimEnd());
        // A crashed process often prints nothing about it.
        console.log(signal ? `${name}: ended by signal ${signal}` : `${name}: ended with exit code ${code}`);
      }
      resolve(code === 0);
    });
  });
}

const node = (name, args, options) => run(name, [process.execPath, ...args], options);

const vitest = (name, args, options) =>
  node(
    name,
    [
      ONE_HELPER_THREAD,
      'node_modules/vitest/vitest.mjs',
      'run',
      '--reporter=dot',
      '--reporter=./tools/TestProgress.mjs',
      ...args,
    ],
    options,
  );

/**
 * Returns the path of the compiler's program itself. If its usual script started it, the program would continue after
 * the tests are interrupted.
 */
async function compiler() {
  const { default: getExePath } = await import('../node_modules/typescript/lib/getExePath.js');
  return getExePath({ fs, module, path, url });
}

void endWithNpm();
await installPackages();
// `process.exit` also ends the running steps, because each step listens for `exit`.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'])
  process.on(signal, () => fail(`The tests were stopped by ${signal}.`));
const start = Date.now();
setInterval(() => {
  const steps = [...running].map(([name, progress]) => name + progress).join('; ');
  console.log(`after ${Math.round((Date.now() - start) / 1000)} s: ${steps}`);
}, SECONDS_BETWEEN_REPORTS * 1000).unref();

let content;
await new Promise((ready) => {
  content = node('content', ['--import', 'tsx', 'tools/content/build.ts'], {
    onOutput: (output) => output.includes('screens are ready') && ready(),
  });
  content.then(ready);
});
const types = run('types', [await compiler()]).then((areCorrect) => {
  // Tests would wait for minutes for a game whose code does not load.
  if (!areCorrect) fail('The tests were stopped, because the files listed above do not compile.');
  return areCorrect;
});
const checks = [
  types,
  node('lint', ['node_modules/oxlint/bin/oxlint', '--deny-warnings']),
  node('format', ['node_modules/oxfmt/bin/oxfmt', '--check']),
  node('tables', ['--import', 'tsx', 'tools/lint/tables.ts']),
];
if (!(await content)) fail('The content could not be built. The reason is printed above.');
const results = await Promise.all([
  ...checks,
  // The browser tests wait for pages half of their time. The unit tests use this time, also on two cores.
  vitest('browser tests', ['--config', 'tests/browser/vitest.config.ts']),
  vitest('unit tests', [`--maxWorkers=${UNIT_TEST_WORKERS}`], { priority: LOW_PRIORITY }),
]);
const havePassed = !results.includes(false);
console.log(havePassed ? 'All checks passed.' : '\nSome checks failed. Their output is printed above.');
// `process.exit` could cut off the output of a failed step.
process.exitCode = havePassed ? 0 : 1;
