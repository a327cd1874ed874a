import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { writeWhole } from '../files';
import { drawPeak } from '../land/peaks';
import type { Spot } from '../land/lines';
import { drawTree } from '../land/trees';

// The pictures of single things on the field map: groves of trees, mountains and bridges.

/** Factor by which the field map enlarges the pictures of groves and bridges. */
export const MAP_SCALE = 1.25;

/** Size of a picture in pixels. */
interface Scenery {
  width: number;
  height: number;
}

/** Scale of the trees in the pictures of groves. */
const TREE_SCALE = 2.5;
/** Scales of the peaks and of the firs at their feet in the pictures of mountains. */
const PEAK_SCALE = 2;
const FIR_SCALE = 1.7;

/** A group of trees and rocks. */
interface Grove extends Scenery {
  trees: number;
  /** The share of firs among the trees. */
  firShare: number;
  rocks?: number;
}

/** Peaks with firs at their feet. Both lists begin with the farthest ones, which the others cover. */
interface Mountains extends Scenery {
  peaks: [x: number, foot: number, size: number][];
  firs: Spot[];
}

/** Groups of trees and rocks by the names of their pictures. */
export const GROVES: Record<string, Grove> = {
  h10: { width: 400, height: 330, trees: 30, firShare: 0 },
  h11: { width: 400, height: 300, trees: 22, firShare: 0.1 },
  h12: { width: 340, height: 280, trees: 16, firShare: 0 },
  h13: { width: 400, height: 340, trees: 30, firShare: 0.3 },
  h14: { width: 240, height: 220, trees: 8, firShare: 0 },
  h21: { width: 400, height: 330, trees: 32, firShare: 1 },
  h22: { width: 380, height: 300, trees: 24, firShare: 0.9 },
  h23: { width: 320, height: 280, trees: 15, firShare: 1 },
  h24: { width: 400, height: 320, trees: 26, firShare: 0.7 },
  h31: { width: 220, height: 190, trees: 2, firShare: 0.5, rocks: 5 },
  h32: { width: 260, height: 200, trees: 1, firShare: 0, rocks: 7 },
  h33: { width: 200, height: 180, trees: 3, firShare: 0, rocks: 3 },
};

/** Mountains by the names of their pictures. */
export const MOUNTAINS: Record<string, Mountains> = {
  c1: {
    width: 400,
    height: 330,
    peaks: [
      [110, 262, 1.05],
      [300, 268, 0.95],
      [205, 296, 1.5],
    ],
    firs: [
      [66, 280],
      [92, 292],
      [336, 284],
    ],
  },
  c2: {
    width: 400,
    height: 300,
    peaks: [
      [260, 258, 1.35],
      [140, 270, 1.1],
    ],
    firs: [
      [236, 274],
      [318, 268],
      [342, 278],
    ],
  },
  c3: {
    width: 300,
    height: 270,
    peaks: [
      [172, 232, 0.8],
      [130, 244, 1.05],
    ],
    firs: [[226, 246]],
  },
};

/** Pixels of worn earth at both ends of a bridge. */
const RAMP = 46;

/** The two pictures of bridges: from top to bottom, and from left to right. */
export const BRIDGES: Record<string, Scenery & { upright: boolean }> = {
  b1: { width: 205, height: 444, upright: true },
  b2: { width: 508, height: 205, upright: false },
};

/** Draws a rock with its shadow: its outline, the lit top, and the shaded right side. x, y is its foot. */
function drawRock(context: SKRSContext2D, x: number, y: number, size: number): void {
  const tracePath = (points: [number, number][]) => {
    context.beginPath();
    points.forEach(([u, v], i) =>
      i ? context.lineTo(x + u * size, y + v * size) : context.moveTo(x + u * size, y + v * size),
    );
    context.closePath();
  };
  context.fillStyle = 'rgba(32, 18, 43, .26)';
  context.beginPath();
  context.ellipse(x + 6 * size, y, 22 * size, 8 * size, 0, 0, 7);
  context.fill();
  tracePath([
    [-17, 0],
    [-14, -13],
    [-4, -21],
    [8, -18],
    [16, -8],
    [18, 0],
    [0, 4],
  ]);
  context.fillStyle = '#a89c86';
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 3.2;
  context.lineJoin = 'round';
  context.fill();
  context.stroke();
  tracePath([
    [-14, -13],
    [-4, -21],
    [8, -18],
    [0, -10],
  ]);
  context.fillStyle = '#c9bfa8';
  context.fill();
  tracePath([
    [8, -18],
    [16, -8],
    [18, 0],
    [0, 4],
    [0, -10],
  ]);
  context.fillStyle = 'rgba(60, 46, 60, .28)';
  context.fill();
}

/** Pixels between the foot of a tree and the sides of its picture. */
const TREE_MARGIN = { x: 52, y: 62 };
/** Pixels between the middle of a picture and that of the ground. Trees reach up from the ground, so it lies lower. */
const GROUND_BELOW_MIDDLE = 46;

