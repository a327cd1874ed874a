import { type CanvasPattern, createCanvas, DOMMatrix, type SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../../../src/core/seeded';
import { COLORS, tone } from '../draw/colors';
import type { Season } from './ground';
import { crossings, nearest, type Spot, trace } from './lines';
import { drawPeak } from './peaks';
import type { Ground, LandPlan, Terrain } from './terrain';
import { drawTree, SNOW } from './trees';

/**
 * Width in units of a strip around each piece of land. Things in this strip are drawn too, as they may reach into the
 * piece.
 */
const MARGIN = 90;
const TREE_CELL = 17;
const PEAK_CELL: Spot = [64, 40];
/** Depth in a mountain range from which there are peaks instead of trees. */
const PEAK_DEPTH = 0.4;
/** Least distances from roads and rivers, in units. */
const DISTANCE_OF_FIELDS = 36;
const DISTANCE_OF_TREES = 13;
const DISTANCE_OF_PEAKS = 40;
/** The share of farms among the fields. */
const FARM_SHARE = 0.17;
/** Length of a bridge on each bank, in units. */
const BRIDGE_LANDING = 13;
/** Chance that a cell of open land has a tree, and that it has a tree or a stone. */
const TREE_CHANCE = 0.016;
const TREE_OR_STONE_CHANCE = 0.022;
/** Chance that a cell of open land has a tree, a stone or one of `GROUND_MARKS`. */
const CHANCE_WITH_MARKS = 0.07;
/** The share of trees that grow in a desert. */
const SHARE_IN_DESERT = 0.4;
/** Chance that a cell of the water has waves. */
const WAVE_CHANCE = 0.012;
/** Land with fewer trees counts as open land. */
const LEAST_WOOD_DENSITY = 0.22;
/** Ground below this height is far enough under water for waves. */
const HIGHEST_WATER = -0.03;
/** Mountains stand only on ground that is at least this high. */
const LOWEST_MOUNTAIN_GROUND = 0.22;

/** Random numbers for a cell of the land. All pieces of the land that show the cell get the same numbers. */
const randomAt = (seed: number, column: number, row: number) => seeded(seed * 7919 + column * 104729 + row * 1299709);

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
const FIELD_LENGTH = 58;
const FIELD_WIDTH = 40;

/** Converts positions on the slanted plane around a point: u runs right and down, v left and down. */
const slanted =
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
function drawField(context: SKRSContext2D, x: number, y: number, season: Season, random: () => number): void {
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
function drawFarm(context: SKRSContext2D, x: number, y: number, season: Season, random: () => number): void {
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

/** Colours of dirt roads: their dark edge, and two tones of their pale middle. */
const ROADS = {
  dry: ['rgba(104, 74, 36, .5)', '#cdb17a', '#e6cf9a'],
  snowy: ['rgba(84, 84, 104, .5)', '#bdb3a6', '#d6cdbf'],
};

/** Draws dirt roads, with a dark edge and a pale middle. Their parts in the snow are grey. */
function drawRoads(context: SKRSContext2D, roads: Spot[][], width: number, isSnowy: (spot: Spot) => boolean): void {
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
const middleOfPlot = ([upperCorner, , lowerCorner]: Spot[]): Spot => [
  upperCorner[0],
  (upperCorner[1] + lowerCorner[1]) / 2,
];

/** Draws paved streets with kerbs between the plots of a city: a shadow, two lines of the kerb, and the paving. */
function drawStreets(context: SKRSContext2D, streets: Spot[][]): void {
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

/** Size of a peak at the edge of its mountain range, and how much larger peaks are in the middle of the range. */
const SMALLEST_PEAK = 0.15;
const PEAK_GROWTH = 1.05;

const BRIDGE_WIDTH = 19;
const BRIDGE_WALL_WIDTH = 3.6;
/** The colours of a bridge. `joints` are the lines between the stones of its road. */
const BRIDGE = { shadow: 'rgba(20, 30, 44, .4)', road: '#d8ccb2', joints: '#b5a98f', walls: '#f0e6cf' };

/** Draws a stone bridge around x, y. `angle` is the direction of its road, in radians. */
function drawBridge(context: SKRSContext2D, x: number, y: number, angle: number, length: number): void {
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

/** Draws two small waves side by side on the water. */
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

const STONES: Record<Season, string> = { summer: '#b5a88f', autumn: '#b5a88f', winter: '#dfe4ea', desert: '#d3a878' };

/** Draws a stone that lies on the ground at x, y. */
function drawStone(context: SKRSContext2D, x: number, y: number, size: number, season: Season): void {
  const points: Spot[] = [
    [-6, 0],
    [-4.5, -5],
    [0, -7],
    [5, -4.5],
    [6.5, 0],
  ].map(([u, v]) => [x + u * size, y + v * size]);
  trace(context, [...points, points[0]]);
  context.fillStyle = STONES[season];
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.1;
  context.fill();
  context.stroke();
}

/** What is on open land: tufts of grass, or dunes and snowdrifts with a crest and a shaded side. */
const GROUND_MARKS: Record<Season, { tuft: string } | { crest: string; shade: string }> = {
  summer: { tuft: 'rgba(92, 108, 50, .6)' },
  autumn: { tuft: 'rgba(134, 88, 36, .6)' },
  winter: { crest: 'rgba(132, 150, 178, .7)', shade: 'rgba(150, 170, 200, .35)' },
  desert: { crest: 'rgba(160, 108, 56, .7)', shade: 'rgba(190, 130, 70, .35)' },
};
/** Dunes are wider than tufts, so there are fewer of them. */
const SHARE_OF_DUNES = 0.4;

/** Draws three blades of grass. */
function drawTuft(context: SKRSContext2D, x: number, y: number, size: number, color: string): void {
  context.strokeStyle = color;
  context.lineWidth = 1.5 * size;
  context.lineCap = 'round';
  context.beginPath();
  for (const [lean, height] of [
    [-3.6, 4],
    [0.3, 6.4],
    [3.8, 3.6],
  ]) {
    context.moveTo(x + lean * 0.4 * size, y);
    context.quadraticCurveTo(x + lean * 0.5 * size, y - height * 0.6 * size, x + lean * size, y - height * size);
  }
  context.stroke();
}

/** Draws a dune or a snowdrift: a bent crest with its shaded side below. */
function drawDune(context: SKRSContext2D, x: number, y: number, size: number, crest: string, shade: string): void {
  const traceCrest = () => {
    context.beginPath();
    context.moveTo(x - 24 * size, y + 3 * size);
    context.bezierCurveTo(x - 12 * size, y - 8 * size, x + 2 * size, y - 9 * size, x + 24 * size, y + 2 * size);
  };
  traceCrest();
  context.bezierCurveTo(x + 10 * size, y + 1 * size, x - 4 * size, y - 1 * size, x - 24 * size, y + 3 * size);
  context.fillStyle = shade;
  context.fill();
  traceCrest();
  context.strokeStyle = crest;
  context.lineWidth = 1.3;
  context.lineCap = 'round';
  context.stroke();
}

export interface DecorOptions {
  roadWidth?: number;
  /** Whether there are fields and farms around the places. */
  farms?: boolean;
  treeSize?: number;
  /** Whether open land has tufts of grass, dunes and snowdrifts. */
  hasMarks?: boolean;
}

/** Draws an unused plot around x, y: a few low trees and stones, which a building covers completely. */
function drawMeadow(context: SKRSContext2D, x: number, y: number, { seed, season = 'summer' }: LandPlan): void {
  const random = randomAt(seed + 5, Math.round(x), Math.round(y));
  const pointAt = slanted(x, y + 12);
  const plants = Array.from({ length: 7 }, () => {
    const [plantX, plantY] = pointAt((random() - 0.5) * 62, (random() - 0.5) * 62);
    return { x: plantX, y: plantY, kind: random(), size: 0.9 + random() * 0.5 };
  });
  for (const plant of plants.sort((a, b) => a.y - b.y)) {
    if (plant.kind < 0.3) drawStone(context, plant.x, plant.y, plant.size, season);
    else drawTree(context, plant.x, plant.y, plant.size, random(), plant.kind > 0.8, season);
  }
}

/** Whether a tree is a fir: on high or dry ground, and elsewhere if `chance`, from 0 to 1, is high. */
const growsFir = ({ height, moisture }: Ground, chance: number): boolean =>
  height > 0.24 || moisture < -0.12 || chance > 0.86;

/** The edges of the ring of fields around a city, as multiples of the city's radius. */
const FIELD_RING = { inner: 1.05, outer: 2.1 };

/** Whether a field at x, y belongs to a city. The ring is an ellipse, since the land is seen at an angle. */
function isInFieldRing(x: number, y: number, [placeX, placeY, radius]: readonly number[]): boolean {
  const distance = Math.hypot(x - placeX, (y - placeY) * 1.5) / radius;
  return distance >= FIELD_RING.inner && distance <= FIELD_RING.outer;
}

/**
 * Draws the things on a piece of land. Its methods must be called in the order of `drawDecor`: later things avoid
 * earlier ones.
 */
class Decor {
  private readonly fields: Spot[] = [];
  /** Things that stand upright, such as trees. `drawStanding` draws them at the end, from the back to the front. */
  private readonly standing: { y: number; draw(): void }[] = [];

  constructor(
    private readonly context: SKRSContext2D,
    private readonly terrain: Terrain,
    private readonly treeSize: number,
    private readonly hasMarks: boolean,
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

  /** Draws fields and farms in a ring around each place that stays free for a city. */
  drawFields(): void {
    for (const place of this.terrain.plan.places ?? []) {
      const [placeX, placeY, radius] = place;
      const pointAt = slanted(placeX, placeY);
      // Fields are longer than wide, so these are enough in both directions.
      const fieldsToEdge = Math.ceil((radius * 2.2) / FIELD_WIDTH);
      for (let row = -fieldsToEdge; row <= fieldsToEdge; row++)
        for (let column = -fieldsToEdge; column <= fieldsToEdge; column++) {
          const [x, y] = pointAt(column * FIELD_LENGTH, row * FIELD_WIDTH);
          if (isInFieldRing(x, y, place)) this.drawFieldAt(x, y);
        }
    }
  }

  /** Whether a field can be here. Fields form groups, whose edges `irregularity`, from 0 to 1, makes uneven. */
  private isFarmland(x: number, y: number, irregularity: number): boolean {
    const { terrain } = this;
    const isInCity = terrain.inPlace(x, y) > 0.5;
    const isInGroup = terrain.farmland(x, y) + irregularity * 0.3 >= 0.16;
    if (isInCity || !isInGroup || !this.isNear(x, y)) return false;
    const isInWood = () => terrain.inWood(x, y) > 0.16;
    return this.isFree(x, y, DISTANCE_OF_FIELDS) && terrain.isEven(x, y) && !isInWood();
  }

  /** Draws a field, or sometimes a farm, if the ground is suitable. */
  private drawFieldAt(x: number, y: number): void {
    const { context, terrain } = this;
    const random = randomAt(terrain.plan.seed + 3, Math.round(x), Math.round(y));
    if (!this.isFarmland(x, y, random())) return;
    this.fields.push([x, y]);
    const isFarm = random() < FARM_SHARE;
    const season = terrain.seasonAt(x, y);
    if (isFarm) this.standing.push({ y, draw: () => drawFarm(context, x, y, season, random) });
    else drawField(context, x, y, season, random);
  }

  /** Draws roads with their bridges, and streets with the plots between them. */
  drawWays(roadWidth: number): void {
    const { context, terrain } = this;
    const { plan } = terrain;
    const roads = terrain.roads.filter((road) => road.some(([x, y]) => this.isNear(x, y)));
    drawRoads(context, roads, roadWidth, ([x, y]) => terrain.seasonAt(x, y) === 'winter');
    drawStreets(context, plan.streets ?? []);
    for (const street of plan.streets ?? []) drawMeadow(context, ...middleOfPlot(street), plan);
    for (const road of roads) this.drawBridges(road);
  }

  /** Draws a bridge wherever a road crosses a river. */
  private drawBridges(road: Spot[]): void {
    for (const river of this.terrain.rivers)
      for (const { x, y, angle } of crossings(road, river.way))
        if (this.isNear(x, y)) drawBridge(this.context, x, y, angle, river.width + 2 * BRIDGE_LANDING);
  }

  /** Places trees, stones, and waves on the water. There is at most one of them in each cell of `TREE_CELL` units. */
  placeTrees(): void {
    const { left, top, width, height } = this.terrain;
    for (let row = Math.floor((top - MARGIN) / TREE_CELL); row * TREE_CELL < top + height + MARGIN; row++) {
      for (let column = Math.floor((left - MARGIN) / TREE_CELL); column * TREE_CELL < left + width + MARGIN; column++)
        this.placeTree(column, row);
    }
  }

  /** Whether a tree or stone can stand here: not in cities, at shores, on mountains, on fields or on roads. */
  private hasRoomForTree(x: number, y: number, height: number): boolean {
    const isInCity = this.terrain.inPlace(x, y) > 0.45;
    const isAtShore = height < 0.05;
    const isOnMountain = height > 0.46 || this.terrain.inRange(x, y) > PEAK_DEPTH;
    if (isInCity || isAtShore || isOnMountain) return false;
    return !this.isField(x, y) && this.isFree(x, y, DISTANCE_OF_TREES);
  }

  /**
   * What is at a place of the land. `chance` is a random number from 0 to 1: the smaller, the likelier there is something.
   * Woods are dense, while few trees and stones stand on open land.
   */
  private thingAt(x: number, y: number, chance: number): 'tree' | 'stone' | 'mark' | 'waves' | null {
    const { terrain } = this;
    const woodDensity = terrain.inWood(x, y);
    const isOpenLand = woodDensity < LEAST_WOOD_DENSITY;
    if (isOpenLand && chance > (this.hasMarks ? CHANCE_WITH_MARKS : TREE_OR_STONE_CHANCE)) return null;
    const { height } = terrain.at(x, y);
    const isWater = height < HIGHEST_WATER;
    if (isWater) return this.hasWaves(x, y, chance) ? 'waves' : null;
    if (!this.hasRoomForTree(x, y, height)) return null;
    if (isOpenLand && chance > TREE_OR_STONE_CHANCE) return 'mark';
    if (isOpenLand) return chance <= TREE_CHANCE ? 'tree' : 'stone';
    const treeChanceInWood = 0.2 + woodDensity * 1.6;
    return chance < treeChanceInWood ? 'tree' : null;
  }

  /** Whether there are waves on the water here. Rivers have none. */
  private hasWaves(x: number, y: number, chance: number): boolean {
    return chance < WAVE_CHANCE && this.terrain.toRiver(x, y) > 30;
  }

  /** Places a tree, a stone, a mark, waves or nothing in a cell of the land. */
  private placeTree(column: number, row: number): void {
    const { context, terrain } = this;
    const random = randomAt(terrain.plan.seed + 1, column, row);
    const x = (column + random()) * TREE_CELL;
    const y = (row + random()) * TREE_CELL;
    const colorShare = random();
    const size = (0.75 + random() * 0.45) * this.treeSize;
    const thing = this.thingAt(x, y, random());
    if (!thing) return;
    const season = terrain.seasonAt(x, y, random());
    if (thing === 'waves') drawWaves(context, x, y, size);
    if (thing === 'stone') this.standing.push({ y, draw: () => drawStone(context, x, y, size * 0.8, season) });
    if (thing === 'mark') this.drawMark(x, y, size, season, random());
    // The crowns of palms need more room.
    const hasRoom = season !== 'desert' || random() < SHARE_IN_DESERT;
    if (thing === 'tree' && hasRoom) {
      const isFir = growsFir(terrain.at(x, y), colorShare);
      this.standing.push({ y, draw: () => drawTree(context, x, y, size, colorShare, isFir, season) });
    }
  }

  /** Draws a tuft of grass, or in some places a dune or snowdrift. */
  private drawMark(x: number, y: number, size: number, season: Season, chance: number): void {
    const mark = GROUND_MARKS[season];
    if ('tuft' in mark) drawTuft(this.context, x, y, size, mark.tuft);
    else if (chance < SHARE_OF_DUNES) drawDune(this.context, x, y, size, mark.crest, mark.shade);
  }

  /** Places mountains where a mountain range is high enough. There is at most one of them in each cell of a grid. */
  placePeaks(): void {
    const { left, top, width, height } = this.terrain;
    const [cellWidth, cellHeight, margin] = [...PEAK_CELL, MARGIN].map((length) => length * this.treeSize);
    const firstRow = Math.floor((top - margin) / cellHeight);
    // Every second row is shifted to the right by half a cell, so one more cell at the left may be visible.
    const firstColumn = Math.floor((left - margin) / cellWidth) - 1;
    for (let row = firstRow; row * cellHeight < top + height + margin; row++)
      for (let column = firstColumn; column * cellWidth < left + width + margin; column++)
        this.placePeak(column, row, cellWidth, cellHeight);
  }

  /**
   * Places a mountain at a random point of a cell, if the cell lies in a mountain range. Mountains are larger towards the
   * middle of their range.
   */
  private placePeak(column: number, row: number, cellWidth: number, cellHeight: number): void {
    const { context, terrain, treeSize } = this;
    const random = randomAt(terrain.plan.seed + 2, column, row);
    // Every second row is shifted by half a cell.
    const rowShift = (row % 2) / 2;
    const x = (column + rowShift + random() * 0.6) * cellWidth;
    const y = (row + random() * 0.7) * cellHeight;
    // From 0 at the edge of the range to about 1 in its middle.
    const depthInRange = terrain.inRange(x, y);
    if (depthInRange < PEAK_DEPTH || terrain.at(x, y).height < LOWEST_MOUNTAIN_GROUND) return;
    if (!this.isFree(x, y, DISTANCE_OF_PEAKS) || this.isField(x, y)) return;
    const size = (SMALLEST_PEAK + depthInRange * PEAK_GROWTH) * treeSize;
    const season = terrain.seasonAt(x, y);
    this.standing.push({ y, draw: () => drawPeak(context, x, y, size, season, random) });
  }

  /** Draws trees, stones, farms and mountains from the back to the front, so that near ones cover far ones. */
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
  { roadWidth = 10, farms = true, treeSize = 1, hasMarks = false }: DecorOptions = {},
): void {
  const decor = new Decor(context, terrain, treeSize, hasMarks);
  if (farms) decor.drawFields();
  decor.drawWays(roadWidth);
  decor.placeTrees();
  decor.placePeaks();
  decor.drawStanding();
}
