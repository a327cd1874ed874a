import { type CanvasPattern, createCanvas, DOMMatrix, type SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../../../src/core/seeded';
import { COLORS, tone } from '../draw/colors';
import { crossings, nearest, type Spot } from './lines';
import type { Season } from './ground';
import type { LandPlan, Terrain } from './terrain';

/**
 * Width in units of a strip around each piece of land. Things in this strip are drawn too, as they may reach into the
 * piece.
 */
const MARGIN = 90;
const TREE_CELL = 17;
const PEAK_CELL: Spot = [64, 40];
/** Depth in a mountain range from which there are peaks instead of trees. */
const PEAK_DEPTH = 0.4;

/** Random numbers for a place. All pieces of the land that show the place get the same numbers. */
const randomAt = (seed: number, column: number, row: number) => seeded(seed * 7919 + column * 104729 + row * 1299709);

function trace(context: SKRSContext2D, way: Spot[]): void {
  context.beginPath();
  way.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
}

function blob(context: SKRSContext2D, circles: [x: number, y: number, radius: number][], fill: string, edge = 0): void {
  context.fillStyle = fill;
  context.beginPath();
  for (const [x, y, radius] of circles) {
    context.moveTo(x + radius + edge, y);
    context.arc(x, y, radius + edge, 0, 7);
  }
  context.fill();
}

const LEAVES: Record<Season, string[]> = {
  summer: ['#6f9148', '#5f8443', '#7d9a4e', '#587b41', '#86994a'],
  autumn: ['#c4813a', '#b5622f', '#d3a043', '#a8542e', '#94904a'],
  desert: ['#7f9a4c', '#8ea356', '#6f8c4a', '#98a35c', '#86994a'],
};
const NEEDLES = ['#4e7350', '#456a49', '#587c55'];

/** A tree, seen from the same height as the buildings and with the same outline. */
export function drawTree(
  context: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  kind: number,
  needles: boolean,
  season: Season = 'summer',
): void {
  context.save();
  context.translate(x, y);
  context.scale(size, size);
  context.fillStyle = 'rgba(32, 18, 43, .26)';
  context.beginPath();
  context.ellipse(5, 0, 11, 4.2, 0, 0, 7);
  context.fill();
  if (needles) {
    const color = NEEDLES[Math.floor(kind * NEEDLES.length)];
    const layers: [foot: number, half: number, high: number][] = [
      [-1, 8.5, 12],
      [-8, 7, 12],
      [-15, 5, 11],
    ];
    const outline = (grow: number, fill: string, side = false) => {
      context.fillStyle = fill;
      context.beginPath();
      for (const [foot, half, high] of layers) {
        context.moveTo(side ? 0.5 : -half - grow, foot + grow * 0.7);
        context.lineTo(0, foot - high - grow * 1.4);
        context.lineTo(half + grow, foot + grow * 0.7);
        context.closePath();
      }
      context.fill();
    };
    outline(1.3, COLORS.ink);
    outline(0, color);
    outline(-0.4, 'rgba(32, 18, 43, .24)', true);
  } else {
    const color = LEAVES[season][Math.floor(kind * LEAVES[season].length)];
    const crown: [number, number, number][] = [
      [-4.5, -8, 5.6],
      [4.2, -7.4, 5.6],
      [-0.5, -13, 6.2],
    ];
    blob(context, crown, COLORS.ink, 1.25);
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
  context.restore();
}

const FIELDS = ['#d8b65c', '#cda656', '#a8b060', '#b99a66', '#dcc377', '#9fae62'];
/** Half the length and half the width of a field. */
const HALF_FIELD: Spot = [29, 20];

/** Converts positions on the slanted plane around a point: u runs right and down, v left and down. */
const slanted =
  (x: number, y: number) =>
  (u: number, v: number): Spot => [x + (u - v) * 0.866, y + (u + v) * 0.5];

/** A field of corn, or a meadow, with furrows along it. */
function drawField(context: SKRSContext2D, x: number, y: number, random: () => number): void {
  const color = FIELDS[Math.floor(random() * FIELDS.length)];
  const at = slanted(x, y);
  const half = HALF_FIELD[0] - 1.5;
  const deep = HALF_FIELD[1] - 1.5;
  const corners = [at(-half, -deep), at(half, -deep), at(half, deep), at(-half, deep)];
  trace(context, [...corners, corners[0]]);
  context.lineJoin = 'round';
  context.fillStyle = color;
  context.strokeStyle = '#7d8648';
  context.lineWidth = 3;
  context.stroke();
  context.fill();
  context.strokeStyle = tone(color, 0.82);
  context.lineWidth = 1.4;
  const across = random() < 0.35;
  const [length, depth] = across ? [deep, half] : [half, deep];
  for (let row = -depth + 4; row < depth - 2; row += 5.4) {
    trace(context, across ? [at(row, -length + 3), at(row, length - 3)] : [at(-length + 3, row), at(length - 3, row)]);
    context.stroke();
  }
}

function drawFarm(context: SKRSContext2D, x: number, y: number, random: () => number): void {
  const roof = [COLORS.thatch, COLORS.red, COLORS.thatch, '#b5763f'][Math.floor(random() * 4)];
  const at = (u: number, v: number, z: number): Spot => [x + (u - v) * 1.17, y + (u + v) * 0.68 - z * 1.35];
  const face = (points: Spot[], fill: string) => {
    trace(context, [...points, points[0]]);
    context.fillStyle = fill;
    context.strokeStyle = COLORS.ink;
    context.lineWidth = 1.2;
    context.lineJoin = 'round';
    context.fill();
    context.stroke();
  };
  context.fillStyle = 'rgba(32, 18, 43, .28)';
  context.beginPath();
  context.ellipse(x + 8, y + 2, 20, 9, 0, 0, 7);
  context.fill();
  face([at(-9, 6, 0), at(9, 6, 0), at(9, 6, 7), at(-9, 6, 7)], COLORS.plaster);
  face([at(9, 6, 0), at(9, -6, 0), at(9, -6, 7), at(9, 0, 14), at(9, 6, 7)], tone(COLORS.plaster, 0.74));
  face([at(-11, 8, 6), at(11, 8, 6), at(11, 0, 15), at(-11, 0, 15)], roof);
  context.fillStyle = COLORS.beam;
  const [doorX, doorY] = at(-1, 6, 0);
  context.fillRect(doorX, doorY - 7, 4, 7);
}

/** Dirt roads. */
function drawRoads(context: SKRSContext2D, roads: Spot[][], width: number): void {
  context.lineCap = context.lineJoin = 'round';
  for (const [color, wide] of [
    ['rgba(104, 74, 36, .5)', width + 5],
    ['#cdb17a', width + 1.5],
    ['#e6cf9a', width - 2],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = wide;
    for (const way of roads) {
      trace(context, way);
      context.stroke();
    }
  }
}

/** Length of a paving stone along the street, and its width. */
const PAVING: Spot = [15, 9];
const PAVED = ['#dcc897', '#d6c08c', '#e1cfa1', '#d2bb86'];
/** Number of stones in each direction after which the pattern repeats. */
const STONES_IN_PATTERN = 8;
/** Pixels of the pattern per unit. */
const PATTERN_SCALE = 3;

/** A pattern of paving stones along the first piece of the street. All pieces run in the same two directions. */
function paving(context: SKRSContext2D, [[ax, ay], [bx, by]]: Spot[]): CanvasPattern {
  const [length, wide] = PAVING;
  const canvas = createCanvas(STONES_IN_PATTERN * length * PATTERN_SCALE, STONES_IN_PATTERN * wide * PATTERN_SCALE);
  const stones = canvas.getContext('2d');
  stones.scale(PATTERN_SCALE, PATTERN_SCALE);
  stones.fillStyle = '#c4ab74';
  stones.fillRect(0, 0, STONES_IN_PATTERN * length, STONES_IN_PATTERN * wide);
  const random = seeded(STONES_IN_PATTERN);
  for (let row = 0; row < STONES_IN_PATTERN; row++)
    for (let column = 0; column < STONES_IN_PATTERN; column++) {
      stones.fillStyle = PAVED[Math.floor(random() * PAVED.length)];
      const left = (column + (row % 2) / 2) * length;
      // In each second row, the last stone continues at the other end.
      for (const x of [left, left - STONES_IN_PATTERN * length])
        stones.fillRect(x, row * wide, length - 1.2, wide - 1.2);
    }
  const far = Math.hypot(bx - ax, by - ay) * PATTERN_SCALE;
  const along = (bx - ax) / far;
  const down = (by - ay) / far;
  const pattern = context.createPattern(canvas, 'repeat')!;
  pattern.setTransform(new DOMMatrix([along, down, along, -down, 0, 0]));
  return pattern;
}

/** Paved streets with kerbs, between the plots of a city. */
function drawStreets(context: SKRSContext2D, streets: Spot[][]): void {
  if (!streets.length) return;
  context.lineCap = context.lineJoin = 'round';
  for (const [color, wide] of [
    ['rgba(70, 50, 30, .28)', 38],
    ['#8f7850', 33],
    ['#efdfb6', 30.5],
    [paving(context, streets[0]), 27],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = wide;
    for (const way of streets) {
      trace(context, way);
      context.stroke();
    }
  }
}

const ROCKS = ['#c4a987', '#bb9f7e', '#cbb393'];
/** Peaks larger than this are covered with snow. */
const SNOW_SIZE = 0.85;

/** A mountain as on old maps: lit from the north-west, with its foot fading into the ground. */
function drawPeak(context: SKRSContext2D, x: number, y: number, size: number, random: () => number): void {
  const half = 50 * size * (0.85 + random() * 0.3);
  const high = 54 * size * (0.8 + random() * 0.3);
  const lean = (random() - 0.5) * half * 0.3;
  const color = ROCKS[Math.floor(random() * ROCKS.length)];
  /** Points down a slope, from the summit to the foot. */
  const slope = (to: number, rough: number): Spot[] =>
    [0.2, 0.42, 0.66, 1].map((t, i) => [
      x + lean + (to - lean) * (t + (i < 3 ? (random() - 0.5) * rough : 0)),
      y - high * (1 - t ** 0.92),
    ]);
  const top: Spot = [x + lean, y - high];
  const west = slope(-half, 0.12);
  const east = slope(half, 0.12);
  const crest = slope(half * 0.12, 1.6);
  const fade = (shade: string) => {
    const gradient = context.createLinearGradient(0, y - high, 0, y);
    gradient.addColorStop(0.62, shade);
    gradient.addColorStop(1, `${shade}00`);
    return gradient;
  };
  const face = (points: Spot[], fill: ReturnType<typeof fade> | string) => {
    trace(context, points);
    context.fillStyle = fill;
    context.fill();
  };
  face([top, ...west, ...east.toReversed()], fade(color));
  face([top, ...crest, ...east.toReversed()], fade(tone(color, 0.66)));
  if (size > SNOW_SIZE) {
    const [[crestX, crestY]] = crest;
    const between = ([u, v]: Spot): Spot => [(u + crestX) / 2, (v + crestY) / 2 - 4 * size];
    const shaded: Spot[] = [[crestX, crestY + 9 * size], between(east[1]), east[1], east[0]];
    face([top, west[0], west[1], between(west[1]), ...shaded], '#f6f1e4');
    face([top, crest[0], ...shaded], '#c3c6d2');
  }
  context.lineJoin = context.lineCap = 'round';
  const line = (points: Spot[], wide: number) => {
    trace(context, points);
    context.strokeStyle = fade(COLORS.ink);
    context.lineWidth = wide;
    context.stroke();
  };
  line([...west.toReversed(), top, ...east], 1.7);
  line([top, ...crest.slice(0, 3)], 1);
}

function drawBridge(context: SKRSContext2D, x: number, y: number, angle: number, length: number): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  const half = length / 2;
  context.fillStyle = 'rgba(20, 30, 44, .4)';
  context.fillRect(-half, -6, length, 19);
  context.fillStyle = COLORS.ink;
  context.fillRect(-half - 2, -11.5, length + 4, 23);
  context.fillStyle = '#d8ccb2';
  context.fillRect(-half, -9.5, length, 19);
  context.fillStyle = '#b5a98f';
  for (let at = -half + 5; at < half; at += 8) context.fillRect(at, -7, 1.5, 14);
  context.fillStyle = '#f0e6cf';
  context.fillRect(-half, -9.5, length, 3.6);
  context.fillRect(-half, 5.9, length, 3.6);
  context.restore();
}

function drawWaves(context: SKRSContext2D, x: number, y: number, size: number): void {
  context.strokeStyle = 'rgba(214, 232, 232, .5)';
  context.lineWidth = 1.8;
  context.lineCap = 'round';
  context.beginPath();
  context.moveTo(x - 9 * size, y);
  context.quadraticCurveTo(x - 4.5 * size, y - 6 * size, x, y);
  context.quadraticCurveTo(x + 4.5 * size, y - 6 * size, x + 9 * size, y);
  context.stroke();
}

function drawStone(context: SKRSContext2D, x: number, y: number, size: number): void {
  const points: Spot[] = [
    [-6, 0],
    [-4.5, -5],
    [0, -7],
    [5, -4.5],
    [6.5, 0],
  ].map(([u, v]) => [x + u * size, y + v * size]);
  trace(context, [...points, points[0]]);
  context.fillStyle = '#b5a88f';
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.1;
  context.fill();
  context.stroke();
}

export interface DecorOptions {
  roadWidth?: number;
  /** Whether there are fields and farms around the places. */
  farms?: boolean;
  treeSize?: number;
}

/** An unused plot: a few low trees and stones, which a building covers completely. */
function drawMeadow(context: SKRSContext2D, x: number, y: number, { seed, season }: LandPlan): void {
  const random = randomAt(seed + 5, Math.round(x), Math.round(y));
  const things = Array.from({ length: 7 }, () => {
    const u = (random() - 0.5) * 62;
    const v = (random() - 0.5) * 62;
    return { x: x + (u - v) * 0.866, y: y + 12 + (u + v) * 0.5, kind: random(), size: 0.9 + random() * 0.5 };
  });
  for (const one of things.sort((a, b) => a.y - b.y)) {
    if (one.kind < 0.3) drawStone(context, one.x, one.y, one.size);
    else drawTree(context, one.x, one.y, one.size, random(), one.kind > 0.8, season);
  }
}

/** Draws the things on a piece of land. Its methods must be called in the order of `drawDecor`: later things avoid earlier ones. */
class Decor {
  private readonly fields: Spot[] = [];
  /** Things that stand upright, such as trees. `drawStanding` draws them at the end, from the back to the front. */
  private readonly standing: { y: number; draw(): void }[] = [];

  constructor(
    private readonly context: SKRSContext2D,
    private readonly terrain: Terrain,
    private readonly treeSize: number,
  ) {}

  /** Whether something at this place can be visible in the piece of land. */
  private isNear(x: number, y: number): boolean {
    const { left, top, width, height } = this.terrain;
    return x > left - MARGIN && x < left + width + MARGIN && y > top - MARGIN && y < top + height + MARGIN;
  }

  /** Whether the place is dry land at this distance from rivers and roads. */
  private isFree(x: number, y: number, distance: number): boolean {
    const { terrain } = this;
    return (
      terrain.toRiver(x, y) > distance &&
      terrain.at(x, y).height > 0.06 &&
      terrain.roads.every((way) => nearest(way, x, y).distance > distance)
    );
  }

  private isField(x: number, y: number): boolean {
    return this.fields.some(([fieldX, fieldY]) => Math.abs(fieldX - x) + Math.abs(fieldY - y) * 1.7 < 50);
  }

  /** Draws fields and farms around all places that stay free for cities. */
  drawFields(): void {
    for (const [placeX, placeY, radius] of this.terrain.plan.places ?? []) {
      const reach = Math.ceil((radius * 2.2) / HALF_FIELD[1] / 2);
      for (let row = -reach; row <= reach; row++) {
        for (let column = -reach; column <= reach; column++) {
          const [x, y] = slanted(placeX, placeY)(column * HALF_FIELD[0] * 2, row * HALF_FIELD[1] * 2);
          const distance = Math.hypot(x - placeX, (y - placeY) * 1.5) / radius;
          if (distance >= 1.05 && distance <= 2.1) this.drawFieldAt(x, y);
        }
      }
    }
  }

  private drawFieldAt(x: number, y: number): void {
    const { context, terrain } = this;
    const random = randomAt(terrain.plan.seed + 3, Math.round(x), Math.round(y));
    const luck = random();
    const kind = random();
    const isFarmland =
      terrain.inPlace(x, y) <= 0.5 &&
      terrain.farmland(x, y) + luck * 0.3 >= 0.16 &&
      this.isNear(x, y) &&
      this.isFree(x, y, 36) &&
      terrain.isEven(x, y) &&
      terrain.inWood(x, y) <= 0.16;
    if (!isFarmland) return;
    this.fields.push([x, y]);
    if (kind < 0.17) this.standing.push({ y, draw: () => drawFarm(context, x, y, random) });
    else drawField(context, x, y, random);
  }

  /** Roads with their bridges, and streets with the plots between them. */
  drawWays(roadWidth: number): void {
    const { context, terrain } = this;
    const { plan } = terrain;
    const roads = terrain.roads.filter((way) => way.some(([x, y]) => this.isNear(x, y)));
    drawRoads(context, roads, roadWidth);
    drawStreets(context, plan.streets ?? []);
    for (const [[x, y], , [, below]] of plan.streets ?? []) drawMeadow(context, x, (y + below) / 2, plan);
    for (const road of roads) {
      for (const river of terrain.rivers) {
        for (const { x, y, angle } of crossings(road, river.way))
          if (this.isNear(x, y)) drawBridge(context, x, y, angle, river.width + 26);
      }
    }
  }

  /** Places trees, stones, and waves on the water. */
  placeTrees(): void {
    const { left, top, width, height } = this.terrain;
    for (let row = Math.floor((top - MARGIN) / TREE_CELL); row * TREE_CELL < top + height + MARGIN; row++) {
      for (let column = Math.floor((left - MARGIN) / TREE_CELL); column * TREE_CELL < left + width + MARGIN; column++)
        this.placeTree(column, row);
    }
  }

  private placeTree(column: number, row: number): void {
    const { context, terrain } = this;
    const { seed, season } = terrain.plan;
    const random = randomAt(seed + 1, column, row);
    const x = (column + random()) * TREE_CELL;
    const y = (row + random()) * TREE_CELL;
    const kind = random();
    const size = (0.75 + random() * 0.45) * this.treeSize;
    const luck = random();
    const wood = terrain.inWood(x, y);
    const isOpen = wood < 0.22;
    if (isOpen && luck > 0.022) return;
    const { height, moisture } = terrain.at(x, y);
    if (height < -0.03) {
      if (luck < 0.012 && terrain.toRiver(x, y) > 30) drawWaves(context, x, y, size);
      return;
    }
    const canGrow =
      terrain.inPlace(x, y) <= 0.45 &&
      height >= 0.05 &&
      height <= 0.46 &&
      terrain.inRange(x, y) <= PEAK_DEPTH &&
      !this.isField(x, y) &&
      this.isFree(x, y, 13);
    if (!canGrow) return;
    if (isOpen && luck > 0.016) this.standing.push({ y, draw: () => drawStone(context, x, y, size * 0.8) });
    else if (isOpen || luck < 0.2 + wood * 1.6) {
      const hasNeedles = height > 0.24 || moisture < -0.12 || kind > 0.86;
      this.standing.push({ y, draw: () => drawTree(context, x, y, size, kind, hasNeedles, season) });
    }
  }

  placePeaks(): void {
    const { context, terrain, treeSize } = this;
    const { left, top, width, height, plan } = terrain;
    const [cellWidth, cellHeight, reach] = [...PEAK_CELL, MARGIN].map((length) => length * treeSize);
    for (let row = Math.floor((top - reach) / cellHeight); row * cellHeight < top + height + reach; row++) {
      const first = Math.floor((left - reach) / cellWidth) - 1;
      for (let column = first; column * cellWidth < left + width + reach; column++) {
        const random = randomAt(plan.seed + 2, column, row);
        const x = (column + (row % 2) / 2 + random() * 0.6) * cellWidth;
        const y = (row + random() * 0.7) * cellHeight;
        const depth = terrain.inRange(x, y);
        if (depth < PEAK_DEPTH || !this.isFree(x, y, 40) || terrain.at(x, y).height < 0.22 || this.isField(x, y))
          continue;
        this.standing.push({ y, draw: () => drawPeak(context, x, y, (0.15 + depth * 1.05) * treeSize, random) });
      }
    }
  }

  drawStanding(): void {
    for (const thing of this.standing.sort((a, b) => a.y - b.y)) thing.draw();
  }
}

/**
 * Draws everything that stands on the ground: fields and farms, roads and bridges, woods, stones and waves. The context
 * must be scaled to units of the map.
 */
export function drawDecor(
  context: SKRSContext2D,
  terrain: Terrain,
  { roadWidth = 10, farms = true, treeSize = 1 }: DecorOptions = {},
): void {
  const decor = new Decor(context, terrain, treeSize);
  if (farms) decor.drawFields();
  decor.drawWays(roadWidth);
  decor.placeTrees();
  decor.placePeaks();
  decor.drawStanding();
}
