import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { SUMMER } from './ground';
import { clouds, makeNoise, smooth } from './noise';
import { seeded } from '../../../src/core/seeded';

const SIZE = 1024;
/** Number of waves of the coarsest noise across the picture. */
const WAVES = 6;

/** Paints grass that can be repeated in all directions, for the ground of the field maps. */
export async function paintMeadow(out: string, path: string): Promise<void> {
  const roughness = makeNoise(41);
  const moisture = makeNoise(42);
  const canvas = createCanvas(SIZE, SIZE);
  const context = canvas.getContext('2d');
  const data = new Uint8ClampedArray(SIZE * SIZE * 4);
  const noisePosition = (x: number, y: number, waves: number) => [(x * waves) / SIZE, (y * waves) / SIZE] as const;
  for (let y = 0, p = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++, p += 4) {
      const green = smooth(-0.3, 0.3, clouds(moisture, ...noisePosition(x, y, WAVES / 2), 4, WAVES / 2));
      const slope =
        clouds(roughness, ...noisePosition(x + 3, y + 3, WAVES), 6, WAVES) -
        clouds(roughness, ...noisePosition(x - 3, y - 3, WAVES), 6, WAVES);
      const light = 1 + slope * 0.9 + 0.05 * clouds(roughness, ...noisePosition(x, y, 96), 2, 96);
      SUMMER.meadow.forEach(
        (value, channel) => (data[p + channel] = (value + (SUMMER.grass[channel] - value) * green) * light),
      );
      data[p + 3] = 255;
    }
  }
  context.putImageData(new ImageData(data, SIZE, SIZE), 0, 0);
  const random = seeded(43);
  context.strokeStyle = 'rgba(92, 108, 52, .55)';
  context.lineWidth = 1.6;
  context.lineCap = 'round';
  for (let i = 0; i < 420; i++) {
    const x = random() * SIZE;
    const y = random() * SIZE;
    const size = 2.4 + random() * 2.4;
    // A tuft of three blades. Grass that reaches over an edge is also drawn at the opposite edge.
    for (const [left, top] of [
      [0, 0],
      [SIZE, 0],
      [0, SIZE],
      [SIZE, SIZE],
    ]) {
      context.beginPath();
      for (const blade of [-1, 0, 1]) {
        context.moveTo(x - left + blade * size * 0.4, y - top);
        context.lineTo(x - left + blade * size, y - top - size * (blade ? 1.2 : 2));
      }
      context.stroke();
    }
  }
  writeWhole(join(out, path), await canvas.encode('jpeg', 80));
}