/** The trees and rocks of a grove at random places in an ellipse, from the farthest to the nearest. */
function placeTreesAndRocks(grove: Grove, random: () => number) {
  const { width, height, trees, firShare, rocks = 0 } = grove;
  const halfWidth = width / 2 - TREE_MARGIN.x;
  const halfHeight = height / 2 - TREE_MARGIN.y;
  const things = Array.from({ length: trees + rocks }, (_, i) => {
    const angle = random() * Math.PI * 2;
    const distance = Math.sqrt(random());
    return {
      x: width / 2 + Math.cos(angle) * distance * halfWidth,
      y: height / 2 + GROUND_BELOW_MIDDLE + Math.sin(angle) * distance * halfHeight,
      size: 0.8 + random() * 0.4,
      isRock: i >= trees,
      isFir: random() < firShare,
      colorShare: random(),
    };
  });
  return things.sort((a, b) => a.y - b.y);
}

/** Paints the group of trees and rocks `name` of `GROVES`. Near ones cover far ones. */
export async function paintGrove(out: string, path: string, name: string): Promise<void> {
  const grove = GROVES[name];
  const canvas = createCanvas(grove.width, grove.height);
  const context = canvas.getContext('2d');
  const pictureNumber = Number(name.slice(1));
  const random = seeded(pictureNumber * 31);
  for (const { x, y, size, isRock, isFir, colorShare } of placeTreesAndRocks(grove, random)) {
    if (isRock) drawRock(context, x, y, size);
    else drawTree(context, x, y, size * TREE_SCALE, colorShare, isFir);
  }
  writeWhole(join(out, path), await canvas.encode('png'));
}

/** Paints the mountains `name` of `MOUNTAINS`. */
export async function paintMountains(out: string, path: string, name: string): Promise<void> {
  const { width, height, peaks, firs } = MOUNTAINS[name];
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const random = seeded(Number(name.slice(1)) * 31);
  context.save();
  context.scale(PEAK_SCALE, PEAK_SCALE);
  for (const [x, foot, size] of peaks) drawPeak(context, x / PEAK_SCALE, foot / PEAK_SCALE, size, 'summer', random);
  context.restore();
  for (const [x, y] of firs) drawTree(context, x, y, FIR_SCALE, random(), true);
  writeWhole(join(out, path), await canvas.encode('png'));
}

/**
 * Paints a stone bridge that is wide enough for whole teams. The bridge is drawn from left to right; the upright one is
 * turned.
 */
export async function paintBridge(out: string, path: string, name: string): Promise<void> {
  const { width, height, upright } = BRIDGES[name];
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const [roadLength, roadWidth] = upright ? [height, width - 50] : [width, height - 60];
  context.translate(width / 2, height / 2);
  if (upright) context.rotate(Math.PI / 2);
  const box = (x: number, y: number, boxWidth: number, boxHeight: number, fill: string, radius = 0) => {
    context.fillStyle = fill;
    context.beginPath();
    context.roundRect(x, y, boxWidth, boxHeight, radius);
    context.fill();
  };
  const left = -roadLength / 2 + 8 + RAMP;
  const top = -roadWidth / 2;
  const bridgeLength = roadLength - 16 - 2 * RAMP;
  // Worn earth at both ends.
  for (const end of [left + 20, left + bridgeLength - 20]) {
    context.save();
    context.translate(end, 0);
    context.scale(1, (roadWidth / 2 + 6) / (RAMP + 24));
    const wornEarth = context.createRadialGradient(0, 0, 20, 0, 0, RAMP + 24);
    wornEarth.addColorStop(0, 'rgba(222, 198, 146, 1)');
    wornEarth.addColorStop(0.6, 'rgba(214, 188, 134, .9)');
    wornEarth.addColorStop(1, 'rgba(205, 177, 122, 0)');
    context.fillStyle = wornEarth;
    context.fillRect(-RAMP - 24, -RAMP - 24, 2 * RAMP + 48, 2 * RAMP + 48);
    context.restore();
  }
  box(left + 6, top + 10, bridgeLength, roadWidth, 'rgba(24, 22, 44, .35)', 8);
  if (!upright) {
    // The side of the bridge above the water.
    box(left, top + roadWidth - 10, bridgeLength, 30, COLORS.ink, 6);
    box(left + 4, top + roadWidth - 6, bridgeLength - 8, 22, '#a8966f', 4);
    for (let x = left + 34; x < left + bridgeLength - 60; x += 74) box(x, top + roadWidth + 4, 44, 13, COLORS.ink, 6);
  }
  box(left, top, bridgeLength, roadWidth, COLORS.ink, 8);
  // The roadway has no edge at its ends, where the road continues.
  box(left - 3, top + 4, bridgeLength + 6, roadWidth - 8, '#cdbb93');
  // Paving stones.
  const random = seeded(7);
  for (let x = left; x < left + bridgeLength - 18; x += 17)
    for (let y = top + 20; y < top + roadWidth - 26; y += 13)
      box(
        x + (Math.round((y - top) / 13) % 2) * 6,
        y,
        14,
        10,
        ['#bda97f', '#d8c8a2', '#c6b48b'][Math.floor(random() * 3)],
        3,
      );
  // The walls at both sides, and posts at their ends.
  for (const y of [top + 2, top + roadWidth - 18]) {
    box(left, y, bridgeLength, 16, COLORS.ink, 5);
    for (let x = left + 4; x < left + bridgeLength - 10; x += 22) box(x, y + 3, 18, 10, '#e5dcc5', 3);
  }
  for (const x of [left - 4, left + bridgeLength - 18])
    for (const y of [top - 3, top + roadWidth - 21]) {
      box(x, y, 24, 24, COLORS.ink, 6);
      box(x + 4, y + 4, 16, 16, '#efe6d0', 4);
    }
  writeWhole(join(out, path), await canvas.encode('png'));
}
