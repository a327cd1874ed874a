import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { type Drawing, paint } from '../atlas';
import { drawDecor } from './decor';
import { FieldGround, type TroddenGround } from './FieldGround';
import type { Spot } from './lines';
import { Terrain } from './terrain';
import type { LandPlan } from './LandPlan';

// The parts that all battlefields have in common. A battlefield shows a part of the world map, enlarged (`terrainOfField`):
// `drawField` draws its ground and its woods, `drawOnField` puts cities and camps on it, and `darkenEdges` leads the eye to
// the middle. Positions are in units of the battlefield.

/** Pixels per unit of the battlefield. */
export const SCALE = 1.25;
/** Enlargement of the world map on a battlefield. */
export const ENLARGEMENT = 2.1;

/** Ground without woods and mountains, in units of the battlefield. */
export type OpenPlace = [x: number, y: number, radius: number];

/** The land of a battlefield around a point of the world map, with the season of this point. */
export function terrainOfField([width, height]: Spot, [x, y]: Spot, land: LandPlan, openPlaces: OpenPlace[]): Terrain {
  const left = x - width / ENLARGEMENT / 2;
  const top = y - height / ENLARGEMENT / 2;
  const places = openPlaces.map(([placeX, placeY, radius]): OpenPlace => [
    left + placeX / ENLARGEMENT,
    top + placeY / ENLARGEMENT,
    radius / ENLARGEMENT,
  ]);
  // The border between two seasons would be ragged at this enlargement.
  const season = new Terrain(land, x - 8, y - 8, 16, 16).seasonAt(x, y);
  const plan = { ...land, season, regions: {}, roads: [], places };
  return new Terrain(plan, left, top, width / ENLARGEMENT, height / ENLARGEMENT);
}

/** Draws the woods and mountains of the world map at their places, enlarged like the land. */
function drawWoodsAndMountains(context: SKRSContext2D, terrain: Terrain): void {
  context.save();
  context.scale(ENLARGEMENT, ENLARGEMENT);
  context.translate(-terrain.left, -terrain.top);
  drawDecor(context, terrain, { farms: false });
  context.restore();
}

/**
 * Draws the land of a battlefield: its ground, and the woods and mountains around the open places. `seed` selects the
 * random things of this field.
 */
export function drawField(size: Spot, terrain: Terrain, trodden: TroddenGround, seed: number): Canvas {
  const [width, height] = size;
  const ground = new FieldGround(size, terrain, trodden, seed);
  const canvas = createCanvas(Math.ceil(width * SCALE), Math.ceil(height * SCALE));
  const context = canvas.getContext('2d');
  // The ground is soft, so half the pixels are enough.
  context.drawImage(ground.paint(2 / SCALE), 0, 0, canvas.width, canvas.height);
  context.scale(SCALE, SCALE);
  ground.drawPrints(context);
  ground.drawGrowth(context);
  drawWoodsAndMountains(context, terrain);
  return canvas;
}

/** Draws a city or a camp with its middle at the point `at`. `foot` is another point of it, as shares of its size. */
export async function drawOnField(
  context: SKRSContext2D,
  drawing: Drawing,
  [x, y]: Spot,
  scale: number,
  foot: Spot = [0.5, 0.5],
): Promise<void> {
  const picture = await paint(drawing, scale * SCALE);
  const width = drawing.width * scale;
  const height = drawing.height * scale;
  context.drawImage(picture, x - width * foot[0], y - height * foot[1], width, height);
}

/** Darkens everything around the fighting armies. */
export function darkenEdges(context: SKRSContext2D, [width, height]: Spot): void {
  context.save();
  context.globalCompositeOperation = 'multiply';
  context.translate(width / 2, height * 0.52);
  // Makes an ellipse of the circle.
  context.scale(1, (1.1 * height) / width);
  const gradient = context.createRadialGradient(0, 0, width * 0.36, 0, 0, width * 0.7);
  gradient.addColorStop(0, '#fff');
  gradient.addColorStop(0.5, '#dcd3d6');
  gradient.addColorStop(1, '#7d728c');
  context.fillStyle = gradient;
  context.fillRect(-width, -width, 2 * width, 2 * width);
  context.restore();
}
