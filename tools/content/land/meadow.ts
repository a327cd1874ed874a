import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { fillEllipse } from '../draw/fillEllipse';
import { writeWhole } from '../files';
import { type Spot, trace } from './lines';
import { clouds, makeNoise } from './noise';

// Paints the meadow of the field map: a picture that repeats in all directions without a seam.

// The field map shows this picture at about half its size, so everything in it is large.
const SIZE = 2048;
/** How often the noise that decides the shape of the patches repeats across the picture. */
const WAVES = 7;
const BLADES = 52_000;
const TUFTS = 250;
const FLOWER_GROUPS = 44;
const FLOWERS_IN_GROUP = 7;
const BUSHES = 22;
const STONES = 30;
/** Nothing in the picture is larger than this number of pixels. */
const LARGEST = 80;

/** Patches of grass and bare earth. The blades of a patch have slightly different tones. */
const EARTH = ['#cfb67c', '#d3ba81', '#cab176'];
const DRY = ['#c6bd72', '#cac178', '#c2b86c'];
const USUAL = ['#a8b35f', '#adb764', '#a3ae5a'];
const LUSH = ['#8fa653', '#94aa58', '#8aa14e'];
const DEEP = ['#7a9748', '#7f9b4d', '#759243'];
const TUFT_COLORS = ['#64803a', '#6f8a40', '#5b7634'];
const FLOWERS = ['#fff8e4', '#fff8e4', '#f6cd4e', '#e0744f', '#c9a3dc'];
const BUSH_COLORS = ['#6d8d40', '#7b9a48', '#8a8f3e'];
/** The blades of a tuft: how far their tips lean to the right, and their heights. */
const TUFT: Spot[] = [
  [-8, 7],
  [-4, 12],
  [1, 14],
  [5, 10],
  [9, 6],
];
const STONE: Spot[] = [
  [-7, 0],
  [-5.5, -5],
  [-1, -7.5],
  [4.5, -6],
  [7.5, -1],
  [5, 2],
  [-4, 2],
  [-7, 0],
];
const TOP_OF_STONE: Spot[] = [
  [-5.5, -5],
  [-1, -7.5],
  [4.5, -6],
  [1, -3],
  [-5.5, -5],
];

type Random = () => number;

/** Draws a thing at x, y. If it reaches over an edge, it continues at the opposite one, so the picture can be repeated. */
function drawRepeated(x: number, y: number, draw: (x: number, y: number) => void): void {
  const isVisible = (value: number) => value > -LARGEST && value < SIZE + LARGEST;
  for (const left of [x - SIZE, x, x + SIZE].filter(isVisible))
    for (const top of [y - SIZE, y, y + SIZE].filter(isVisible)) draw(left, top);
}

/** Returns a function that finds the colours of the patch of grass at a point. */
function patchFinder(): (x: number, y: number) => string[] {
  const [moisture, dryness] = [makeNoise(42), makeNoise(41)];
  const valueAt = (noise: typeof moisture, x: number, y: number) =>
    clouds(noise, (x * WAVES) / SIZE, (y * WAVES) / SIZE, 3, WAVES);
  return (x, y) => {
    const moist = valueAt(moisture, x, y);
    if (moist > 0.12) return moist > 0.3 ? DEEP : LUSH;
    const dry = valueAt(dryness, x, y);
    if (dry > 0.16) return dry > 0.34 ? EARTH : DRY;
    return USUAL;
  };
}

/** Covers the picture with broad blades, which give the patches ragged edges. */
function drawBlades(context: SKRSContext2D, random: Random): void {
  const patchAt = patchFinder();
  // The blades leave small gaps.
  context.fillStyle = USUAL[0];
  context.fillRect(0, 0, SIZE, SIZE);
  for (let i = 0; i < BLADES; i++) {
    const middle = random() * SIZE;
    // From the farthest to the nearest, so that near blades cover far ones.
    const foot = (i / BLADES) * SIZE;
    const halfWidth = 10 + random() * 10;
    const height = 17 + random() * 17;
    const lean = (random() - 0.5) * 12;
    const patch = patchAt(middle, foot);
    context.fillStyle = patch[Math.floor(random() * patch.length)];
    drawRepeated(middle, foot, (x, y) => {
      context.beginPath();
      context.moveTo(x - halfWidth, y);
      context.quadraticCurveTo(x - halfWidth * 0.6, y - height * 0.7, x + lean, y - height);
      context.quadraticCurveTo(x + halfWidth * 0.6, y - height * 0.7, x + halfWidth, y);
      context.quadraticCurveTo(x, y + height * 0.5, x - halfWidth, y);
      context.fill();
    });
  }
}

