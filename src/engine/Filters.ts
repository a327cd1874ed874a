import { BlurFilter, ColorMatrixFilter, type Filter } from 'pixi.js';
import { redraw } from './redraw';

type Matrix = ColorMatrixFilter['matrix'];

const IDENTITY: Matrix = [1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0];
const RED = 0.3086;
const GREEN = 0.6094;
const BLUE = 0.082;
/** Brightness of greyed objects. Without it, gold buttons would look bright even without colour. */
const GREY_BRIGHTNESS = 0.65;

function multiply(a: number[], b: number[]): Matrix {
  const out = new Array<number>(20);
  for (let row = 0; row < 4; row++) {
    for (let col = 0; col < 5; col++) {
      let sum = col === 4 ? a[row * 5 + 4] : 0;
      for (let k = 0; k < 4; k++) sum += a[row * 5 + k] * b[k * 5 + col];
      out[row * 5 + col] = sum;
    }
  }
  return out as Matrix;
}

/**
 * `contrast` and `saturation` range from -100 to 100, `hue` is in degrees, `brightness` is added to each colour channel
 * (0 to 255).
 */
export class AdjustFilter extends ColorMatrixFilter {
  adjust(brightness = 0, contrast = 0, saturation = 0, hue = 0): this {
    const add = brightness / 255;
    const gain = 1 + contrast / 100;
    const offset = (1 - gain) / 2 + add;
    const sat = 1 + (saturation > 0 ? (saturation * 3) / 100 : saturation / 100);
    const cos = Math.cos((hue * Math.PI) / 180);
    const sin = Math.sin((hue * Math.PI) / 180);
    const turn = [
      RED + cos * (1 - RED) - sin * RED,
      GREEN - cos * GREEN - sin * GREEN,
      BLUE - cos * BLUE + sin * (1 - BLUE),
      0,
      0,
      RED - cos * RED + sin * 0.143,
      GREEN + cos * (1 - GREEN) + sin * 0.14,
      BLUE - cos * BLUE - sin * 0.283,
      0,
      0,
      RED - cos * RED - sin * (1 - RED),
      GREEN - cos * GREEN + sin * GREEN,
      BLUE + cos * (1 - BLUE) + sin * BLUE,
      0,
      0,
      0,
      0,
      0,
      1,
      0,
    ];
    const r = RED * (1 - sat);
    const g = GREEN * (1 - sat);
    const b = BLUE * (1 - sat);
    const saturate = [r + sat, g, b, 0, 0, r, g + sat, b, 0, 0, r, g, b + sat, 0, 0, 0, 0, 0, 1, 0];
    const level = [gain, 0, 0, 0, offset, 0, gain, 0, 0, offset, 0, 0, gain, 0, offset, 0, 0, 0, 1, 0];
    this.matrix = multiply(level, multiply(saturate, turn));
    redraw.needed = true;
    return this;
  }

  clear(): void {
    this.matrix = [...IDENTITY] as Matrix;
    redraw.needed = true;
  }
}

/** Creates a filter from a colour matrix with four rows of five numbers; the last number of a row is added. */
export function matrixFilter(matrix: number[]): ColorMatrixFilter {
  const filter = new ColorMatrixFilter();
  filter.matrix = matrix as Matrix;
  return filter;
}

export function blurFilter(strength: number): BlurFilter {
  return new BlurFilter({ strength });
}

let gray: ColorMatrixFilter | null = null;

/** The one filter that all greyed objects share. */
export function grayFilter(): Filter {
  const row = [RED * GREY_BRIGHTNESS, GREEN * GREY_BRIGHTNESS, BLUE * GREY_BRIGHTNESS, 0, 0];
  return (gray ??= matrixFilter([...row, ...row, ...row, 0, 0, 0, 1, 0]));
}
