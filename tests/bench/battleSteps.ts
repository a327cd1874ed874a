import { openBattle } from '../../src/battle/sim/runBattle';
import { battleTables, sampleSetup } from '../../src/battle/testing/sampleBattle';

const BATTLES = 30;

/**
 * Measures the memory that the battle engine allocates per step (a call of `frameLoop`) while armies only move and
 * wait. Steps with casts or hits are left out, since they create new objects anyway.
 */
export async function run(): Promise<string[]> {
  const { debug } = console;
  console.debug = () => {};
  const bytes: number[] = [];
  for (let seed = 0; seed < 2 * BATTLES; seed++) {
    const controller = openBattle(sampleSetup({ seed }), battleTables(), { isServer: true });
    controller.skillOnStart();
    const battle = controller.battleData;
    // This number changes with every cast, hit and random number. A step that leaves it unchanged is counted as quiet.
    const eventCount = () =>
      controller.skillProcArr.reduce((sum, cast) => sum + 1000 + cast.actionArr.length, 1e6 * battle.randkey);
    while (battle.state !== -1) {
      const known = eventCount();
      const before = process.memoryUsage().heapUsed;
      controller.frameLoop();
      const used = process.memoryUsage().heapUsed - before;
      // The first half of the battles only compiles the code. A negative `used` means that garbage was collected.
      if (seed >= BATTLES && eventCount() === known && used >= 0) bytes.push(used);
    }
  }
  console.debug = debug;
  bytes.sort((a, b) => a - b);
  const mean = bytes.reduce((sum, one) => sum + one, 0) / bytes.length;
  return [
    `a quiet step allocates ${bytes[bytes.length >> 1]} bytes in the middle, ${mean.toFixed(0)} on average, ${bytes[Math.floor(bytes.length * 0.99)]} at 99 of 100 (${bytes.length} steps)`,
  ];
}
