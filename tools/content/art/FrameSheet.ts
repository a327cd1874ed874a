import { createCanvas, ImageData } from '@napi-rs/canvas';
import { renderAsync } from '@resvg/resvg-js';
import { join } from 'node:path';
import type { AtlasFile, AtlasFrame } from '../../../src/engine/AtlasFormat';
import { writeWhole } from '../files';

interface Piece {
  pixels: ImageData;
  /** Where the drawing lies in its frame, without the empty borders. */
  left: number;
  top: number;
  w: number;
  h: number;
  x: number;
  y: number;
}

const SPACE = 2;

/** Draws the frames of animations, cuts their empty borders off and puts them on one picture. */
export class FrameSheet {
  private readonly pieces: Piece[] = [];

  constructor(
    private readonly width: number,
    private readonly height: number,
    private readonly scale: number,
  ) {}

  /** Answers the numbers of the new drawings. */
  async draw(bodies: string[]): Promise<number[]> {
    const first = this.pieces.length;
    this.pieces.push(...(await Promise.all(bodies.map((body) => this.piece(body)))));
    return bodies.map((_, i) => first + i);
  }

  private async piece(body: string): Promise<Piece> {
    const { width, height, scale } = this;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width * scale}" height="${height * scale}" viewBox="0 0 ${width} ${height}">${body}</svg>`;
    const drawn = await renderAsync(svg, { font: { loadSystemFonts: false } });
    const { pixels: data, width: columns, height: rows } = drawn;
    let [left, top, right, bottom] = [columns, rows, 0, 0];
    for (let y = 0, at = 3; y < rows; y++) {
      for (let x = 0; x < columns; x++, at += 4) {
        if (data[at] < 3) continue;
        if (x < left) left = x;
        if (x >= right) right = x + 1;
        if (y < top) top = y;
        bottom = y + 1;
      }
    }
    if (right <= left) [left, top, right, bottom] = [0, 0, 1, 1];
    const [w, h] = [right - left, bottom - top];
    return { pixels: cut(data, columns, left, top, w, h), left, top, w, h, x: 0, y: 0 };
  }

  /** Writes the picture, and the atlas whose animations are lists of drawings, each moved by so many units. */
  async save(
    folder: string,
    name: string,
    frames: number[],
    sequences?: Record<string, [drawing: number, dx: number, dy: number][]>,
  ): Promise<void> {
    const size = this.pack();
    const canvas = createCanvas(size.width, size.height);
    const context = canvas.getContext('2d');
    for (const { pixels, x, y } of this.pieces) context.putImageData(pixels, x, y);
    writeWhole(join(folder, `${name}.png`), await canvas.encode('png'));
    const frame = (drawing: number, dx = 0, dy = 0): AtlasFrame => {
      const { x, y, w, h, left, top } = this.pieces[drawing];
      return { x, y, w, h, left: Math.round(left + dx * this.scale), top: Math.round(top + dy * this.scale) };
    };
    const file: AtlasFile = {
      image: `${name}.png`,
      scale: this.scale,
      width: this.width,
      height: this.height,
      frames: frames.map((drawing) => frame(drawing)),
      sequences:
        sequences &&
        Object.fromEntries(Object.entries(sequences).map(([key, list]) => [key, list.map((one) => frame(...one))])),
    };
    writeWhole(join(folder, `${name}.atlas`), JSON.stringify(file));
  }

  /** Rows of drawings, the tallest first. */
  private pack(): { width: number; height: number } {
    const area = this.pieces.reduce((sum, piece) => sum + (piece.w + SPACE) * (piece.h + SPACE), 0);
    const limit = Math.max(Math.ceil(Math.sqrt(area) * 1.1), ...this.pieces.map((piece) => piece.w + SPACE));
    let [x, y, row, width] = [0, 0, 0, 0];
    for (const piece of [...this.pieces].sort((a, b) => b.h - a.h)) {
      if (x + piece.w + SPACE > limit) [x, y, row] = [0, y + row, 0];
      [piece.x, piece.y] = [x, y];
      x += piece.w + SPACE;
      row = Math.max(row, piece.h + SPACE);
      width = Math.max(width, x);
    }
    return { width, height: y + row };
  }
}

/** A part of a drawing; its colours come multiplied with their opacity. */
function cut(data: Uint8Array, stride: number, left: number, top: number, w: number, h: number): ImageData {
  const out = new Uint8ClampedArray(w * h * 4);
  let to = 0;
  for (let y = 0; y < h; y++) {
    let from = ((top + y) * stride + left) * 4;
    for (let x = 0; x < w; x++, from += 4, to += 4) {
      const alpha = data[from + 3];
      if (!alpha) continue;
      const factor = 255 / alpha;
      out[to] = data[from] * factor;
      out[to + 1] = data[from + 1] * factor;
      out[to + 2] = data[from + 2] * factor;
      out[to + 3] = alpha;
    }
  }
  return new ImageData(out, w, h);
}
