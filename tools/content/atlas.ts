import { type Canvas, createCanvas, ImageData } from '@napi-rs/canvas';
import { renderAsync, type ResvgRenderOptions } from '@resvg/resvg-js';
// The main file of this package cannot be imported as a module, although its package.json says so.
// @ts-expect-error the module file has no types of its own
import { MaxRectsPacker as Packer } from 'maxrects-packer/dist/maxrects-packer.mjs';
import type { SpriteData } from '../../src/engine/ui/PackageFormat';
import { fontsOf } from './fonts';
import { giveVolume, type Relief, scaled } from './relief/relief';

const MaxRectsPacker = Packer as typeof import('maxrects-packer').MaxRectsPacker;

/** Atlas pixels per stage unit. With 2, pictures stay sharp on dense screens. */
export const ATLAS_SCALE = 2;
const PAGE_SIZE = 2048;
/** Quality of the atlas pages, in percent. */
const QUALITY = 90;
/**
 * Pixels between two pictures. Small phones draw at a quarter of the size: with less space, pictures would show the
 * edge of their neighbour.
 */
const SPACE_BETWEEN = 8;

export interface Drawing {
  name: string;
  /** Size in stage units. */
  width: number;
  height: number;
  /** The content of the `<svg>` element. */
  body: string;
  /** The `viewBox` of the SVG, if it differs from the size: emblems are drawn in a square of 512. */
  viewBox?: string;
  /** Pixels per unit. Large soft pictures need fewer than `ATLAS_SCALE`. */
  density?: number;
  /** Gives `body` volume by light and shade. */
  relief?: Relief;
  /** A background that stays flat, drawn like `body`. */
  behind?: string;
}

function svgOf(drawing: Drawing, scale: number): [svg: string, options: ResvgRenderOptions] {
  const { width, height, viewBox = `0 0 ${width} ${height}` } = drawing;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="${width * scale}" height="${height * scale}" viewBox="${viewBox}">${drawing.body}</svg>`;
  return [svg, { font: fontsOf(drawing.body) }];
}

/** Renders a drawing in another thread. Returns a canvas of the drawing's size. */
export async function paint(drawing: Drawing, scale = drawing.density ?? ATLAS_SCALE): Promise<Canvas> {
  const { pixels, width, height } = await renderAsync(...svgOf(drawing, scale));
  const picture = cutOut(pixels, width, 0, 0, width, height);
  if (drawing.relief) giveVolume(picture, scaled(drawing.relief, scale));
  const canvas = createCanvas(width, height);
  canvas.getContext('2d').putImageData(picture, 0, 0);
  if (!drawing.behind) return canvas;

  const background = await paint({ ...drawing, body: drawing.behind, behind: undefined, relief: undefined }, scale);
  background.getContext('2d').drawImage(canvas, 0, 0);
  return background;
}

/** Cuts a rectangle out of rendered pixels. Rendered colours are multiplied with their opacity; this is undone here. */
export function cutOut(
  data: Uint8Array,
  stride: number,
  left: number,
  top: number,
  width: number,
  height: number,
): ImageData {
  const out = new Uint8ClampedArray(width * height * 4);
  let to = 0;
  for (let y = 0; y < height; y++) {
    let from = ((top + y) * stride + left) * 4;
    for (let x = 0; x < width; x++, from += 4, to += 4) {
      const alpha = data[from + 3];
      if (!alpha) continue;
      const factor = 255 / alpha;
      out[to] = data[from] * factor;
      out[to + 1] = data[from + 1] * factor;
      out[to + 2] = data[from + 2] * factor;
      out[to + 3] = alpha;
    }
  }
  return new ImageData(out, width, height);
}

/** Everything that decides what a drawing looks like. */
const lookOf = ({ width, height, density, viewBox, body }: Drawing): string =>
  [width, height, density, viewBox, body].join();

/** Paints the drawings on as few atlas pages as possible. A page is one large picture that holds many drawings. */
export async function packAtlas(drawings: Drawing[]): Promise<{ pages: Buffer[]; sprites: Map<string, SpriteData> }> {
  const packer = new MaxRectsPacker(PAGE_SIZE, PAGE_SIZE, SPACE_BETWEEN, {
    smart: true,
    pot: false,
    square: false,
    allowRotation: false,
    border: SPACE_BETWEEN,
  });
  // Drawings that look the same share a place in the atlas.
  const differentDrawings = [...new Map(drawings.map((drawing) => [lookOf(drawing), drawing])).values()];
  for (const drawing of differentDrawings) {
    const density = drawing.density ?? ATLAS_SCALE;
    packer.add(Math.ceil(drawing.width * density), Math.ceil(drawing.height * density), drawing);
  }
  const spritesByLook = new Map<string, SpriteData>();
  const pages: Buffer[] = [];
  // Several threads render the drawings at the same time.
  const painted = new Map<Drawing, Canvas>();
  await Promise.all(differentDrawings.map(async (drawing) => painted.set(drawing, await paint(drawing))));
  for (const [page, bin] of packer.bins.entries()) {
    const canvas = createCanvas(bin.width, bin.height);
    const context = canvas.getContext('2d');
    for (const box of bin.rects) {
      const drawing = box.data as Drawing;
      context.drawImage(painted.get(drawing)!, box.x, box.y);
      spritesByLook.set(lookOf(drawing), { page, x: box.x, y: box.y, w: box.width, h: box.height });
    }
    pages.push(await canvas.encode('webp', QUALITY));
  }
  const missing = drawings.find((drawing) => !spritesByLook.has(lookOf(drawing)));
  if (missing) throw new Error(`the picture "${missing.name}" is larger than an atlas: give it a lower density`);
  return { pages, sprites: new Map(drawings.map((drawing) => [drawing.name, spritesByLook.get(lookOf(drawing))!])) };
}
