import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { paint } from '../atlas';
import { drawCityPicture } from '../buildings/look';
import { writeWhole } from '../files';
import { drawDecor } from './decor';
import { paintGround } from './ground';
import type { Spot } from './lines';
import { Terrain } from './terrain';
import type { LandPlan } from './LandPlan';
import { SUMMER } from './palettes';

/** A part of the world map as a large picture, with its cities. */
export interface View {
  path: string;
  /** The middle of the picture on the world map. */
  at: Spot;
  /** Enlargement of the world map. */
  nearer: number;
}

/** A city of the world map. `stone`, `size` and `look` select its picture, see `drawCityPicture`. */
export interface ShownCity {
  at: Spot;
  stone: number;
  size: number;
  look: string;
}

const WIDTH = 1624;
const HEIGHT = 914;
const QUALITY = 68;

/** Paints a part of the world map with its cities in evening light, as the background of the login and other scenes. */
export async function paintView(
  out: string,
  { path, at: [x, y], nearer }: View,
  plan: LandPlan,
  cities: ShownCity[],
): Promise<void> {
  const landWidth = WIDTH / nearer;
  const landHeight = HEIGHT / nearer;
  const left = x - landWidth / 2;
  const top = y - landHeight / 2;
  const terrain = new Terrain(plan, left, top, landWidth, landHeight);
  const ground = paintGround(terrain, SUMMER, 1 / nearer);
  const canvas = createCanvas(WIDTH, HEIGHT);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(ground.data, ground.width, ground.height), 0, 0);
  context.save();
  context.scale(nearer, nearer);
  context.translate(-left, -top);
  drawDecor(context, terrain);
  for (const city of [...cities].sort((a, b) => a.at[1] - b.at[1])) {
    const drawing = drawCityPicture(city.stone, city.size, city.look);
    const picture = await paint(drawing, nearer);
    context.drawImage(picture, city.at[0] - drawing.width / 2, city.at[1] - 248, drawing.width, drawing.height);
  }
  context.restore();
  // Evening light: warm from the left, with blue shade elsewhere.
  const eveningLight = context.createRadialGradient(
    WIDTH * 0.3,
    HEIGHT * 0.16,
    60,
    WIDTH * 0.45,
    HEIGHT * 0.45,
    WIDTH * 0.68,
  );
  eveningLight.addColorStop(0, 'rgba(255, 214, 140, .34)');
  eveningLight.addColorStop(0.45, 'rgba(255, 190, 120, .05)');
  eveningLight.addColorStop(1, 'rgba(18, 20, 48, .62)');
  context.fillStyle = eveningLight;
  context.fillRect(0, 0, WIDTH, HEIGHT);
  // The lower edge is darker, as text is shown there.
  const darkFoot = context.createLinearGradient(0, HEIGHT * 0.72, 0, HEIGHT);
  darkFoot.addColorStop(0, 'rgba(10, 12, 24, 0)');
  darkFoot.addColorStop(1, 'rgba(10, 12, 24, .82)');
  context.fillStyle = darkFoot;
  context.fillRect(0, 0, WIDTH, HEIGHT);
  writeWhole(
    join(out, path),
    await (path.endsWith('.webp') ? canvas.encode('webp', QUALITY) : canvas.encode('jpeg', QUALITY)),
  );
}