/** Draws some blades of high grass with their shadow. */
function drawTuft(context: SKRSContext2D, x: number, y: number, size: number, color: string): void {
  fillEllipse(context, 'rgba(70, 84, 40, .22)', x + 2 * size, y, 8 * size, 2.6 * size);
  context.fillStyle = color;
  for (const [lean, height] of TUFT) {
    const foot = x + lean * 0.35 * size;
    context.beginPath();
    context.moveTo(foot - 1.5 * size, y);
    context.quadraticCurveTo(foot - 0.5 * size, y - height * 0.6 * size, x + lean * size, y - height * size);
    context.quadraticCurveTo(foot + 1.6 * size, y - height * 0.5 * size, foot + 1.5 * size, y);
    context.fill();
  }
}

function drawStone(context: SKRSContext2D, x: number, y: number, size: number): void {
  const fillShape = (shape: Spot[], color: string) => {
    trace(
      context,
      shape.map(([u, v]): Spot => [x + u * size, y + v * size]),
    );
    context.fillStyle = color;
    context.fill();
  };
  fillEllipse(context, 'rgba(50, 44, 40, .25)', x + 2 * size, y + 0.5 * size, 9 * size, 3 * size);
  fillShape(STONE, '#a79d88');
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.5;
  context.lineJoin = 'round';
  context.stroke();
  fillShape(TOP_OF_STONE, '#cbc2ad');
}

/** Draws a round bush: its shadow, its leaves with an outline, and the light on its upper left side. */
function drawBush(context: SKRSContext2D, x: number, y: number, size: number, color: string): void {
  fillEllipse(context, 'rgba(50, 56, 34, .28)', x + 5 * size, y, 20 * size, 6 * size);
  const leaves: Spot[] = [
    [-11, -7],
    [10, -7],
    [0, -13],
  ];
  for (const [u, v] of leaves) fillEllipse(context, COLORS.ink, x + u * size, y + v * size, 11.4 * size, 10.4 * size);
  for (const [u, v] of leaves) fillEllipse(context, color, x + u * size, y + v * size, 9.6 * size, 8.6 * size);
  fillEllipse(context, 'rgba(236, 232, 150, .38)', x - 4 * size, y - 16 * size, 5 * size, 3.4 * size);
  fillEllipse(context, 'rgba(236, 232, 150, .3)', x - 14 * size, y - 10 * size, 4 * size, 3 * size);
}

/** Paints a meadow that can be repeated in all directions, for the ground of the field maps. `side` is in pixels. */
export async function paintMeadow(out: string, path: string, side: number): Promise<void> {
  const canvas = createCanvas(side, side);
  const context = canvas.getContext('2d');
  context.scale(side / SIZE, side / SIZE);
  const random = seeded(43);
  const anywhere = (): Spot => [random() * SIZE, random() * SIZE];
  drawBlades(context, random);
  for (let i = 0; i < TUFTS; i++) {
    const size = 1.1 + random() * 0.9;
    drawRepeated(...anywhere(), (x, y) => drawTuft(context, x, y, size, TUFT_COLORS[i % TUFT_COLORS.length]));
  }
  for (let i = 0; i < FLOWER_GROUPS; i++) {
    const [middleX, middleY] = anywhere();
    const color = FLOWERS[i % FLOWERS.length];
    for (let flower = 0; flower < FLOWERS_IN_GROUP; flower++) {
      const size = 3 + random() * 1.6;
      drawRepeated(middleX + (random() - 0.5) * 90, middleY + (random() - 0.5) * 46, (x, y) =>
        fillEllipse(context, color, x, y, size * 1.2, size),
      );
    }
  }
  for (let i = 0; i < STONES; i++) {
    const size = 0.9 + random() * 1.3;
    drawRepeated(...anywhere(), (x, y) => drawStone(context, x, y, size));
  }
  for (let i = 0; i < BUSHES; i++) {
    const size = 0.9 + random() * 0.5;
    drawRepeated(...anywhere(), (x, y) => drawBush(context, x, y, size, BUSH_COLORS[i % BUSH_COLORS.length]));
  }
  writeWhole(join(out, path), await canvas.encode('jpeg', 80));
}
