import type { SKRSContext2D } from '@napi-rs/canvas';
import { COLORS, tone } from '../draw/colors';
import { type Spot, trace } from './lines';
import { SNOW } from './trees';
import type { Season } from './palettes';

/** Any angle from 2π makes `arc` and `ellipse` draw the whole shape. */
const FULL_TURN = 2 * Math.PI;

const CORN = ['#d8b65c', '#cda656', '#a8b060', '#b99a66', '#dcc377', '#9fae62'];
const FIELDS: Record<Season, { colors: string[]; edge: string }> = {
  summer: { colors: CORN, edge: '#7d8648' },
  autumn: { colors: ['#b98f52', '#a97c46', '#c9a04f', '#9c7a4c'], edge: '#8a6a3a' },
  winter: { colors: ['#e3e8ea', '#d9e0e4', '#dcdcd6'], edge: '#a9b3ba' },
  desert: { colors: ['#a8b060', '#9fae62', '#d9b866', '#c9a55c'], edge: '#9a8a4e' },
};
/** Length and width of a field, with the strip of grass between two fields. */
export const FIELD_LENGTH = 58;
export const FIELD_WIDTH = 40;

/** Converts positions on the slanted plane around a point: u runs right and down, v left and down. */
export const slanted =
  (x: number, y: number) =>
  (u: number, v: number): Spot => [x + (u - v) * 0.866, y + (u + v) * 0.5];

/** Half the length and half the width of the part that is ploughed. */
const HALF_LENGTH = FIELD_LENGTH / 2 - 1.5;
const HALF_WIDTH = FIELD_WIDTH / 2 - 1.5;

type PointAt = (u: number, v: number) => Spot;

/** Fills the ground of a field and draws its edge. */
function fillField(context: SKRSContext2D, pointAt: PointAt, color: string, edge: string): void {
  const corners = [
    pointAt(-HALF_LENGTH, -HALF_WIDTH),
    pointAt(HALF_LENGTH, -HALF_WIDTH),
    pointAt(HALF_LENGTH, HALF_WIDTH),
    pointAt(-HALF_LENGTH, HALF_WIDTH),
  ];
  trace(context, [...corners, corners[0]]);
  context.lineJoin = 'round';
  context.fillStyle = color;
  context.strokeStyle = edge;
  context.lineWidth = 3;
  context.stroke();
  context.fill();
}

/** Draws parallel furrows. `pointAt` gets a position along the furrows, and one across them. */
function drawFurrows(context: SKRSContext2D, halfLength: number, halfWidth: number, pointAt: PointAt): void {
  const halfFurrow = halfLength - 3;
  for (let across = -halfWidth + 4; across < halfWidth - 2; across += 5.4) {
    trace(context, [pointAt(-halfFurrow, across), pointAt(halfFurrow, across)]);
    context.stroke();
  }
}

/** Draws a field of corn or a meadow around x, y. About a third of all fields are ploughed across. */
export function drawField(context: SKRSContext2D, x: number, y: number, season: Season, random: () => number): void {
  const { colors, edge } = FIELDS[season];
  const color = colors[Math.floor(random() * colors.length)];
  const pointAt = slanted(x, y);
  fillField(context, pointAt, color, edge);
  context.strokeStyle = tone(color, 0.82);
  context.lineWidth = 1.4;
  const isPloughedAcross = random() < 0.35;
  if (isPloughedAcross) drawFurrows(context, HALF_WIDTH, HALF_LENGTH, (along, across) => pointAt(across, along));
  else drawFurrows(context, HALF_LENGTH, HALF_WIDTH, pointAt);
}

type Corner = [u: number, v: number, height: number];
/** The visible sides of a farmhouse. u runs right and down, v left and down. */
const FARM: Record<'front' | 'gable' | 'roof', Corner[]> = {
  front: [
    [-9, 6, 0],
    [9, 6, 0],
    [9, 6, 7],
    [-9, 6, 7],
  ],
  gable: [
    [9, 6, 0],
    [9, -6, 0],
    [9, -6, 7],
    [9, 0, 14],
    [9, 6, 7],
  ],
  roof: [
    [-11, 8, 6],
    [11, 8, 6],
    [11, 0, 15],
    [-11, 0, 15],
  ],
};
const FARM_ROOFS = [COLORS.thatch, COLORS.red, COLORS.thatch, '#b5763f'];

/** The point of the picture that shows a corner of the farmhouse around x, y. */
const projectCorner = ([u, v, height]: Corner, x: number, y: number): Spot => [
  x + (u - v) * 1.17,
  y + (u + v) * 0.68 - height * 1.35,
];

function drawSide(context: SKRSContext2D, corners: Spot[], fill: string): void {
  trace(context, [...corners, corners[0]]);
  context.fillStyle = fill;
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.2;
  context.lineJoin = 'round';
  context.fill();
  context.stroke();
}

/** Draws a farmhouse with its shadow around x, y. Its front faces to the lower left, its gable to the lower right. */
export function drawFarm(context: SKRSContext2D, x: number, y: number, season: Season, random: () => number): void {
  const pointAt = (corner: Corner) => projectCorner(corner, x, y);
  drawShadow(context, x + 8, y + 2, 20, 9);
  drawSide(context, FARM.front.map(pointAt), COLORS.plaster);
  drawSide(context, FARM.gable.map(pointAt), tone(COLORS.plaster, 0.74));
  const roof = FARM_ROOFS[Math.floor(random() * FARM_ROOFS.length)];
  drawSide(context, FARM.roof.map(pointAt), season === 'winter' ? SNOW.lit : roof);
  const [doorLeft, doorFoot] = pointAt([-1, 6, 0]);
  const doorHeight = 7;
  context.fillStyle = COLORS.beam;
  context.fillRect(doorLeft, doorFoot - doorHeight, 4, doorHeight);
}

function drawShadow(context: SKRSContext2D, x: number, y: number, halfWidth: number, halfHeight: number): void {
  context.fillStyle = 'rgba(32, 18, 43, .28)';
  context.beginPath();
  context.ellipse(x, y, halfWidth, halfHeight, 0, 0, FULL_TURN);
  context.fill();
}
