import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { fillEllipse } from '../draw/fillEllipse';
import { writeWhole } from '../files';

// The pictures of the field map's ways, brooks and river banks: long strips, which the map bends along its lines and
// repeats.

/** Length of the pictures in pixels of the map. The map repeats them along its roads and river banks. */
export const PATH_LENGTH = 1024;
const WEBP_QUALITY = 82;
const FULL_TURN = 2 * Math.PI;
/** Distance between two corners of an edge. */
const EDGE_STEP = 8;

type Random = () => number;
/** The height of an edge at a distance from the left end of the picture. */
type Edge = (x: number) => number;

/** An uneven edge around the height `y`. It ends at the height at which it begins, so that the picture can be repeated. */
const unevenEdge =
  (y: number, size: number, phase: number): Edge =>
  (x) => {
    const turn = (x / PATH_LENGTH) * FULL_TURN;
    return y + size * (Math.sin(4 * turn + phase) + 0.6 * Math.sin(9 * turn + 2 * phase) + 0.3 * Math.sin(23 * turn));
  };

/** An edge with the same shape below another one, or above it if `distance` is negative. */
const below =
  (edge: Edge, distance: number): Edge =>
  (x) =>
    edge(x) + distance;

/** Draws a thing that reaches over an end of the picture also at the other end. */
const drawRepeated = (x: number, draw: (x: number) => void): void =>
  [x - PATH_LENGTH, x, x + PATH_LENGTH].forEach(draw);

/** Fills the strip between two edges. */
function fillStrip(context: SKRSContext2D, color: string, top: Edge, bottom: Edge): void {
  context.fillStyle = color;
  context.beginPath();
  for (let x = 0; x <= PATH_LENGTH; x += EDGE_STEP) context.lineTo(x, top(x));
  for (let x = PATH_LENGTH; x >= 0; x -= EDGE_STEP) context.lineTo(x, bottom(x));
  context.fill();
}

/** Draws stones with a dark lower edge at random places of a strip. */
function drawPebbles(
  context: SKRSContext2D,
  { count, y, spread, size }: { count: number; y: number; spread: number; size: number },
  random: Random,
): void {
  for (let i = 0; i < count; i++) {
    const middle = y + (random() - 0.5) * spread;
    const radius = size * (0.7 + random());
    drawRepeated(random() * PATH_LENGTH, (x) => {
      fillEllipse(context, '#6c5c42', x, middle + 0.8, radius * 1.3 + 0.8, radius + 0.6);
      fillEllipse(context, '#cabfa4', x, middle, radius * 1.3, radius * 0.9);
    });
  }
}

/**
 * Lets the grass of the map grow into a picture: removes the earth below blades that begin at the edge. `direction`: 1
 * for blades that point down, -1 for those that point up.
 */
function growGrass(context: SKRSContext2D, edge: Edge, direction: 1 | -1, random: Random): void {
  context.globalCompositeOperation = 'destination-out';
  for (let i = 0; i < 190; i++) {
    const middle = random() * PATH_LENGTH;
    const foot = edge(middle) - direction * 2;
    const length = 5 + random() * random() * 14;
    const lean = (random() - 0.5) * 10;
    const halfWidth = 4 + random() * 6;
    drawRepeated(middle, (x) => {
      context.beginPath();
      context.moveTo(x - halfWidth, foot);
      context.lineTo(x + lean, foot + direction * length);
      context.lineTo(x + halfWidth, foot);
      context.fill();
    });
  }
  context.globalCompositeOperation = 'source-over';
}

/** Draws two ruts of wheels, which are interrupted here and there. */
function drawRuts(context: SKRSContext2D, middle: number, random: Random): void {
  context.lineCap = 'round';
  context.strokeStyle = 'rgba(150, 118, 70, .22)';
  context.lineWidth = 5;
  for (const side of [-1, 1])
    for (let start = 0; start < PATH_LENGTH; start += 64) {
      const y = middle + side * 13 + (random() - 0.5) * 3;
      const length = 50 + random() * 30;
      if (random() < 0.12) continue;
      drawRepeated(start, (x) => {
        context.beginPath();
        context.moveTo(x, y);
        context.lineTo(x + length, y);
        context.stroke();
      });
    }
}

