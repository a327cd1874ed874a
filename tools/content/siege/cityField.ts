import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { fillEllipse } from '../draw/fillEllipse';
import { writeWhole } from '../files';
import { darkenEdges, drawField, drawOnField, type OpenPlace, SCALE, terrainOfField } from '../land/fieldDrawing';
import type { Spot } from '../land/lines';
import type { LandPlan } from '../land/LandPlan';
import { DEBRIS } from './debris';

/** The y of the three roads on which the groups of a war fight. The scene places its battle lines on them. */
const ROAD_YS = [266, 440, 614];
const ROAD_START = 60;
const ROAD_END = 1990;
const ROAD_WIDTH = 156;
/** The colours of the mud. `reach`: height of its patches above and below the road's middle. */
const MUD_TONES = [
  { color: '#a87a52', opacity: 0.5, count: 210, reach: 46, size: 80 },
  { color: '#8a5f42', opacity: 0.42, count: 90, reach: 40, size: 44 },
  { color: '#d9b27e', opacity: 0.5, count: 60, reach: 44, size: 20 },
];
/** The ground around the city. */
const CITY_GROUND = { at: [2200, 440] as Spot, halfWidth: 460, halfHeight: 330 };
/** The whole width stays open for the roads. */
const OPEN_PLACES = [118, 470, 822, 1175, 1528, 1880, 2232].map((x): OpenPlace => [x, 450, 315]);

/** Draws the mud of a road in two tones. Overlapping patches form one shape with an uneven edge. */
function drawMud(context: SKRSContext2D, [width, height]: Spot, roadY: number): void {
  const random = seeded(roadY);
  for (const { color, opacity, count, reach, size } of MUD_TONES) {
    const mud = createCanvas(width, height);
    const shape = mud.getContext('2d');
    for (let i = 0; i < count; i++) {
      const x = ROAD_START + (ROAD_END - ROAD_START) * random();
      const y = roadY + 8 + reach * (random() + random() - 1);
      fillEllipse(shape, color, x, y, size * (0.6 + random()), size * (0.13 + 0.1 * random()));
    }
    context.globalAlpha = opacity;
    context.drawImage(mud, 0, 0);
    context.globalAlpha = 1;
  }
}

/** Draws two ruts of wheels from left to right, with their lit lower edges. */
function drawRuts(context: SKRSContext2D, roadY: number): void {
  const random = seeded(roadY);
  context.lineCap = context.lineJoin = 'round';
  for (const rut of [-15, 17]) {
    const points: Spot[] = [];
    for (let x = ROAD_START; x <= ROAD_END; x += 70) points.push([x, roadY + 6 + rut + 8 * (random() - 0.5)]);
    for (const [color, width, down] of [
      ['rgba(255, 232, 186, .28)', 4, 3],
      ['rgba(78, 50, 36, .34)', 4.5, 0],
    ] as const) {
      context.strokeStyle = color;
      context.lineWidth = width;
      context.beginPath();
      // Gaps let the ruts look worn.
      points.forEach(([x, y], i) => (i % 9 === 8 ? context.moveTo(x, y + down) : context.lineTo(x, y + down)));
      context.stroke();
    }
  }
}

/** Draws the crater of a stone that a catapult has thrown: a dark hole with a lit rim of earth. */
function drawCrater(context: SKRSContext2D, x: number, y: number, radius: number): void {
  const flat = 0.42;
  fillEllipse(context, 'rgba(70, 44, 36, .2)', x, y, radius * 1.5, radius * 1.5 * flat);
  fillEllipse(context, '#d8b98a', x, y, radius * 1.08, radius * 1.08 * flat);
  fillEllipse(context, '#6b4a3a', x, y + 1, radius * 0.86, radius * 0.86 * flat);
  fillEllipse(context, '#8d6750', x + radius * 0.08, y + radius * 0.13, radius * 0.62, radius * 0.6 * flat);
  context.strokeStyle = 'rgba(42, 32, 35, .8)';
  context.lineWidth = 2;
  context.beginPath();
  context.ellipse(x, y, radius * 1.08, radius * 1.08 * flat, 0, 0.85 * Math.PI, 2.1 * Math.PI);
  context.stroke();
}

