import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { fillEllipse } from '../draw/fillEllipse';
import { writeWhole } from '../files';
import type { Scenery } from './scenery';

// The pictures of the two stone bridges on the field map. Like all buildings, they are seen from the south and from above:
// the front of each stone is visible, and its top lies above the front.

/** The two pictures of bridges: from top to bottom, and from left to right. */
export const BRIDGES: Record<string, Scenery & { upright: boolean }> = {
  b1: { width: 205, height: 444, upright: true },
  b2: { width: 508, height: 205, upright: false },
};

/** Length of a bridge, and distance from its middle line to its walls, in pixels. */
const LENGTH = 320;
const HALF_ROAD = 40;
/** How much higher the road is in the middle of the bridge. */
const HUMP = 30;
/** Width of the walls beside the road, and their height. */
const WALL = { width: 15, height: 13 };
const LIT = '#ece2ca';
const FRONT = '#b3a485';
const PAVING = ['#d6c499', '#cbb78a', '#dccca4'];

/** How high the road is above the ground, at a distance from the middle of the bridge. */
const riseAt = (along: number): number => HUMP * Math.cos((along / LENGTH) * Math.PI);

/** Draws a stone with its front above the point x, y, which is the middle of the front's foot. */
function drawStone(context: SKRSContext2D, x: number, y: number, width: number, depth: number, height: number): void {
  const box = (top: number, boxHeight: number, color: string, edge: number) => {
    context.fillStyle = color;
    context.fillRect(x - width / 2 - edge, top - edge, width + 2 * edge, boxHeight + 2 * edge);
  };
  box(y - height - depth, depth + height, COLORS.ink, 1.8);
  box(y - height - depth, depth, LIT, 0);
  box(y - height, height, FRONT, 0);
}

/** Draws a pillar with a pointed top at an end of a wall. */
function drawPillar(context: SKRSContext2D, x: number, y: number): void {
  fillEllipse(context, 'rgba(32, 18, 43, .3)', x + 12, y - 3, 20, 7);
  drawStone(context, x, y, 22, 14, 30);
  context.fillStyle = '#8e5a44';
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 2.4;
  context.lineJoin = 'round';
  context.beginPath();
  context.moveTo(x - 15, y - 32);
  context.lineTo(x, y - 60);
  context.lineTo(x + 15, y - 32);
  context.closePath();
  context.fill();
  context.stroke();
}

/** Draws worn earth where the road leaves the bridge. */
function drawWornEarth(context: SKRSContext2D, x: number, y: number): void {
  const earth = context.createRadialGradient(x, y, 12, x, y, 58);
  earth.addColorStop(0, 'rgba(205, 178, 122, 1)');
  earth.addColorStop(0.6, 'rgba(201, 174, 117, .8)');
  earth.addColorStop(1, 'rgba(200, 173, 117, 0)');
  context.fillStyle = earth;
  context.fillRect(x - 60, y - 60, 120, 120);
}

/** Draws the bridge whose road leads away from the viewer. 0,0 is its middle on the water. */
function drawUpright(context: SKRSContext2D): void {
  const random = seeded(7);
  const end = LENGTH / 2;
  for (const y of [-end, end]) drawWornEarth(context, 0, y);
  // The shadow on the water, and the foot of the pier in the middle of the river.
  fillEllipse(context, 'rgba(24, 22, 44, .3)', HALF_ROAD + 6, 4, 42, 84);
  for (const side of [-1, 1]) {
    context.fillStyle = FRONT;
    context.strokeStyle = COLORS.ink;
    context.lineWidth = 2.4;
    context.beginPath();
    context.moveTo(side * 40, -26);
    context.lineTo(side * 78, -4);
    context.lineTo(side * 78, 8);
    context.lineTo(side * 40, 30);
    context.closePath();
    context.fill();
    context.stroke();
  }
  context.fillStyle = COLORS.ink;
  context.fillRect(-HALF_ROAD - 4, -end, 2 * HALF_ROAD + 8, LENGTH);
  const rowDepth = 12;
  for (let y = -end; y < end; y += rowDepth) {
    const top = y - riseAt(y);
    const bottom = y + rowDepth - riseAt(y + rowDepth);
    context.fillStyle = '#b5a178';
    context.fillRect(-HALF_ROAD, top, 2 * HALF_ROAD, bottom - top + 0.5);
    for (let x = -HALF_ROAD; x < HALF_ROAD; x += 16) {
      context.fillStyle = PAVING[Math.floor(random() * PAVING.length)];
      context.fillRect(x + 0.8, top + 0.8, 14.4, bottom - top - 1.6);
    }
  }
  const walls = [-1, 1].map((side) => side * (HALF_ROAD + WALL.width / 2));
  for (const x of walls) drawPillar(context, x, -end + 6);
  for (let y = -end + 22; y <= end - 6; y += 18)
    for (const x of walls) drawStone(context, x, y - riseAt(y), WALL.width, 15, WALL.height);
  for (const x of walls) drawPillar(context, x, end + 8);
}

