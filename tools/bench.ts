import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import '../src/engine/testing/node';

/** Runs the measurements of tests/bench, all of them in about five minutes; words after the command choose some by name. */
const chosen = process.argv.slice(2);
if (chosen.length === 1) await measure(chosen[0]);
else
  for (const file of readdirSync('tests/bench').sort()) {
    const name = file.replace(/\.ts$/, '');
    if (!file.endsWith('.ts') || (chosen.length && !chosen.includes(name))) continue;
    // Each in a process of its own: some leave half a game behind.
    const { status } = spawnSync(process.execPath, ['--import', 'tsx', fileURLToPath(import.meta.url), name], {
      stdio: 'inherit',
    });
    process.exitCode ||= status ?? 1;
  }

async function measure(name: string): Promise<void> {
  const { run } = (await import(`../tests/bench/${name}.ts`)) as {
    run?(): Promise<string[]> | AsyncIterable<string>;
  };
  if (!run) return;
  console.log(`\n${name} is at work`);
  const start = performance.now();
  // Long ones tell each figure as they have it.
  for await (const line of await run()) console.log(`  ${line}`);
  console.log(`  after ${((performance.now() - start) / 1000).toFixed(0)} s`);
}
