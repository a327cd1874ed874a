import { type Canvas, createCanvas, type ImageData } from '@napi-rs/canvas';
import { renderAsync } from '@resvg/resvg-js';
import { basename } from 'node:path';
import type { AtlasFile, AtlasFrame } from '../../../src/engine/AtlasFormat';
import { cutOut } from '../atlas';
import { writeWhole } from '../files';
import { fontsOf } from '../fonts';

interface Box {
  left: number;
  top: number;
  w: number;
  h: number;
}

/**
 * A drawing without its empty borders. `left` and `top` are its position in the frame, `x` and `y` that in the sheet.
 */
interface Piece extends Box {
  pixels: ImageData;
  x: number;
  y: number;
}

/** Pixels between the drawings of a sheet, so that none shows the edge of its neighbour. */
const SPACE_BETWEEN = 2;
/** Pixels with a lower alpha value, of 255, count as empty. */
const LOWEST_VISIBLE_ALPHA = 3;
/**
 * The first rendering of a drawing is smaller by this factor. The small picture shows which part of the frame is used.
 */
const ROUGH_FACTOR = 3;

/** The smallest area that contains all visible pixels. `data` has four bytes for each pixel, and the fourth is alpha. */
function visibleArea(data: Uint8Array, columns: number, rows: number): Box {
  let left = columns;
  let top = rows;
  let right = 0;
  let bottom = 0;
  for (let y = 0, alphaAt = 3; y < rows; y++) {
    for (let x = 0; x < columns; x++, alphaAt += 4) {
      if (data[alphaAt] < LOWEST_VISIBLE_ALPHA) continue;
      if (x < left) left = x;
      if (x >= right) right = x + 1;
      if (y < top) top = y;
      bottom = y + 1;
    }
  }
  // An empty drawing keeps one pixel, because a picture without pixels cannot be cut out.
  if (right <= left) return { left: 0, top: 0, w: 1, h: 1 };
  return { left, top, w: right - left, h: bottom - top };
}

/** Quality of WebP pictures in percent. */
const QUALITY = 84;
export const encodeWebp = (picture: Canvas): Promise<Buffer> => picture.encode('webp', QUALITY);

/** Renders the frames of animations, crops their empty borders, and packs them into one picture. */
export class FrameSheet {
  private readonly pieces: Piece[] = [];

  constructor(
    private readonly width: number,
    private readonly height: number,
    private readonly scale: number,
    /**
     * Whether most of each frame is empty. Then only its used part is rendered. Not for drawings with faint edges: the
     * edges would be cut off.
     */
    private readonly isSparse = false,
  ) {}

  /**
   * Renders drawings and adds them to the sheet. Returns the index of each drawing, which `save` needs. `finish` may
   * change the pixels of each drawing.
   */
  async draw(bodies: string[], finish?: (pixels: ImageData) => void): Promise<number[]> {
    const first = this.pieces.length;
    const pieces = await Promise.all(bodies.map((body) => this.renderPiece(body)));
    if (finish) for (const { pixels } of pieces) finish(pixels);
    this.pieces.push(...pieces);
    return bodies.map((_, i) => first + i);
  }

  /** Renders one drawing and crops its empty borders. Its place in the sheet follows in `pack`. */
  private async renderPiece(body: string): Promise<Piece> {
    const { width, height, scale } = this;
    // The part of the frame to render. `render` finds the area in it that is really drawn.
    const renderedArea = this.isSparse
      ? await this.drawnPart(body)
      : { left: 0, top: 0, w: Math.ceil(width * scale), h: Math.ceil(height * scale) };
    const { data, drawn } = await this.render(body, renderedArea, scale);
    return {
      pixels: cutOut(data, renderedArea.w, drawn.left, drawn.top, drawn.w, drawn.h),
      left: renderedArea.left + drawn.left,
      top: renderedArea.top + drawn.top,
      w: drawn.w,
      h: drawn.h,
      // `pack` sets the place in the sheet.
      x: 0,
      y: 0,
    };
  }

  /** The part of the frame that is not empty, in pixels. A small rendering finds it faster than one in full size. */
  private async drawnPart(body: string): Promise<Box> {
    const smallFrame = { left: 0, top: 0, w: this.width / ROUGH_FACTOR, h: this.height / ROUGH_FACTOR };
    const { drawn } = await this.render(body, smallFrame, 1 / ROUGH_FACTOR);
    // The small rendering is not exact, so one small pixel is added on each side.
    return this.toFullSize({ left: drawn.left - 1, top: drawn.top - 1, w: drawn.w + 2, h: drawn.h + 2 });
  }

