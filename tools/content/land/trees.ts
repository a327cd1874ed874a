import type { SKRSContext2D } from '@napi-rs/canvas';
import { COLORS, tone } from '../draw/colors';
import type { Season } from './palettes';

// The trees of all maps. `drawTree` draws one that fits its season.

/** Any angle from 2π makes `arc` and `ellipse` draw the whole shape. */
const FULL_TURN = 2 * Math.PI;
/** Width of the outline around trees, in units of the tree. */
const OUTLINE = 1.25;

/**
 * Fills several circles that form one shape, such as the crown of a tree. `outlineWidth` enlarges them, for the
 * outline.
 */
function blob(
  context: SKRSContext2D,
  circles: [x: number, y: number, radius: number][],
  fill: string,
  outlineWidth = 0,
): void {
  context.fillStyle = fill;
  context.beginPath();
  for (const [x, y, radius] of circles) {
    context.moveTo(x + radius + outlineWidth, y);
    context.arc(x, y, radius + outlineWidth, 0, FULL_TURN);
  }
  context.fill();
}

/** Colours of crowns, and of the fronds of palms. In winter there are only firs. */
const LEAVES: Record<Season, string[]> = {
  summer: ['#6f9148', '#5f8443', '#7d9a4e', '#587b41', '#86994a'],
  autumn: ['#cf7f33', '#bb5a2c', '#dba53c', '#a9472c', '#c9952f', '#8f8b44'],
  winter: [],
  desert: ['#8fae4f', '#9cb45a', '#7fa24e', '#a8b45c', '#93a94c'],
};
const NEEDLES = ['#4e7350', '#456a49', '#587c55'];
const SNOWY_NEEDLES = ['#55736c', '#4c6a66', '#5f7c72'];
/** Colours of snow on trees and roofs. */
export const SNOW = { lit: '#f7f9f8', shaded: '#c3cfdc' };

type Layer = [foot: number, halfWidth: number, height: number];
/** The branches of a fir from the lowest to the highest. */
const FIR: Layer[] = [
  [-1, 8.5, 12],
  [-8, 7, 12],
  [-15, 5, 11],
];

/** Fills the branches of a fir, or only their shaded right half. */
function fillFir(context: SKRSContext2D, fill: string, outlineWidth = 0, isShadedHalf = false): void {
  context.fillStyle = fill;
  context.beginPath();
  for (const [foot, halfWidth, height] of FIR) {
    context.moveTo(isShadedHalf ? 0.5 : -halfWidth - outlineWidth, foot + outlineWidth * 0.7);
    context.lineTo(0, foot - height - outlineWidth * 1.4);
    context.lineTo(halfWidth + outlineWidth, foot + outlineWidth * 0.7);
    context.closePath();
  }
  context.fill();
}

function drawFir(context: SKRSContext2D, color: string): void {
  fillFir(context, COLORS.ink, 1.3);
  fillFir(context, color);
  fillFir(context, 'rgba(32, 18, 43, .24)', -0.4, true);
}

/** Draws a fir with snow on its branches. Only their lower edges stay green. */
function drawSnowyFir(context: SKRSContext2D, color: string): void {
  fillFir(context, COLORS.ink, 1.3);
  for (const [foot, halfWidth, height] of FIR) {
    const top = foot - height;
    /** Fills the part of the branches between two shares of their width, down to a share of their height. */
    const fill = (fillStyle: string, from: number, to: number, down: number) => {
      context.fillStyle = fillStyle;
      context.beginPath();
      context.moveTo(0, top);
      context.lineTo(from * halfWidth * down, top + height * down);
      // The snow hangs lower in the middle of each side.
      context.lineTo(((from + to) / 2) * halfWidth * down, top + height * Math.min(1, down + 0.16));
      context.lineTo(to * halfWidth * down, top + height * down);
      context.fill();
    };
    fill(color, -1, 1, 1);
    fill(tone(color, 0.8), 0, 1, 1);
    fill(SNOW.lit, -1, 0.1, 0.62);
    fill(SNOW.shaded, 0.1, 1, 0.62);
  }
}