function paintRoad(context: SKRSContext2D, height: number, random: Random): void {
  const middle = height / 2;
  const upperEdge = unevenEdge(middle - 30, 2.2, 1);
  const lowerEdge = unevenEdge(middle + 30, 2.2, 4);
  fillStrip(context, '#b79b62', upperEdge, lowerEdge);
  fillStrip(
    context,
    '#c8ad75',
    (x) => upperEdge(x) + 7,
    (x) => lowerEdge(x) - 7,
  );
  for (let i = 0; i < 120; i++) {
    const y = middle + (random() - 0.5) * 40;
    const length = 12 + random() * 26;
    const earth = ['#d0b67f', '#c2a66d', '#d4bb86'][i % 3];
    drawRepeated(random() * PATH_LENGTH, (x) => fillEllipse(context, earth, x, y, length, 2.5 + length / 7));
  }
  drawRuts(context, middle, random);
  drawPebbles(context, { count: 34, y: middle, spread: 50, size: 1.5 }, random);
  growGrass(context, upperEdge, 1, random);
  growGrass(context, lowerEdge, -1, random);
}

/** Paints a bank with the land above it and shallow water below it. The shore is in the middle of the picture. */
function paintBank(context: SKRSContext2D, height: number, random: Random): void {
  const middle = height / 2;
  const top = unevenEdge(middle - 20, 0, 0);
  const foot = unevenEdge(middle + 1, 1, 2);
  fillStrip(context, 'rgba(126, 176, 180, .5)', foot, unevenEdge(middle + 25, 2, 5));
  fillStrip(context, '#84b6b8', foot, unevenEdge(middle + 16, 1.6, 1));
  fillStrip(context, '#e2ece2', foot, (x) => foot(x) + 5);
  fillStrip(context, '#6d5b3c', top, (x) => foot(x) + 1.6);
  fillStrip(context, '#a98f5c', top, (x) => foot(x) - 2.4);
  fillStrip(context, '#bfa56e', top, (x) => foot(x) - 8);
  drawPebbles(context, { count: 40, y: middle - 3, spread: 12, size: 2.8 }, random);
  growGrass(context, top, 1, random);
}

/** Paints a shallow brook between low banks. Single stones lie in its water. */
function paintBrook(context: SKRSContext2D, height: number, random: Random): void {
  const middle = height / 2;
  const [upperBank, lowerBank] = [unevenEdge(middle - 30, 3, 1), unevenEdge(middle + 27, 3, 3)];
  const [upperShore, lowerShore] = [unevenEdge(middle - 18, 3, 1.2), unevenEdge(middle + 20, 3, 3.3)];
  fillStrip(context, '#b39a62', upperBank, lowerBank);
  // The upper bank is higher than the water, and the light comes from above it.
  fillStrip(context, '#6d5b3c', (x) => upperShore(x) - 5, upperShore);
  fillStrip(context, '#dfeae0', upperShore, lowerShore);
  fillStrip(context, '#84b6b8', below(upperShore, 1), below(lowerShore, -3));
  fillStrip(context, '#6fa5ad', below(upperShore, 3), below(lowerShore, -17));
  for (let i = 0; i < 46; i++) {
    const y = middle + (random() - 0.4) * 24;
    const length = 12 + random() * 26;
    drawRepeated(random() * PATH_LENGTH, (x) => fillEllipse(context, 'rgba(222, 238, 236, .6)', x, y, length, 1.1));
  }
  drawPebbles(context, { count: 20, y: middle + 2, spread: 28, size: 3 }, random);
  drawPebbles(context, { count: 34, y: middle + 22, spread: 8, size: 2.4 }, random);
  drawPebbles(context, { count: 26, y: middle - 23, spread: 6, size: 2.2 }, random);
  growGrass(context, upperBank, 1, random);
  growGrass(context, lowerBank, -1, random);
}

/** Paints a narrow way that feet have worn into the grass. */
function paintFootpath(context: SKRSContext2D, height: number, random: Random): void {
  const middle = height / 2;
  const [upperEdge, lowerEdge] = [unevenEdge(middle - 12, 2.4, 2), unevenEdge(middle + 12, 2.4, 5)];
  fillStrip(context, '#bda36a', upperEdge, lowerEdge);
  fillStrip(context, '#cdb37c', below(upperEdge, 4), below(lowerEdge, -4));
  drawPebbles(context, { count: 16, y: middle, spread: 18, size: 1.4 }, random);
  growGrass(context, upperEdge, 1, random);
  growGrass(context, lowerEdge, -1, random);
}

