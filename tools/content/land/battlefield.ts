import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { CITY_FOOT, drawCityPicture } from '../buildings/look';
import { drawOutpost, drawWarCamp } from '../buildings/warCamp';
import { SIDES } from '../draw/ink';
import { writeWhole } from '../files';
import type { TroddenGround } from './FieldGround';
import {
  darkenEdges,
  drawField,
  drawOnField,
  ENLARGEMENT,
  type OpenPlace,
  SCALE,
  terrainOfField,
} from './fieldDrawing';
import type { Spot } from './lines';
import { Terrain } from './terrain';
import type { LandPlan } from './LandPlan';

// The battlefields of campaigns and arenas: the attackers' camp at the left, the contested city at the right, and small posts
// at the edges. `paintBattlefield` draws one and writes it as tiles.

const TILE = 512;

/** The city for which a battle is fought, as `drawCityPicture` draws it. */
export interface ContestedCity {
  stone: number;
  size: number;
}

/** The middle of the attackers' camp, in the upper left corner. */
const CAMP: Spot = [138, 178];
const CAMP_SCALE = 1.25;
/** The front corner of the city, in the upper right corner. */
const CITY: Spot = [1190, 250];
/** Large cities are drawn a little smaller, so that the defenders do not stand on their walls. */
const cityScale = (size: number): number => 1.65 - 0.05 * size;

/** The middles of small posts at the edges of the field. Some fields have a river or the sea there, and no post. */
const OUTPOSTS: [banner: string, at: Spot][] = [
  [SIDES.blue, [58, 420]],
  [SIDES.blue, [120, 655]],
  [SIDES.red, [1280, 440]],
  [SIDES.red, [1180, 640]],
];
const OUTPOST_SCALE = 1.15;
const OUTPOST_RADIUS = 60;

const OPEN_PLACES: OpenPlace[] = [
  ...[110, 400, 667, 934, 1224].map((x): OpenPlace => [x, 450, 315]),
  [120, 170, 130],
  [1190, 170, 130],
];
/** The armies fight in the middle. Ways lead there from the camp and from the gate of the city. */
const TRODDEN: TroddenGround = {
  middle: { at: [667, 450], halfWidth: 560, halfHeight: 250 },
  ways: [
    {
      line: [
        [130, 190],
        [360, 350],
      ],
      width: 84,
    },
    {
      line: [
        [1110, 205],
        [960, 350],
      ],
      width: 84,
    },
  ],
};

/** The land of a battlefield with room for the armies, the camp and the city. */
export const terrainOfBattlefield = (size: Spot, centre: Spot, worldPlan: LandPlan): Terrain =>
  terrainOfField(size, centre, withoutRiversOnField(size, centre, worldPlan), OPEN_PLACES);

/**
 * Paints the battlefield around the point `centre` of the world map, with the attackers' camp at the left and the
 * contested city at the right, and writes it as tiles.
 */
export async function paintBattlefield(
  out: string,
  id: string,
  size: Spot,
  centre: Spot,
  worldPlan: LandPlan,
  city: ContestedCity,
): Promise<void> {
  const terrain = terrainOfBattlefield(size, centre, worldPlan);
  const canvas = drawField(size, terrain, TRODDEN, Number(id) + 17);
  const context = canvas.getContext('2d');
  await drawOnField(context, drawWarCamp(), CAMP, CAMP_SCALE);
  await drawOnField(context, drawCityPicture(city.stone, city.size, 'enemy'), CITY, cityScale(city.size), CITY_FOOT);
  for (const [banner, at] of OUTPOSTS)
    if (isOnLand(terrain, at)) await drawOnField(context, drawOutpost(banner), at, OUTPOST_SCALE);
  darkenEdges(context, size);
  shineOnField(context, size);
  await writeTiles(out, id, canvas, size);
}

const isOnLand = (terrain: Terrain, [x, y]: Spot): boolean =>
  [x - OUTPOST_RADIUS, x, x + OUTPOST_RADIUS].every(
    (placeX) => terrain.at(terrain.left + placeX / ENLARGEMENT, terrain.top + y / ENLARGEMENT).height > 0,
  );

/** Sunlight from the north-west: it warms the middle, where the armies fight, and leaves the corners in the shade. */
function shineOnField(context: SKRSContext2D, [width, height]: Spot): void {
  context.save();
  context.globalCompositeOperation = 'soft-light';
  const light = context.createRadialGradient(width * 0.42, height * 0.45, 60, width * 0.46, height * 0.52, width * 0.6);
  light.addColorStop(0, 'rgba(255, 240, 190, .8)');
  light.addColorStop(0.45, 'rgba(255, 214, 140, .35)');
  light.addColorStop(0.72, 'rgba(52, 40, 100, .45)');
  light.addColorStop(1, 'rgba(20, 14, 60, .95)');
  context.fillStyle = light;
  context.fillRect(0, 0, width, height);
  context.restore();
}

/** 21 points on the straight way between two spots, which are the first and the last of them. */
const pointsBetween = ([fromX, fromY]: Spot, [toX, toY]: Spot): Spot[] =>
  Array.from({ length: 21 }, (_, i) => [fromX + (toX - fromX) * (i / 20), fromY + (toY - fromY) * (i / 20)]);

/** The plan without the rivers that would run through the battlefield. */
function withoutRiversOnField([width, height]: Spot, [centreX, centreY]: Spot, plan: LandPlan): LandPlan {
  const isOnField = ([x, y]: Spot) =>
    Math.abs(x - centreX) < width / ENLARGEMENT / 2 && Math.abs(y - centreY) < height / ENLARGEMENT / 2;
  const crossesField = (river: Spot[]) => river.slice(1).some((to, i) => pointsBetween(river[i], to).some(isOnField));
  return { ...plan, rivers: plan.rivers?.filter(({ way }) => !crossesField(way)) };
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

const tilePath = (id: string, row: number, column: number) => `res/bg/BattleMap/${id}/${id}_${row}x${column}.jpg`;

/** The files of a battlefield's tiles, row by row. */
export function tilePaths(id: string, [width, height]: Spot): string[] {
  const rows = Math.ceil(height / TILE);
  const columns = Math.ceil(width / TILE);
  return Array.from({ length: rows * columns }, (_, i) => tilePath(id, Math.floor(i / columns), i % columns));
}
