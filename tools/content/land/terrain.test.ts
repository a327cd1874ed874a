/*
 * Builds terrains piece by piece from the world plan and checks their heights.
 */
import { expect, it } from 'vitest';
import { Terrain } from './terrain';
import { worldPlan } from './worldMap';

it('gives neighbouring pieces the same height at their edge, and cities dry and even ground', () => {
  const plan = worldPlan();
  const [left, right] = [0, 512].map((x) => new Terrain(plan, 512 + x, 1536, 512, 512));
  // 37 is no multiple of the 8-unit grid step, so most samples fall between grid rows.
  for (let y = 1536; y < 2048; y += 37) expect(left.at(1024, y).height).toBeCloseTo(right.at(1024, y).height, 4);
  for (const [x, y] of plan.places!) {
    // Picks the 512-unit piece containing the city: x 700 gives left 512.
    const { height } = new Terrain(plan, Math.floor(x / 512) * 512, Math.floor(y / 512) * 512, 512, 512).at(x, y);
    expect(height, `a city at ${x} ${y}`).toBeGreaterThan(0.04);
    expect(height, `a city at ${x} ${y}`).toBeLessThan(0.3);
  }
});