  /** Converts an area of the small rendering to pixels of the frame, and cuts off what lies outside the frame. */
  private toFullSize(area: Box): Box {
    const { width, height, scale } = this;
    const enlarge = (smallPixels: number) => smallPixels * ROUGH_FACTOR * scale;
    const left = Math.max(0, Math.floor(enlarge(area.left)));
    const top = Math.max(0, Math.floor(enlarge(area.top)));
    const right = Math.min(Math.ceil(width * scale), Math.ceil(enlarge(area.left + area.w)));
    const bottom = Math.min(Math.ceil(height * scale), Math.ceil(enlarge(area.top + area.h)));
    return { left, top, w: right - left, h: bottom - top };
  }

  /** Renders a part of the frame, given in pixels. `drawn` is the area in this part that is not empty. */
  private async render(body: string, part: Box, scale: number): Promise<{ data: Uint8Array; drawn: Box }> {
    const columns = Math.ceil(part.w);
    const rows = Math.ceil(part.h);
    const view = [part.left, part.top, columns, rows].map((pixels) => pixels / scale).join(' ');
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${columns}" height="${rows}" viewBox="${view}">${body}</svg>`;
    const { pixels: data } = await renderAsync(svg, { font: fontsOf(body) });
    return { data, drawn: visibleArea(data, columns, rows) };
  }

  /**
   * Writes the picture, and an atlas file with the position of each drawing in it. `animation` and the named `sequences`
   * are lists of drawings, by the indexes that `draw` has returned. A WebP picture has half the size; its soft edges are
   * less exact.
   */
  async save(
    path: string,
    animation: number[],
    sequences?: Record<string, number[]>,
    format: 'png' | 'webp' = 'png',
  ): Promise<void> {
    const picture = this.paint();
    writeWhole(`${path}.${format}`, await (format === 'webp' ? encodeWebp(picture) : picture.encode('png')));
    const file: AtlasFile = {
      image: `${basename(path)}.${format}`,
      scale: this.scale,
      width: this.width,
      height: this.height,
      frames: this.framesOf(animation),
      sequences:
        sequences &&
        Object.fromEntries(Object.entries(sequences).map(([name, drawings]) => [name, this.framesOf(drawings)])),
    };
    writeWhole(`${path}.atlas`, JSON.stringify(file));
  }

  /** Packs all drawings into one picture. Afterwards, `framesOf` knows where they are. */
  paint(): Canvas {
    const { width, height } = this.pack();
    const canvas = createCanvas(width, height);
    const context = canvas.getContext('2d');
    for (const { pixels, x, y } of this.pieces) context.putImageData(pixels, x, y);
    return canvas;
  }

  /** Where drawings are in the picture (`x`, `y`) and in their frames (`left`, `top`), in pixels. */
  framesOf(drawings: number[]): AtlasFrame[] {
    return drawings.map((drawing) => {
      const { x, y, w, h, left, top } = this.pieces[drawing];
      return { x, y, w, h, left, top };
    });
  }

  /** Places the drawings in rows, the tallest first. Returns the size of the sheet. */
  private pack(): { width: number; height: number } {
    const widthOf = (piece: Piece) => piece.w + SPACE_BETWEEN;
    const heightOf = (piece: Piece) => piece.h + SPACE_BETWEEN;
    const area = this.pieces.reduce((sum, piece) => sum + widthOf(piece) * heightOf(piece), 0);
    // Makes the sheet about as wide as high. Rows are never full, so they get a tenth more room.
    const rowLimit = Math.max(Math.ceil(Math.sqrt(area) * 1.1), ...this.pieces.map(widthOf));
    let [x, y, rowHeight] = [0, 0, 0];
    let sheetWidth = 0;
    for (const piece of [...this.pieces].sort((a, b) => b.h - a.h)) {
      const needsNewRow = x + widthOf(piece) > rowLimit;
      if (needsNewRow) [x, y, rowHeight] = [0, y + rowHeight, 0];
      [piece.x, piece.y] = [x, y];
      x += widthOf(piece);
      rowHeight = Math.max(rowHeight, heightOf(piece));
      sheetWidth = Math.max(sheetWidth, x);
    }
    return { width: sheetWidth, height: y + rowHeight };
  }
}
