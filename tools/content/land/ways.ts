import { type CanvasPattern, createCanvas, DOMMatrix, type SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { type Spot, trace } from './lines';

/** Colours of dirt roads: their dark edge, and two tones of their pale middle. */
const ROADS = {
  dry: ['rgba(104, 74, 36, .5)', '#cdb17a', '#e6cf9a'],
  snowy: ['rgba(84, 84, 104, .5)', '#bdb3a6', '#d6cdbf'],
};

/** Draws dirt roads, with a dark edge and a pale middle. Their parts in the snow are grey. */
export function drawRoads(
  context: SKRSContext2D,
  roads: Spot[][],
  width: number,
  isSnowy: (spot: Spot) => boolean,
): void {
  context.lineCap = context.lineJoin = 'round';
  const parts = roads.flatMap((road) => splitWhere(road, isSnowy));
  [width + 5, width + 1.5, width - 2].forEach((lineWidth, i) => {
    context.lineWidth = lineWidth;
    for (const part of parts) {
      context.strokeStyle = ROADS[isSnowy(part[0]) ? 'snowy' : 'dry'][i];
      trace(context, part);
      context.stroke();
    }
  });
}

/** Cuts a line wherever the answer of `test` changes. Neighbouring parts share a spot. */
function splitWhere(line: Spot[], test: (spot: Spot) => boolean): Spot[][] {
  const parts = [[line[0]]];
  for (let i = 1; i < line.length; i++) {
    parts.at(-1)!.push(line[i]);
    if (test(line[i]) !== test(line[i - 1])) parts.push([line[i]]);
  }
  return parts.filter(({ length }) => length > 1);
}

const STONE_LENGTH = 15;
const STONE_WIDTH = 9;
/** Space between two paving stones. */
const JOINT = 1.2;
const PAVED = ['#dcc897', '#d6c08c', '#e1cfa1', '#d2bb86'];
/** Number of stones in each direction after which the pattern repeats. */
const STONES_IN_PATTERN = 8;
/** Pixels of the pattern per unit. */
const PATTERN_SCALE = 3;

/** Length and width of the pattern of paving stones, in units. */
const PATTERN_LENGTH = STONES_IN_PATTERN * STONE_LENGTH;
const PATTERN_WIDTH = STONES_IN_PATTERN * STONE_WIDTH;

/** Draws the rows of paving stones that a street repeats. Every second row is shifted by half a stone. */
function drawStones(context: SKRSContext2D): void {
  context.fillStyle = '#c4ab74';
  context.fillRect(0, 0, PATTERN_LENGTH, PATTERN_WIDTH);
  const random = seeded(STONES_IN_PATTERN);
  for (let row = 0; row < STONES_IN_PATTERN; row++)
    for (let column = 0; column < STONES_IN_PATTERN; column++) {
      context.fillStyle = PAVED[Math.floor(random() * PAVED.length)];
      const isShifted = row % 2 === 1;
      const left = (column + (isShifted ? 0.5 : 0)) * STONE_LENGTH;
      // The last stone of a shifted row reaches beyond the end, and continues at the beginning.
      for (const x of [left, left - PATTERN_LENGTH])
        context.fillRect(x, row * STONE_WIDTH, STONE_LENGTH - JOINT, STONE_WIDTH - JOINT);
    }
}

/** Creates a pattern of level rows of paving stones. */
function stonePattern(context: SKRSContext2D): CanvasPattern {
  const canvas = createCanvas(PATTERN_LENGTH * PATTERN_SCALE, PATTERN_WIDTH * PATTERN_SCALE);
  const stones = canvas.getContext('2d');
  stones.scale(PATTERN_SCALE, PATTERN_SCALE);
  drawStones(stones);
  return context.createPattern(canvas, 'repeat')!;
}

/**
 * Creates the paving for all streets from the first piece of one of them. Streets run in two directions, which are mirror
 * images of each other. The rows of stones follow one of them, and the columns the other one.
 */
function paving(context: SKRSContext2D, [[fromX, fromY], [toX, toY]]: Spot[]): CanvasPattern {
  const pattern = stonePattern(context);
  const lengthInPatternPixels = Math.hypot(toX - fromX, toY - fromY) * PATTERN_SCALE;
  const stepX = (toX - fromX) / lengthInPatternPixels;
  const stepY = (toY - fromY) / lengthInPatternPixels;
  const alongStreet = [stepX, stepY];
  const alongCrossingStreet = [stepX, -stepY];
  // The matrix says where one pixel to the right, and one pixel down, in the pattern lead on the map.
  pattern.setTransform(new DOMMatrix([...alongStreet, ...alongCrossingStreet, 0, 0]));
  return pattern;
}

/** The middle of the plot around which a street runs: from the upper corner to the right, lower and left one. */
export const middleOfPlot = ([upperCorner, , lowerCorner]: Spot[]): Spot => [
  upperCorner[0],
  (upperCorner[1] + lowerCorner[1]) / 2,
];

/** Draws paved streets with kerbs between the plots of a city: a shadow, two lines of the kerb, and the paving. */
export function drawStreets(context: SKRSContext2D, streets: Spot[][]): void {
  if (!streets.length) return;
  context.lineCap = context.lineJoin = 'round';
  for (const [color, lineWidth] of [
    ['rgba(70, 50, 30, .28)', 38],
    ['#8f7850', 33],
    ['#efdfb6', 30.5],
    [paving(context, streets[0]), 27],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = lineWidth;
    for (const street of streets) {
      trace(context, street);
      context.stroke();
    }
  }
}

const BRIDGE_WIDTH = 19;
const BRIDGE_WALL_WIDTH = 3.6;
/** The colours of a bridge. `joints` are the lines between the stones of its road. */
const BRIDGE = { shadow: 'rgba(20, 30, 44, .4)', road: '#d8ccb2', joints: '#b5a98f', walls: '#f0e6cf' };

/** Draws a stone bridge around x, y. `angle` is the direction of its road, in radians. */
export function drawBridge(context: SKRSContext2D, x: number, y: number, angle: number, length: number): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  const left = -length / 2;
  /** Fills a band along the road. `top` counts from the middle of the road. */
  const fillBand = (color: string, top: number, width: number, overhang = 0) => {
    context.fillStyle = color;
    context.fillRect(left - overhang, top, length + 2 * overhang, width);
  };
  const [far, near] = [-BRIDGE_WIDTH / 2, BRIDGE_WIDTH / 2];
  const outline = 2;
  fillBand(BRIDGE.shadow, far + 3.5, BRIDGE_WIDTH);
  fillBand(COLORS.ink, far - outline, BRIDGE_WIDTH + 2 * outline, outline);
  fillBand(BRIDGE.road, far, BRIDGE_WIDTH);
  context.fillStyle = BRIDGE.joints;
  for (let joint = left + 5; joint < -left; joint += 8) context.fillRect(joint, -7, 1.5, 14);
  fillBand(BRIDGE.walls, far, BRIDGE_WALL_WIDTH);
  fillBand(BRIDGE.walls, near - BRIDGE_WALL_WIDTH, BRIDGE_WALL_WIDTH);
  context.restore();
}