/**
 * Paints the stone bridge of a road over a brook. The line of a bridge is short and shows only the left end of the
 * picture, so the rest stays empty.
 */
function paintSmallBridge(context: SKRSContext2D, height: number, random: Random): void {
  const [left, right, middle] = [8, 162, height / 2 - 6];
  /** The bridge is higher in its middle. */
  const rise = (x: number) => 11 * Math.sin(((x - left) / (right - left)) * Math.PI);
  /** Fills a band along the bridge. With `lift` 0, its lower edge stays on the ground. */
  const band = (color: string, from: number, to: number, lift = 1) => {
    context.fillStyle = color;
    context.beginPath();
    for (let x = left; x <= right; x += 7) context.lineTo(x, middle + from - rise(x));
    for (let x = right; x >= left; x -= 7) context.lineTo(x, middle + to - rise(x) * lift);
    context.closePath();
    context.fill();
  };
  fillEllipse(context, 'rgba(32, 18, 43, .3)', (left + right) / 2 + 8, middle + 43, 70, 8);
  // The side above the water, with an arch.
  band(COLORS.ink, -37, 46, 0);
  band('#a99a7c', 24, 43, 0);
  fillEllipse(context, COLORS.ink, (left + right) / 2, middle + 45, 29, 20);
  fillEllipse(context, '#5d8f99', (left + right) / 2, middle + 47, 26, 16);
  context.clearRect(0, middle + 47, PATH_LENGTH, height);
  // The road between two low walls. It is as wide as the road on the ground.
  band('#d2bf94', -28, 24);
  context.strokeStyle = 'rgba(130, 104, 66, .4)';
  context.lineWidth = 2;
  for (let x = left + 10; x < right; x += 13) {
    context.beginPath();
    context.moveTo(x, middle - 26 - rise(x));
    context.lineTo(x + (random() - 0.5) * 3, middle + 20 - rise(x));
    context.stroke();
  }
  // The earth of the road covers the first stones at both ends.
  for (const end of [left, right]) fillEllipse(context, '#c8ad75', end, middle - 3, 16, 22);
  for (const top of [-36, 18]) {
    band(COLORS.ink, top, top + 13);
    band('#b9ab8c', top + 6, top + 11);
    band('#ece2ca', top + 2, top + 7);
    context.strokeStyle = 'rgba(60, 46, 40, .6)';
    for (let x = left + 16; x < right - 4; x += 19) {
      context.beginPath();
      context.moveTo(x, middle + top + 2 - rise(x));
      context.lineTo(x, middle + top + 11 - rise(x));
      context.stroke();
    }
  }
  // Grass and stones at the ends of the walls, so that the bridge grows out of the banks.
  for (const x of [left, right])
    for (const y of [middle - 27, middle + 33]) {
      for (let i = 0; i < 6; i++) {
        const [tuftX, tuftY] = [x + (random() - 0.5) * 14, y + (random() - 0.5) * 14];
        fillEllipse(context, '#6d8a43', tuftX, tuftY + 1, 6, 5);
        fillEllipse(context, '#93a850', tuftX, tuftY - 1, 5, 3.5);
      }
      fillEllipse(context, '#6c5c42', x, y + 7, 6, 4.5);
      fillEllipse(context, '#cabfa4', x, y + 6, 5, 3.5);
    }
}

/** The pictures, with their heights in pixels. */
const PATHS = {
  road: { height: 96, draw: paintRoad, seed: 5 },
  bank: { height: 64, draw: paintBank, seed: 6 },
  brook: { height: 80, draw: paintBrook, seed: 7 },
  footpath: { height: 40, draw: paintFootpath, seed: 8 },
  smallBridge: { height: 140, draw: paintSmallBridge, seed: 9 },
};
export const PATH_NAMES = Object.keys(PATHS);

/** Paints a piece of a road or of a river bank from left to right, with transparent edges. */
export async function paintPath(out: string, path: string, name: keyof typeof PATHS): Promise<void> {
  const { height, draw, seed } = PATHS[name];
  const canvas = createCanvas(PATH_LENGTH, height);
  draw(canvas.getContext('2d'), height, seeded(seed));
  writeWhole(join(out, path), await canvas.encode('webp', WEBP_QUALITY));
}
