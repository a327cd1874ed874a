import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { writeWhole } from '../files';
import { clouds, makeNoise, smooth } from '../land/noise';

/** Size of the picture in pixels. The world map shows it larger, because clouds are soft. */
const WIDTH = 384;
const HEIGHT = 240;
/** The middle of the cloud lies above that of the picture, which also shows the shadow on the ground. */
const MIDDLE = { x: 188, y: 108 };
const HEAPS = 9;
const PUFFS_IN_HEAP = 22;
const SHADOW = { right: 6, down: 19, opacity: 0.36 };
const QUALITY = 84;

type Colour = [red: number, green: number, blue: number];
const SHADED: Colour = [146, 148, 172];
const GREY: Colour = [214, 212, 216];
const LIT: Colour = [250, 244, 230];
/** Colour of the lower edge, which separates a cloud from snow. */
const UNDERSIDE: Colour = [114, 128, 158];
const GROUND_SHADOW: Colour = [32, 18, 43];

const mix = (from: Colour, to: Colour, share: number) =>
  from.map((value, i) => value + (to[i] - value) * share) as Colour;

/** A part of a cloud: half a ball that lies at a height above the ground. */
interface Puff {
  x: number;
  y: number;
  radius: number;
  base: number;
}

/** Heaps of puffs around a large one in the middle. In each heap the puffs become smaller and lower to the outside. */
function createPuffs(random: () => number): Puff[] {
  const puffs: Puff[] = [];
  for (let heap = 0; heap < HEAPS; heap++) {
    const isMiddle = heap === 0;
    const angle = ((heap + random()) / (HEAPS - 1)) * 2 * Math.PI;
    const distance = isMiddle ? 0 : 0.45 + 0.4 * random();
    const size = isMiddle ? 65 : 35 + 25 * random();
    const heapX = MIDDLE.x + Math.cos(angle) * distance * 122;
    const heapY = MIDDLE.y + Math.sin(angle) * distance * 70;
    for (let i = 0; i < PUFFS_IN_HEAP; i++) {
      const side = random() * 2 * Math.PI;
      const outwards = Math.sqrt(random());
      puffs.push({
        x: heapX + Math.cos(side) * outwards * size * 1.15,
        y: heapY + Math.sin(side) * outwards * size * 0.72,
        radius: size * (0.5 - 0.3 * outwards) * (0.7 + 0.5 * random()),
        base: 2 + size * 0.55 * (1 - outwards * outwards),
      });
    }
  }
  return puffs;
}

/** Height of the cloud at each pixel, 0 beside it. Noise bends the puffs, so that they are not round. */
function heightsOf(puffs: Puff[], seed: number): Float32Array {
  const noise = makeNoise(seed);
  const heights = new Float32Array(WIDTH * HEIGHT);
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++) {
      const bentX = x + 11 * clouds(noise, x / 35, y / 35, 3);
      const bentY = y + 10 * clouds(noise, x / 35 + 40, y / 35 + 9, 3);
      let height = 0;
      for (const puff of puffs) {
        const squareOfHeight = puff.radius ** 2 - (bentX - puff.x) ** 2 - ((bentY - puff.y) * 1.12) ** 2;
        if (squareOfHeight > 0) height = Math.max(height, puff.base + 0.9 * Math.sqrt(squareOfHeight));
      }
      if (height) heights[y * WIDTH + x] = height + 2.5 * clouds(noise, x / 13, y / 13, 3);
    }
  return heights;
}

/** The value at a pixel. Pixels outside the picture have the value of the nearest one inside. */
const valueAt = (values: Float32Array, x: number, y: number) =>
  values[Math.min(HEIGHT - 1, Math.max(0, y)) * WIDTH + Math.min(WIDTH - 1, Math.max(0, x))];

/** Replaces each value by the average of its neighbours up to `radius` pixels away, first along x, then along y. */
function blur(values: Float32Array, radius: number): Float32Array {
  const average = (source: Float32Array, stepX: number, stepY: number) =>
    source.map((_, at) => {
      const x = at % WIDTH;
      const y = Math.floor(at / WIDTH);
      let sum = 0;
      for (let i = -radius; i <= radius; i++) sum += valueAt(source, x + i * stepX, y + i * stepY);
      return sum / (2 * radius + 1);
    });
  return average(average(values, 1, 0), 0, 1);
}

/** How much a surface faces the light from the upper left: from -1 (turned away) to 1. */
function lightAt(heights: Float32Array, x: number, y: number, distance: number): number {
  const slopeX = (valueAt(heights, x + distance, y) - valueAt(heights, x - distance, y)) / (2 * distance);
  const slopeY = (valueAt(heights, x, y + distance) - valueAt(heights, x, y - distance)) / (2 * distance);
  return (slopeX * 0.5 + slopeY * 0.7) / Math.hypot(slopeX, slopeY, 1);
}

/** Paints a cloud that covers a city of the world map, seen from above, with its shadow on the ground. */
export async function paintCloud(out: string, path: string, seed: number): Promise<void> {
  const heights = heightsOf(createPuffs(seeded(seed)), seed);
  const surface = blur(heights, 1);
  // The shape of the whole cloud, without its puffs.
  const shape = blur(blur(heights, 12), 12);
  const cover = heights.map((height) => Number(height > 0));
  const softCover = blur(blur(cover, 3), 3);
  const shadow = blur(blur(cover, 7), 7);

  const pixels = new ImageData(WIDTH, HEIGHT);
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++) {
      const light = 0.56 + 0.42 * lightAt(surface, x, y, 1) + 0.5 * lightAt(shape, x, y, 3);
      const surfaceColour = mix(mix(SHADED, GREY, smooth(0, 0.5, light)), LIT, smooth(0.42, 0.92, light));
      // Near the lower edge, the ground is visible a little further down.
      const coverBelow = valueAt(shadow, x + 2, y + 10);
      const colour = mix(surfaceColour, UNDERSIDE, 0.75 * (1 - smooth(0.25, 0.85, coverBelow)));
      const opacity = smooth(0.15, 0.85, valueAt(softCover, x, y));
      // The shadow is visible where the cloud does not cover it.
      const shadowOpacity = (1 - opacity) * SHADOW.opacity * valueAt(shadow, x - SHADOW.right, y - SHADOW.down);
      const sum = opacity + shadowOpacity;
      if (sum) pixels.data.set([...mix(GROUND_SHADOW, colour, opacity / sum), 255 * sum], 4 * (y * WIDTH + x));
    }
  const canvas = createCanvas(WIDTH, HEIGHT);
  canvas.getContext('2d').putImageData(pixels, 0, 0);
  writeWhole(join(out, path), await canvas.encode('webp', QUALITY));
}
