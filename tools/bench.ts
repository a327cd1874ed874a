import { readdirSync } from 'node:fs';
import '../src/engine/testing/node';

/** Runs the measurements of tests/bench, all of them in about five minutes; words after the command choose some by name. */
const chosen = process.argv.slice(2);
for (const file of readdirSync('tests/bench').sort()) {
  const name = file.replace(/\.ts$/, '');
  if (!file.endsWith('.ts') || (chosen.length && !chosen.includes(name))) continue;
  const { run } = (await import(`../tests/bench/${file}`)) as {
    run?(): Promise<string[]> | AsyncIterable<string>;
  };
  if (!run) continue;
  console.log(`\n${name} is at work`);
  const start = performance.now();
  // Long ones tell each figure as they have it.
  for await (const line of await run()) console.log(`  ${line}`);
  console.log(`  after ${((performance.now() - start) / 1000).toFixed(0)} s`);
}
