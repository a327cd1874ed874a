import { shade } from '../draw/ink';
import { air, chance, each, type Flat, ground, mood, project, range, ring, scaleAt, shape, tiles, wall } from './stage';

// Open ground, and what grows on it. Positions and lengths are in metres.

/** A tuft of grass with three blades, whose longest one reaches 1.3. 0,0 is the middle of its foot. */
const TUFT: Flat[] = [
  [-0.09, 0],
  [-0.07, 1],
  [-0.01, 0.4],
  [0.02, 1.3],
  [0.05, 0.4],
  [0.09, 0.9],
  [0.1, 0],
];

/** Draws a flat patch of ground that is a little darker or lighter. Most patches are near the viewer. */
function patch(color: string, horizon: number): string {
  const z = 5 + chance() ** 1.6 * (horizon - 7);
  const x = (chance() - 0.5) * z * 2;
  const circle = ring(x, z, 0.4 + chance() * 1.1, 14);
  const ellipse = circle.map(([u, v]): Flat => [x + (u - x) * 1.8, v]);
  return shape(ground(0), ellipse, shade(color, 0.95 + chance() * 0.08), 0);
}

/** Draws a tuft of grass in the nearer half of the ground. */
function tuft(color: string, horizon: number, height: number): string {
  const z = 5 + chance() * horizon * 0.5;
  const x = (chance() - 0.5) * z * 1.9;
  const blades = TUFT.map(([across, up]): Flat => [x + across, up * height]);
  return shape(wall(z), blades, shade(color, 0.78), 0);
}

/**
 * Draws open ground up to the distance `horizon`, in metres, with darker and lighter patches and many tufts. With
 * `grass`, the tufts are higher and there are more of them.
 */
export function earth(color: string, horizon: number, grass = false): string {
  const patches = each(range(0, 46), () => patch(color, horizon));
  const tufts = each(range(0, grass ? 90 : 40), () => tuft(color, horizon, grass ? 0.1 : 0.05));
  // The lower edge of the picture shows the ground at this distance.
  const nearestGround = 2.2 * mood.eye;
  const plainGround = tiles(ground(0), [-40, 40, 80], [nearestGround, horizon, 0.5], color, { visibleShare: 0 });
  return plainGround + patches + tufts;
}

/** Draws a bush of six round parts. x, y, z is the middle of its foot. */
export const bush = (x: number, y: number, z: number, radius: number, color: string): string =>
  each(
    [
      [-0.7, 0.1],
      [0.7, 0.1],
      [0, 0.35],
      [-0.35, 0.75],
      [0.4, 0.7],
      [0.05, 1.1],
    ],
    ([across, up]) => {
      const [centreX, centreY] = project([x + across * radius, y + up * radius, z]);
      const size = radius * 0.62 * scaleAt(z);
      return `<circle cx="${centreX}" cy="${centreY}" r="${size}" fill="${air(color, z)}" stroke="${air(mood.ink, z)}" stroke-width="${15 / z}"/><circle cx="${centreX - size * 0.2}" cy="${centreY - size * 0.25}" r="${size * 0.6}" fill="${air(shade(color, 1.16), z)}"/>`;
    },
  );