/** Draws the bridge whose road leads from left to right. 0,0 is its middle on the water. */
function drawLevel(context: SKRSContext2D): void {
  const random = seeded(7);
  const end = LENGTH / 2;
  const halfRoad = HALF_ROAD * 0.8;
  for (const x of [-end, end]) drawWornEarth(context, x, 0);
  /** Fills a strip along the bridge. Its edges follow the hump. With `isLevel`, the lower one follows the water. */
  const fillStrip = (color: string, top: number, bottom: number, isLevel = false) => {
    context.fillStyle = color;
    context.beginPath();
    for (let x = -end; x <= end; x += 8) context.lineTo(x, top - riseAt(x));
    for (let x = end; x >= -end; x -= 8) context.lineTo(x, isLevel ? bottom : bottom - riseAt(x));
    context.closePath();
    context.fill();
  };
  fillEllipse(context, 'rgba(24, 22, 44, .32)', 10, halfRoad + 22, end - 20, 14);
  // The side above the water, with three arches.
  fillStrip(COLORS.ink, -halfRoad - 3, halfRoad + 20, true);
  fillStrip(FRONT, halfRoad, halfRoad + 18, true);
  const foot = halfRoad + 18;
  for (const [x, width, height] of [
    [0, 74, 38],
    [-78, 52, 25],
    [78, 52, 25],
  ]) {
    const drawArch = (color: string, growth: number, up: number) => {
      context.fillStyle = color;
      context.beginPath();
      context.ellipse(x, foot + 2, width / 2 + growth, up + growth, 0, Math.PI, 2 * Math.PI);
      context.fill();
    };
    drawArch(LIT, 6, height);
    drawArch(COLORS.ink, 1.5, height);
    drawArch('#4f7d8a', -2, height * 0.45);
  }
  fillStrip('#b5a178', -halfRoad, halfRoad);
  for (let x = -end; x < end; x += 16)
    for (let y = -halfRoad; y < halfRoad - 4; y += 10) {
      context.fillStyle = PAVING[Math.floor(random() * PAVING.length)];
      context.fillRect(x + 0.8, y + 0.8 - riseAt(x + 8), 14.4, 8.4);
    }
  const drawWall = (y: number) => {
    for (let x = -end + 20; x <= end - 18; x += 20) drawStone(context, x, y - riseAt(x), 18, 7, WALL.height);
  };
  drawWall(-halfRoad + 2);
  for (const x of [-end, end]) drawPillar(context, x, -halfRoad + 6);
  drawWall(halfRoad + 4);
  for (const x of [-end, end]) drawPillar(context, x, halfRoad + 14);
}

/** Paints the bridge `name` of `BRIDGES`. */
export async function paintBridge(out: string, path: string, name: string): Promise<void> {
  const { width, height, upright } = BRIDGES[name];
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.translate(width / 2, height / 2);
  if (upright) drawUpright(context);
  else drawLevel(context);
  writeWhole(join(out, path), await canvas.encode('png'));
}
