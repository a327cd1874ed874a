import type { SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { drawCityPicture, drawSite } from '../buildings/look';
import { writeWhole } from '../files';
import { darkenEdges, drawField, drawOnField, type OpenPlace, terrainOfField } from './battlefield';
import type { Spot } from './lines';
import type { LandPlan } from './terrain';

/** The three roads of a war: their y, and the x of their ends. */
const ROAD_YS = [240, 425, 610];
const ROAD_START = 60;
const ROAD_END = 2290;
const ROAD_WIDTH = 96;
/** The whole width stays open for the roads. */
const OPEN_PLACES = [118, 470, 822, 1175, 1528, 1880, 2232].map((x): OpenPlace => [x, 450, 315]);
/** Size of the city, as `drawCityPicture` counts it. */
const CITY_SIZE = 5;
/** The attackers' tents at the left edge, by their middle. */
const CAMPS = [
  { x: 90, y: 240, scale: 1.5 },
  { x: 70, y: 400, scale: 1.3 },
  { x: 110, y: 560, scale: 1.6 },
];
const CITY_PLACE: Spot = [2240, 380];

/** Draws two ruts of wheels from left to right around the height `y`. */
function drawRuts(context: SKRSContext2D, y: number): void {
  const random = seeded(y);
  context.lineCap = context.lineJoin = 'round';
  context.strokeStyle = 'rgba(120, 90, 52, .24)';
  context.lineWidth = 4;
  for (const rut of [-13, 13]) {
    context.beginPath();
    context.moveTo(ROAD_START, y + rut);
    for (let x = ROAD_START + 90; x <= ROAD_END; x += 90) context.lineTo(x, y + rut + 7 * (random() - 0.5));
    context.stroke();
  }
}

/** Paints the field of a war for a city: the attackers' camp at the left, three roads, and the city at the right. */
export async function paintCityField(out: string, path: string, size: Spot, at: Spot, plan: LandPlan): Promise<void> {
  // The file name is the number of the city's picture, such as "2.jpg".
  const cityPicture = Number(path.replace(/\D/g, ''));
  const terrain = terrainOfField(size, at, { ...plan, rivers: [] }, OPEN_PLACES);
  const roads = ROAD_YS.map((y) => ({
    line: [
      [ROAD_START, y],
      [ROAD_END, y],
    ] as Spot[],
    width: ROAD_WIDTH,
  }));
  const canvas = drawField(size, terrain, { ways: roads }, cityPicture);
  const context = canvas.getContext('2d');
  for (const roadY of ROAD_YS) drawRuts(context, roadY);
  // Neither blue nor red: the player may be on either side.
  const owner = 'neutral';
  const tent = drawSite('camp', owner);
  for (const { x, y, scale } of CAMPS) await drawOnField(context, tent, [x, y], scale);
  await drawOnField(context, drawCityPicture(cityPicture, CITY_SIZE, owner), CITY_PLACE, 2);
  darkenEdges(context, size);
  writeWhole(join(out, path), await canvas.encode('jpeg', 76));
}
