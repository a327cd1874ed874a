import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { writeWhole } from '../files';
import { drawTree } from '../land/trees';
import type { Scenery } from './scenery';

// The pictures of groups of trees and rocks on the field map.

/** Scale of the trees in the pictures of groves. */
const TREE_SCALE = 2.5;

/** A group of trees and rocks. */
interface Grove extends Scenery {
  trees: number;
  /** The share of firs among the trees. */
  firShare: number;
  rocks?: number;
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
