import type { SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { drawFortress } from '../buildings/fortress';
import { drawSiegeWorks, drawWarCamp } from '../buildings/warCamp';
import { fillEllipse } from '../draw/fillEllipse';
import { writeWhole } from '../files';
import { darkenEdges, drawField, drawOnField, type OpenPlace, terrainOfField } from './fieldDrawing';
import type { Spot } from './lines';
import type { LandPlan } from './LandPlan';

/** The three roads of a war: their y, and the x of their ends. */
const ROAD_YS = [240, 425, 610];
const ROAD_START = 60;
const ROAD_END = 2000;
const ROAD_WIDTH = 96;
/** The whole width stays open for the roads. */
const OPEN_PLACES = [118, 470, 822, 1175, 1528, 1880, 2232].map((x): OpenPlace => [x, 450, 315]);
/** The fight has worn the grass between the roads, too. */
const TRODDEN_MIDDLE = { at: [1200, 425] as Spot, halfWidth: 1250, halfHeight: 290 };
/** The attackers' camps at the left edge, by their middle. */
const CAMPS = [
  { x: 120, y: 215, scale: 1.05 },
  { x: 100, y: 405, scale: 1.05 },
  { x: 130, y: 590, scale: 1.15 },
];
/** Catapults between the roads. */
const SIEGE_WORKS: Spot[] = [
  [620, 330],
  [1010, 335],
  [760, 515],
  [1180, 520],
];
const FORTRESS_PLACE: Spot = [2146, 405];
const FORTRESS_SCALE = 1.5;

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

/** Draws an arrow that sticks in the ground at x, y. `lean` is how far its end is to the side. */
function drawArrow(context: SKRSContext2D, x: number, y: number, lean: number): void {
  const [endX, endY] = [x + lean, y - 17];
  context.strokeStyle = 'rgba(66, 44, 34, .75)';
  context.lineWidth = 1.8;
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(endX, endY);
  context.stroke();
  context.strokeStyle = '#efe6d0';
  context.lineWidth = 3.4;
  context.beginPath();
  context.moveTo(endX, endY);
  context.lineTo(endX - lean * 0.3, endY + 5);
  context.stroke();
}

/** Draws what earlier attacks have left on the field: scorched earth and arrows, more of them near the fortress. */
function drawTraces(context: SKRSContext2D, [width, height]: Spot): void {
  const random = seeded(5);
  const [left, right] = [0.16 * width, 0.78 * width];
  for (let i = 0; i < 26; i++) {
    const x = left + (right - left) * Math.sqrt(random());
    const y = height * (0.24 + 0.62 * random());
    if (i % 3 === 0) {
      const radius = 30 + 34 * random();
      fillEllipse(context, 'rgba(96, 70, 48, .13)', x, y, radius, radius * 0.4);
      fillEllipse(context, 'rgba(70, 48, 40, .16)', x + 3, y + 1, radius * 0.6, radius * 0.22);
    }
    for (let arrow = 0; arrow < 3; arrow++)
      drawArrow(context, x + 50 * (random() - 0.5), y + 24 * (random() - 0.5), 4 + 7 * random());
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
  const canvas = drawField(size, terrain, { middle: TRODDEN_MIDDLE, ways: roads }, cityPicture);
  const context = canvas.getContext('2d');
  for (const roadY of ROAD_YS) drawRuts(context, roadY);
  drawTraces(context, size);
  // Neither blue nor red: the player may be on either side.
  const owner = 'neutral';
  const camp = drawWarCamp(owner);
  for (const { x, y, scale } of CAMPS) await drawOnField(context, camp, [x, y], scale);
  const siegeWorks = drawSiegeWorks(owner);
  for (const place of SIEGE_WORKS) await drawOnField(context, siegeWorks, place, 1.15);
  await drawOnField(context, drawFortress(owner, cityPicture), FORTRESS_PLACE, FORTRESS_SCALE);
  darkenEdges(context, size);
  writeWhole(join(out, path), await canvas.encode('jpeg', 76));
}
