/*
 * Checks the crowd simulator by running it and looking at the resulting positions and velocities.
 * The first test gives it and a plain reference the same input, so any change in rounding,
 * neighbour order or sum order shows up as a different position. The others build tiny scenes for
 * single rules: rounding, who avoids whom, agents on one point, and moves towards a goal.
 */
import { expect, it } from 'vitest';
import { seeded } from '../../../core/seeded';
import { PlainSimulator } from '../../testing/PlainSimulator';
import { RVO } from './RVO';
import { Simulator } from './Simulator';
import type { Pair } from './Vector';

const newSimulator = () => new Simulator(1, 80, 7, 10, 10, 20, 0.5, [0, 0]);

it('moves random crowds exactly like `PlainSimulator`', () => {
  for (let seed = 1; seed <= 12; seed++) {
    const random = seeded(seed);
    const count = 4 + Math.floor(random() * 70);
    const fast = newSimulator();
    const plain = new PlainSimulator(1);
    // Positions on a grid, so that many distances are equal.
    for (let i = 0; i < count; i++) {
      // Odd agents start 900 further right, so two crowds walk towards (700, 150) from both sides:
      // agent 1 starts at (950, 0), agent 10 at (50, 50).
      const place: Pair = [(i % 9) * 50 + (i % 2) * 900, Math.floor(i / 9) * 50];
      const isHero = i % 3 === 0;
      const radius = isHero ? 30 : 20;
      fast.addAgent(place, isHero ? 80 : 40, 6, 5, 5, radius, 2.4, undefined, isHero ? 'hero' : 'army');
      plain.addAgent(place, isHero ? 80 : 40, 6, 5, radius, 2.4, isHero ? 'hero' : 'army');
    }
    for (let step = 0; step < 400; step++) {
      for (let i = 0; i < count; i++) {
        // Both simulators are steered from the plain one's position, so a deviation of the fast
        // one is not hidden by its own steering.
        const dx = 700 - plain.agents[i].position[0];
        const dy = 150 - plain.agents[i].position[1];
        const length = Math.sqrt(dx * dx + dy * dy) || 1;
        const speed = length < 60 ? 0 : 1 + (i % 3);
        for (const agent of [fast.agents[i], plain.agents[i]]) {
          agent.maxSpeed = speed;
          agent.prefVelocity = [(dx / length) * speed, (dy / length) * speed];
        }
      }
      if (step % 37 === 36) {
        const who = Math.floor(random() * count);
        const revived = plain.agents[who].ignore;
        for (const agent of [fast.agents[who], plain.agents[who]]) {
          agent.ignore = !revived;
          agent.maxNeighbors = revived ? 8 : 0;
        }
      }
      fast.doStep();
      plain.doStep();
    }
    expect(
      fast.agents.map((agent) => [agent.x, agent.y]),
      `seed ${seed}`,
    ).toEqual(plain.agents.map((agent) => [...agent.position]));
  }
});

// Rounding goes towards negative infinity, so -0.561 becomes -0.57. The last case has length 5 and
// is first shortened to the speed limit of 1.
it.each([
  [
    [0.567, 0],
    [0.56, 0],
  ],
  [
    [-0.561, 0],
    [-0.57, 0],
  ],
  [
    [3, 4],
    [0.6, 0.8],
  ],
])('limits the preferred velocity %j to %j', (preferred, velocity) => {
  const sim = newSimulator();
  const agent = sim.agents[sim.addAgent([0, 0], 80, 6, 5, 5, 20, 1)];
  agent.prefVelocity = preferred;
  sim.doStep();
  expect([...(agent.velocity as Float64Array)]).toEqual(velocity);
});

it('heroes avoid other living heroes, but neither soldiers nor dead units', () => {
  const sidestep = (type: string, dead: boolean) => {
    const sim = newSimulator();
    const walker = sim.agents[sim.addAgent([0, 0], 80, 6, 5, 5, 20, 2, undefined, 'hero')];
    // The speed is 0.01 because `addAgent` would replace 0 by the default of 0.5.
    const other = sim.agents[sim.addAgent([60, 1], 80, 6, 5, 5, 20, 0.01, undefined, type)];
    if (dead) Object.assign(other, { ignore: true, maxNeighbors: 0 });
    other.prefVelocity = [0, 0];
    for (let i = 0; i < 60; i++) {
      walker.prefVelocity = [2, 0];
      sim.doStep();
    }
    return walker.y;
  };
  expect(sidestep('army', false)).toBe(0);
  expect(sidestep('hero', true)).toBe(0);
  expect(sidestep('hero', false)).not.toBe(0);
});

it('gives finite positions when agents stand on the same point', () => {
  const sim = newSimulator();
  // Twelve agents are more than a leaf holds, so the tree has to split a node whose box has no
  // extent.
  for (let i = 0; i < 12; i++) sim.agents[sim.addAgent([5, 5], 80, 6, 5, 5, 20, 1)].prefVelocity = [1, 0];
  for (let i = 0; i < 50; i++) sim.doStep();
  expect(sim.agents.every((agent) => Number.isFinite(agent.x) && Number.isFinite(agent.y))).toBe(true);
});

it('`doStep2` moves agents towards their goals until `maxSpeed` is used up', () => {
  const sim = newSimulator();
  const agent = sim.agents[sim.addAgent([0, 0], 80, 6, 5, 5, 20, 3.7)];
  agent.prefVelocity = [10, 0];
  sim.doStep2();
  // Moves of 1, 1, 1 and 0.7, then the stopping step, make five steps.
  expect([agent.x, agent.y, agent.maxSpeed, sim.globalTime]).toEqual([3.7, 0, 0, 5]);
  agent.maxSpeed = Infinity;
  agent.prefVelocity = [10, 0];
  sim.doStep2();
  expect(agent.x).toBe(3.7);
  // In floating point, 0.29 * 100 is slightly less than 29.
  expect(RVO.Vector.set([0, 0], [0.29, 0])).toEqual([0.28, 0]);
});
