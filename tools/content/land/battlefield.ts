import { type Canvas, createCanvas, type SKRSContext2D, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { type Drawing, paint } from '../atlas';
import { drawCityPicture, drawSite } from '../buildings/look';
import { writeWhole } from '../files';
import { drawDecor } from './decor';
import { paintGround, SUMMER } from './ground';
import type { Area, Spot } from './lines';
import { type LandPlan, Terrain } from './terrain';

const TILE = 512;
/** Pixels per unit of the battlefield. */
const SCALE = 1.25;
/** Enlargement of the world map on a battlefield. */
const ENLARGEMENT = 2.1;

/**
 * Draws 640 tufts of grass, groups of flowers and pebbles, which are too small for the world map. Things near the lower
 * edge are larger, as they are nearer to the viewer. `isDry` says whether a point is on land.
 */
function drawNearThings(
  context: SKRSContext2D,
  width: number,
  height: number,
  seed: number,
  isDry: (x: number, y: number) => boolean,
): void {
  const random = seeded(seed);
  context.lineCap = 'round';
  for (let i = 0; i < 640; i++) {
    const x = random() * width;
    const y = random() * height;
    const kindChance = random();
    if (!isDry(x, y)) continue;
    const size = (0.6 + (0.5 * y) / height) * (0.8 + random() * 0.6);
    if (kindChance < 0.82) {
      context.strokeStyle = kindChance < 0.4 ? 'rgba(96, 112, 52, .62)' : 'rgba(128, 134, 66, .6)';
      context.lineWidth = 1.7 * size;
      context.beginPath();
      for (const [lean, height] of [
        [-5, 6],
        [-1.5, 10],
        [2, 9],
        [5.5, 5],
      ]) {
        context.moveTo(x + lean * 0.4 * size, y);
        context.quadraticCurveTo(x + lean * 0.5 * size, y - height * 0.6 * size, x + lean * size, y - height * size);
      }
      context.stroke();
    } else if (kindChance < 0.93) {
      // Flowers grow in groups.
      context.fillStyle = ['#f4ecd2', '#e9c65a', '#cf7358', '#b9a3c9'][Math.floor(random() * 4)];
      for (let flower = 0; flower < 5; flower++) {
        const [u, v] = [x + (random() - 0.5) * 34 * size, y + (random() - 0.5) * 18 * size];
        context.beginPath();
        context.ellipse(u, v, 2.2 * size, 1.7 * size, 0, 0, 7);
        context.fill();
      }
    } else {
      context.fillStyle = '#b3a78a';
      context.strokeStyle = 'rgba(60, 50, 40, .6)';
      context.lineWidth = 1.2;
      context.beginPath();
      context.ellipse(x, y, 5 * size, 3.2 * size, 0, 0, 7);
      context.fill();
      context.stroke();
    }
  }
}

/** A colour that changes to another one between two distances from a point. */
function radialFade(
  context: SKRSContext2D,
  [x, y]: Spot,
  [from, to]: [number, number],
  inner: string,
  outer: string,
): CanvasGradient {
  const gradient = context.createRadialGradient(x, y, from, x, y, to);
  gradient.addColorStop(0, inner);
  gradient.addColorStop(1, outer);
  return gradient;
}

/** Draws trodden earth where the armies fight: a flat ellipse a little below the middle. */
function drawTroddenMiddle(context: SKRSContext2D, width: number, height: number): void {
  context.save();
  context.translate(width / 2, height * 0.56);
  // Makes an ellipse of the circle.
  context.scale(1, 0.5);
  const radius = width * 0.42;
  context.fillStyle = radialFade(context, [0, 0], [80, radius], 'rgba(160, 124, 74, .42)', 'rgba(160, 124, 74, 0)');
  context.fillRect(-radius, -radius, 2 * radius, 2 * radius);
  context.restore();
}

function darkenEdges(context: SKRSContext2D, width: number, height: number): void {
  const middle: Spot = [width / 2, height / 2];
  const distances: Spot = [height * 0.55, width * 0.66];
  context.fillStyle = radialFade(context, middle, distances, 'rgba(24, 16, 30, 0)', 'rgba(24, 16, 30, .55)');
  context.fillRect(0, 0, width, height);
}

/** The painted ground. At this enlargement the ground is soft, so half the pixels are enough. */
function groundOf(terrain: Terrain): Canvas {
  const { width, height, data } = paintGround(terrain, SUMMER, 2 / (ENLARGEMENT * SCALE));
  const canvas = createCanvas(width, height);
  canvas.getContext('2d').putImageData(new ImageData(data, width, height), 0, 0);
  return canvas;
}

/**
 * The land of a battlefield around a point of the world map. Open places without woods and mountains lie side by side, a
 * little below the middle. `openShares` gives their distances from the middle, as shares of the width.
 */
function terrainOfField(
  [width, height]: Spot,
  [centreX, centreY]: Spot,
  landPlan: LandPlan,
  openShares: readonly number[],
): Terrain {
  const landWidth = width / ENLARGEMENT;
  const landHeight = height / ENLARGEMENT;
  const openY = centreY + landHeight * 0.1;
  const openRadius = landHeight * 0.42;
  const places = openShares.map((share): [x: number, y: number, radius: number] => [
    centreX + share * landWidth,
    openY,
    openRadius,
  ]);
  const left = centreX - landWidth / 2;
  const top = centreY - landHeight / 2;
  return new Terrain({ ...landPlan, roads: [], places }, left, top, landWidth, landHeight);
}

/** Land below this height is too near to the water for grass and flowers. */
const LOWEST_DRY_LAND = 0.03;

/** Draws the woods and mountains of the world map at their places, enlarged like the land. */
function drawWoodsAndMountains(context: SKRSContext2D, terrain: Terrain): void {
  context.save();
  context.scale(ENLARGEMENT, ENLARGEMENT);
  context.translate(-terrain.left, -terrain.top);
  drawDecor(context, terrain, { farms: false });
  context.restore();
}

/**
 * Draws the land around a point of the world map (`centre`) as a battlefield. Its middle stays open; woods, rivers and
 * mountains are at its edges. `openShares` gives the distances of the open places from `centre`, as shares of the width.
 */
function drawField(
  id: string,
  [width, height]: Spot,
  centre: Spot,
  landPlan: LandPlan,
  openShares: readonly number[] = [-0.42, -0.2, 0, 0.2, 0.42],
): Canvas {
  const terrain = terrainOfField([width, height], centre, landPlan, openShares);
  const canvas = createCanvas(Math.ceil(width * SCALE), Math.ceil(height * SCALE));
  const context = canvas.getContext('2d');
  context.drawImage(groundOf(terrain), 0, 0, canvas.width, canvas.height);
  context.scale(SCALE, SCALE);
  const isDry = (x: number, y: number) => {
    const placeOnWorldMap: Spot = [terrain.left + x / ENLARGEMENT, terrain.top + y / ENLARGEMENT];
    return terrain.at(...placeOnWorldMap).height > LOWEST_DRY_LAND;
  };
  const seed = Number(id) + 17;
  drawNearThings(context, width, height, seed, isDry);
  drawWoodsAndMountains(context, terrain);
  drawTroddenMiddle(context, width, height);
  darkenEdges(context, width, height);
  return canvas;
}

/** 21 points on the straight way between two spots, which are the first and the last of them. */
const pointsBetween = ([fromX, fromY]: Spot, [toX, toY]: Spot): Spot[] =>
  Array.from({ length: 21 }, (_, i) => [fromX + (toX - fromX) * (i / 20), fromY + (toY - fromY) * (i / 20)]);

/** The part of the world map where the armies fight: the whole battlefield except for its upper quarter. */
function areaOfArmies([width, height]: Spot, [centreX, centreY]: Spot): Area {
  const landWidth = width / ENLARGEMENT;
  const landHeight = height / ENLARGEMENT;
  return {
    left: centreX - landWidth / 2,
    right: centreX + landWidth / 2,
    top: centreY - landHeight / 4,
    bottom: centreY + landHeight / 2,
  };
}

/** The plan without the rivers that would run through the fighting armies. */
function withoutRiversAmongArmies(size: Spot, centre: Spot, plan: LandPlan): LandPlan {
  const { left, right, top, bottom } = areaOfArmies(size, centre);
  const isAmongArmies = ([x, y]: Spot) => x > left && x < right && y > top && y < bottom;
  const crossesArmies = (river: Spot[]) =>
    river.slice(1).some((to, i) => pointsBetween(river[i], to).some(isAmongArmies));
  return { ...plan, rivers: plan.rivers?.filter(({ way }) => !crossesArmies(way)) };
}

/** Paints the battlefield around the point `centre` of the world map, and writes it as tiles. */
export async function paintBattlefield(
  out: string,
  id: string,
  size: Spot,
  centre: Spot,
  worldPlan: LandPlan,
): Promise<void> {
  const canvas = drawField(id, size, centre, withoutRiversAmongArmies(size, centre, worldPlan));
  await writeTiles(out, id, canvas, size);
}

/** Cuts the picture of a battlefield into square tiles, which the client loads one by one. */
async function writeTiles(out: string, id: string, canvas: Canvas, [width, height]: Spot): Promise<void> {
  for (let row = 0; row * TILE < height; row++) {
    for (let column = 0; column * TILE < width; column++) {
      const tile = createCanvas(TILE * SCALE, TILE * SCALE);
      tile.getContext('2d').drawImage(canvas, -column * TILE * SCALE, -row * TILE * SCALE);
      writeWhole(join(out, tilePath(id, row, column)), await tile.encode('jpeg', 76));
    }
  }
}

/** The three roads of a war: their y, and the x of their ends. */
const ROAD_YS = [240, 425, 610];
const ROAD_START = 60;
const ROAD_END = 2290;
/** Size of the city, as `drawCityPicture` counts it. */
const CITY_SIZE = 5;

/** Draws a road that feet and wheels have worn into the grass, from left to right at the height `y`, with two ruts. */
function drawRoad(context: SKRSContext2D, y: number): void {
  const random = seeded(y);
  const strokeAlongRoad = (shift: number) => {
    context.beginPath();
    context.moveTo(ROAD_START, y + shift);
    for (let x = ROAD_START + 90; x <= ROAD_END; x += 90) context.lineTo(x, y + shift + 7 * (random() - 0.5));
    context.stroke();
  };
  context.lineCap = context.lineJoin = 'round';
  for (const [color, width] of [
    ['rgba(150, 118, 70, .20)', 74],
    ['rgba(205, 177, 122, .38)', 54],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = width;
    strokeAlongRoad(0);
  }
  context.strokeStyle = 'rgba(120, 90, 52, .24)';
  context.lineWidth = 4;
  for (const rut of [-13, 13]) strokeAlongRoad(rut);
}

interface PlacedDrawing {
  drawing: Drawing;
  at: Spot;
  scale: number;
}

/** Draws a tent or a city on the battlefield, with its middle at the point `at`. */
async function drawOnField(context: SKRSContext2D, { drawing, at: [x, y], scale }: PlacedDrawing): Promise<void> {
  const picture = await paint(drawing, scale * SCALE);
  const width = drawing.width * scale;
  const height = drawing.height * scale;
  context.drawImage(picture, x - width / 2, y - height / 2, width, height);
}

/** The attackers' tents at the left edge, by their middle. */
const CAMPS = [
  { x: 90, y: 240, scale: 1.5 },
  { x: 70, y: 400, scale: 1.3 },
  { x: 110, y: 560, scale: 1.6 },
];
const CITY_PLACE: Spot = [2240, 380];
/** The whole width stays open for the roads, see `drawField`. */
const OPEN_FOR_ROADS = [-0.45, -0.3, -0.15, 0, 0.15, 0.3, 0.45];

/** Paints the field of a war for a city: the attackers' camp at the left, three roads, and the city at the right. */
export async function paintCityField(out: string, path: string, size: Spot, at: Spot, plan: LandPlan): Promise<void> {
  // The file name is the number of the city's picture, such as "2.jpg".
  const cityPicture = Number(path.replace(/\D/g, ''));
  const canvas = drawField(String(cityPicture), size, at, { ...plan, rivers: [] }, OPEN_FOR_ROADS);
  const context = canvas.getContext('2d');
  for (const roadY of ROAD_YS) drawRoad(context, roadY);
  const tent = drawSite('camp');
  for (const { x, y, scale } of CAMPS) await drawOnField(context, { drawing: tent, at: [x, y], scale });
  const city = drawCityPicture(cityPicture, CITY_SIZE, 'own');
  await drawOnField(context, { drawing: city, at: CITY_PLACE, scale: 2 });
  writeWhole(join(out, path), await canvas.encode('jpeg', 80));
}

const tilePath = (id: string, row: number, column: number) => `res/bg/BattleMap/${id}/${id}_${row}x${column}.jpg`;

/** The files of a battlefield's tiles, row by row. */
export function tilePaths(id: string, [width, height]: Spot): string[] {
  const rows = Math.ceil(height / TILE);
  const columns = Math.ceil(width / TILE);
  return Array.from({ length: rows * columns }, (_, i) => tilePath(id, Math.floor(i / columns), i % columns));
}
