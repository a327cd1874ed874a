import { Crowd, init, type CrowdAgent } from 'recast-navigation';
import { generateSoloNavMesh } from 'recast-navigation/generators';
import { openBattle, runBattle } from '../../src/battle/sim/runBattle';
import { Simulator } from '../../src/battle/sim/rvo/Simulator';
import type { BattleSetup } from '../../src/battle/sim/types';
import { battleTables, rowsOf, sampleSetup, seeded } from '../../src/battle/testing/sampleBattle';

const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1];

function battles(): [name: string, setup: BattleSetup][] {
  // Whatever gives buffs or summons at the start goes to everybody.
  const extraSkills = rowsOf('Skill').filter((row) => ['onstart', 'selfoutbuff'].includes(row.when) && row.id < 2000000).map((row) => row.id);
  return [
    ['small: 2 against 2', sampleSetup({ seed: 3, heroes: 2, troops: false })],
    ['usual: 5 against 5 with troops and beasts', sampleSetup({ seed: 5, special: true })],
    ['largest: 6 against 3 x 6 with every blessing', sampleSetup({ seed: 1, heroes: 6, waves: 3, special: true, extraSkills })],
  ];
}

function measureBattle(name: string, setup: BattleSetup): string[] {
  const tables = battleTables();
  for (let i = 0; i < 10; i++) runBattle(setup, tables);
  let steps = 0;
  let result = '';
  const times = Array.from({ length: 7 }, () => {
    const start = performance.now();
    const outcome = runBattle(setup, tables);
    const time = performance.now() - start;
    steps = outcome.data.loopcount + 1;
    result = outcome.result;
    return time;
  });
  const whole = median(times);

  const controller = openBattle(setup, tables, { isServer: true });
  const single: number[] = [];
  controller.skillOnStart();
  while (controller.battleData.state !== -1) {
    const start = performance.now();
    controller.frameLoop();
    single.push(performance.now() - start);
  }
  single.sort((a, b) => a - b);
  const slow = single[Math.floor(single.length * 0.99)];
  return [
    `${name}: ${Math.round(steps / whole * 1000).toLocaleString('en')} steps/s, whole battle ${whole.toFixed(1)} ms, 99 of 100 steps below ${slow.toFixed(3)} ms`,
    `  ${result}`,
  ];
}

const RADIUS = 20;

interface MovingCrowd {
  step(): void;
  /** Whoever has left the field walks back. */
  turn(): void;
}

/** Two sides walk through each other, turn, and walk back. */
function crowdOfOurs(count: number): MovingCrowd {
  const sim = new Simulator(1, 80, 7, 10, 10, RADIUS, 0.5, [0, 0]);
  const random = seeded(count);
  const width = Math.sqrt(count) * RADIUS * 5;
  for (let i = 0; i < count; i++) {
    const id = sim.addAgent([random() * width, random() * width], 80, 6, 5, 5, RADIUS, 2.4, undefined, 'hero');
    sim.agents[id].setPrefVelocity(i % 2 ? 2.4 : -2.4, 0);
  }
  return {
    step: () => sim.doStep(),
    turn() {
      for (const agent of sim.agents) {
        if (agent.x < 0) agent.setPrefVelocity(2.4, 0);
        else if (agent.x > width) agent.setPrefVelocity(-2.4, 0);
      }
    },
  };
}

function crowdOfPeer(count: number): MovingCrowd {
  const width = Math.sqrt(count) * 2.5;
  const far = width + 10;
  const { success, navMesh } = generateSoloNavMesh([-10, 0, -10, far, 0, -10, far, 0, far, -10, 0, far], [0, 2, 1, 0, 3, 2], { cs: 0.5, ch: 0.5, walkableRadius: 1 });
  if (!success || !navMesh) throw new Error('no navigation mesh');
  const crowd = new Crowd(navMesh, { maxAgents: count, maxAgentRadius: 0.5 });
  const random = seeded(count);
  const agents = Array.from({ length: count }, (_, i): CrowdAgent => {
    const agent = crowd.addAgent({ x: random() * width, y: 0, z: random() * width }, {
      radius: 0.5, height: 1, maxSpeed: 3, maxAcceleration: 100, collisionQueryRange: 2, pathOptimizationRange: 0, obstacleAvoidanceType: 0, updateFlags: 7,
    });
    agent.requestMoveVelocity({ x: i % 2 ? 3 : -3, y: 0, z: 0 });
    return agent;
  });
  return {
    step: () => crowd.update(1 / 50),
    turn() {
      for (const agent of agents) {
        const { x } = agent.position();
        if (x < 0) agent.requestMoveVelocity({ x: 3, y: 0, z: 0 });
        else if (x > width) agent.requestMoveVelocity({ x: -3, y: 0, z: 0 });
      }
    },
  };
}

/** ms a step, both in turn so that a busy machine slows both. */
function compareCrowds(count: number): string {
  const ours = crowdOfOurs(count);
  const peer = crowdOfPeer(count);
  const steps = Math.max(20, Math.round(20_000 / count));
  const time = (crowd: MovingCrowd) => {
    let sum = 0;
    for (let i = 0; i < steps; i += 10) {
      crowd.turn();
      const start = performance.now();
      for (let k = 0; k < 10; k++) crowd.step();
      sum += performance.now() - start;
    }
    return sum / steps;
  };
  time(ours);
  time(peer);
  const own: number[] = [];
  const other: number[] = [];
  for (let round = 0; round < 7; round++) {
    own.push(time(ours));
    other.push(time(peer));
  }
  const [a, b] = [median(own), median(other)];
  return `avoidance, ${count} agents: ${(a * 1000).toFixed(0)} µs a step, recast-navigation ${(b * 1000).toFixed(0)} µs: ${(b / a).toFixed(1)} times faster`;
}

export async function run(): Promise<string[]> {
  await init();
  return [...battles().flatMap(([name, setup]) => measureBattle(name, setup)), ...[60, 200, 1000].map(compareCrowds)];
}

if (import.meta.filename === process.argv[1]) for (const line of await run()) console.log(line);