/** Draws an arrow that sticks in the ground at x, y. `lean` is how far its end is to the side. */
function drawArrow(context: SKRSContext2D, x: number, y: number, lean: number): void {
  const [endX, endY] = [x + lean, y - 19];
  const line = (color: string, width: number, fromX: number, fromY: number, toX: number, toY: number) => {
    context.strokeStyle = color;
    context.lineWidth = width;
    context.beginPath();
    context.moveTo(fromX, fromY);
    context.lineTo(toX, toY);
    context.stroke();
  };
  line('#3a2824', 2.2, x, y, endX, endY);
  line('#3a2824', 6, endX, endY, endX - lean * 0.34, endY + 6);
  line('#f3ead6', 3.4, endX, endY, endX - lean * 0.3, endY + 5);
}

/**
 * Paints what earlier attacks have left between the roads: craters, arrows and broken weapons, more of them near the city.
 * The scene shows this picture only during a war.
 */
export async function paintTraces(out: string, path: string, [width, height]: Spot): Promise<void> {
  const canvas = createCanvas(width * SCALE, height * SCALE);
  const context = canvas.getContext('2d');
  context.scale(SCALE, SCALE);
  const random = seeded(11);
  const strips = ROAD_YS.slice(0, 2).map((y) => y + 92);
  const count = 44;
  for (let i = 0; i < count; i++) {
    const x = 330 + 1500 * Math.sqrt((i + random()) / count);
    const y = strips[i % strips.length] + 40 * (random() - 0.5);
    if (i % 5 === 0) drawCrater(context, x, y, 20 + 16 * random());
    else if (i % 5 < 3) {
      const thing = DEBRIS[Math.floor(random() * DEBRIS.length)];
      await drawOnField(context, thing, [x, y], 0.55 + 0.2 * random());
    } else
      for (let arrow = 0; arrow < 3; arrow++)
        drawArrow(context, x + 44 * (random() - 0.5), y + 18 * (random() - 0.5), 5 + 7 * random());
  }
  writeWhole(join(out, path), await canvas.encode('webp', 80));
}

/** Lays the light of an evening over the field: warm from the left, with cool shade at the upper and lower edge. */
function drawEvening(context: SKRSContext2D, [width, height]: Spot): void {
  context.save();
  const shade = context.createLinearGradient(0, 0, 0, height);
  shade.addColorStop(0, '#b3a8c4');
  shade.addColorStop(0.24, '#fbeedd');
  shade.addColorStop(0.8, '#fdeedb');
  shade.addColorStop(1, '#b09ab0');
  context.globalCompositeOperation = 'multiply';
  context.fillStyle = shade;
  context.fillRect(0, 0, width, height);
  context.restore();
}

/**
 * Paints the field of a war for a city: three muddy roads through a meadow. The scene draws the attackers' camp at the left
 * and the city at the right (`paintSide`).
 */
export async function paintCityField(out: string, path: string, size: Spot, at: Spot, plan: LandPlan): Promise<void> {
  // The file name is the number of the city's country, such as "2.jpg".
  const country = Number(path.replace(/\D/g, ''));
  const terrain = terrainOfField(size, at, { ...plan, rivers: [] }, OPEN_PLACES);
  const roads = ROAD_YS.map((y) => ({
    line: [
      [ROAD_START, y + 6],
      [ROAD_END, y + 6],
    ] as Spot[],
    width: ROAD_WIDTH,
  }));
  const canvas = drawField(size, terrain, { middle: CITY_GROUND, ways: roads }, country);
  const context = canvas.getContext('2d');
  for (const roadY of ROAD_YS) {
    drawMud(context, size, roadY);
    drawRuts(context, roadY);
  }
  drawEvening(context, size);
  darkenEdges(context, size);
  writeWhole(join(out, path), await canvas.encode('jpeg', 76));
}
