import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';

const SCRIPT = `
  import('./tools/endWith.mjs').then(({ endWithNpm }) => endWithNpm()).then(() => console.log('runs'));
  setTimeout(() => console.log('is left behind'), 20000);
`.replace(/\s+/g, ' ');

it.each([
  ['a shell between npm and the script', true],
  ['no shell between npm and the script', false],
])('a script ends after its npm was killed, with %s', async (_case, shell) => {
  const [command, code] = shell ? ['node', `"${SCRIPT}"`] : [process.execPath, SCRIPT];
  const options = { shell, stdio: ['ignore', 'inherit', 'inherit'] };
  const npm = spawn(
    process.execPath,
    ['-e', `child_process.spawn(${[command, ['-e', code], options].map((part) => JSON.stringify(part)).join()})`],
    { env: { ...process.env, npm_lifecycle_event: 'test' }, stdio: ['ignore', 'pipe', 'inherit'] },
  );
  let output = '';
  npm.stdout.on('data', (data) => (output += data));
  await once(npm.stdout, 'data');
  npm.kill('SIGKILL');
  // npm and the script write to the same output. So `close` is emitted when both have ended.
  await once(npm, 'close');
  expect(output).toBe('runs\n');
});