function drawLeafyTree(context: SKRSContext2D, color: string): void {
  const crown: [number, number, number][] = [
    [-4.5, -8, 5.6],
    [4.2, -7.4, 5.6],
    [-0.5, -13, 6.2],
  ];
  blob(context, crown, COLORS.ink, OUTLINE);
  blob(context, crown, tone(color, 0.84));
  blob(
    context,
    [
      [-4.6, -9.2, 4.2],
      [-1.6, -14, 4.6],
      [3.4, -8.8, 3.4],
    ],
    color,
  );
  blob(context, [[-3.4, -14.6, 2]], tone(color, 1.25));
}

/** Draws a low bush of dry land. */
function drawBush(context: SKRSContext2D, color: string): void {
  const crown: [number, number, number][] = [
    [-3.6, -3, 3.2],
    [3.2, -2.8, 3.4],
    [-0.2, -5, 3.6],
  ];
  blob(context, crown, COLORS.ink, OUTLINE);
  blob(context, crown, tone(color, 0.86));
  blob(context, [[-1.4, -5.6, 2.3]], tone(color, 1.12));
}

/** The top of a palm's trunk, and the tips of its fronds from the hindmost to the foremost. */
const PALM_TOP = { x: 1.8, y: -17 };
const FRONDS = [
  { x: -3, y: -25, tone: 0.8 },
  { x: 8.5, y: -23.5, tone: 0.78 },
  { x: -9, y: -19, tone: 1 },
  { x: 12.5, y: -15.5, tone: 0.82 },
  { x: -7.5, y: -10.5, tone: 1.12 },
  { x: 7, y: -8.5, tone: 0.9 },
];

function drawPalm(context: SKRSContext2D, color: string): void {
  // Fronds are thin, so a palm is larger than other trees, and its outline is thinner.
  context.scale(1.2, 1.2);
  context.lineCap = context.lineJoin = 'round';
  for (const [stroke, width] of [
    [COLORS.ink, 4.2],
    ['#a87a4c', 2.3],
  ] as const) {
    context.strokeStyle = stroke;
    context.lineWidth = width;
    context.beginPath();
    context.moveTo(-0.5, -1);
    context.quadraticCurveTo(-1.5, -10, PALM_TOP.x, PALM_TOP.y);
    context.stroke();
  }
  const drawFronds = (draw: (shade: number) => void) => {
    for (const { x, y, tone: shade } of FRONDS) {
      const middleX = (x + PALM_TOP.x) / 2;
      // Fronds rise from the trunk before they hang down.
      const highest = Math.min(y, PALM_TOP.y) - 3.5;
      context.beginPath();
      context.moveTo(PALM_TOP.x, PALM_TOP.y + 1.2);
      context.quadraticCurveTo(middleX, highest, x, y);
      context.quadraticCurveTo(middleX, highest + 5.6, PALM_TOP.x, PALM_TOP.y + 1.2);
      draw(shade);
    }
  };
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.4 * OUTLINE;
  drawFronds(() => context.stroke());
  drawFronds((shade) => {
    context.fillStyle = tone(color, shade);
    context.fill();
  });
}

/**
 * Draws a tree with its shadow, seen from the same height as the buildings and with the same outline. x, y is the foot
 * of the tree. `colorShare`, from 0 to below 1, selects its colour. `isFir` makes it a fir, or a bush in a desert, where
 * all other trees are palms.
 */
export function drawTree(
  context: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  colorShare: number,
  isFir: boolean,
  season: Season = 'summer',
): void {
  const colorOf = (colors: string[]) => colors[Math.floor(colorShare * colors.length)];
  context.save();
  context.translate(x, y);
  context.scale(size, size);
  context.fillStyle = 'rgba(32, 18, 43, .26)';
  context.beginPath();
  context.ellipse(5, 0, 11, 4.2, 0, 0, FULL_TURN);
  context.fill();
  if (season === 'winter') drawSnowyFir(context, colorOf(SNOWY_NEEDLES));
  else if (season === 'desert' && isFir) drawBush(context, colorOf(LEAVES.desert));
  else if (season === 'desert') drawPalm(context, colorOf(LEAVES.desert));
  else if (isFir) drawFir(context, colorOf(NEEDLES));
  else drawLeafyTree(context, colorOf(LEAVES[season]));
  context.restore();
}
