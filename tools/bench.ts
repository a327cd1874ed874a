import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import '../src/engine/testing/node';

/**
 * Runs the measurements of tests/bench, which take about five minutes together. Names after the command select some of
 * them.
 */
const chosen = process.argv.slice(2);
if (chosen.length === 1) await measure(chosen[0]);
else
  for (const file of readdirSync('tests/bench').sort()) {
    const name = file.replace(/\.ts$/, '');
    if (!file.endsWith('.ts') || (chosen.length && !chosen.includes(name))) continue;
    // Each measurement gets a separate process, because some measurements leave parts of the game running.
    const { status } = spawnSync(process.execPath, ['--import', 'tsx', fileURLToPath(import.meta.url), name], {
      stdio: 'inherit',
    });
    process.exitCode ||= status ?? 1;
  }

/** Runs one measurement and prints its results. Files without a function `run` only help other measurements. */
async function measure(name: string): Promise<void> {
  const { run } = (await import(`../tests/bench/${name}.ts`)) as {
    run?(): Promise<string[]> | AsyncIterable<string>;
  };
  if (!run) return;
  console.log(`\n${name} is running ...`);
  const start = performance.now();
  // Long measurements print each result as soon as they have it.
  for await (const line of await run()) console.log(`  ${line}`);
  console.log(`  took ${((performance.now() - start) / 1000).toFixed(0)} s`);
}
