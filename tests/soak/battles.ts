import { checkRandomBattle } from '../../src/battle/testing/checkBattle';

// Random battles by the thousand: npx tsx tests/soak/battles.ts [how many] [first seed]
const [count = 2000, first = 1] = process.argv.slice(2).map(Number);
/** Duration of one battle on a machine with nothing else to do. */
const SECONDS_PER_BATTLE = 0.1;
const minutes = Math.ceil((count * SECONDS_PER_BATTLE) / 60);
console.log(`Fighting ${count} random battles takes about ${minutes} min. Faults are printed when they happen.`);
const start = performance.now();
let bad = 0;
for (let seed = first; seed < first + count; seed++) {
  let problem: string | undefined;
  try {
    problem = checkRandomBattle(seed);
  } catch (error) {
    problem = `battle of seed ${seed}: ${error instanceof Error ? error.stack : error}`;
  }
  if (!problem) continue;
  bad += 1;
  console.log(problem);
}
console.log(`${count} battles, ${bad} wrong, ${((performance.now() - start) / count).toFixed(0)} ms each`);
process.exitCode = bad > 0 ? 1 : 0;
