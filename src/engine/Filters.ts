import { BlurFilter, ColorMatrixFilter, type Filter } from 'pixi.js';
import { redraw } from './redraw';

type Matrix = ColorMatrixFilter['matrix'];

const IDENTITY: Matrix = [1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0];
/** How much red, green and blue contribute to the brightness that people see. */
const RED = 0.3086;
const GREEN = 0.6094;
const BLUE = 0.082;
/** Brightness of greyed objects. Without it, gold buttons would look bright even without colour. */
const GREY_BRIGHTNESS = 0.65;

/**
 * Combines two colour changes: first `first`, then `second`. A matrix has four rows (red, green, blue, alpha) of five
 * numbers: the factors of the four old values, and a constant that is added.
 */
function combine(first: number[], second: number[]): Matrix {
  const combined = new Array<number>(20);
  for (let row = 0; row < 4; row++) {
    for (let column = 0; column < 5; column++) {
      const isConstant = column === 4;
      let sum = isConstant ? second[row * 5 + column] : 0;
      for (let i = 0; i < 4; i++) sum += second[row * 5 + i] * first[i * 5 + column];
      combined[row * 5 + column] = sum;
    }
  }
  return combined as Matrix;
}

/** Creates a colour matrix that leaves alpha unchanged. Each parameter has the factors of red, green and blue. */
const matrixOf = (red: number[], green: number[], blue: number[], added = 0): number[] => [
  ...[...red, 0, added],
  ...[...green, 0, added],
  ...[...blue, 0, added],
  ...[0, 0, 0, 1, 0],
];

/** Rotates the hue of all colours, by the formula of SVG filters. The brightness stays nearly the same. */
function hueMatrix(degrees: number): number[] {
  const cos = Math.cos((degrees * Math.PI) / 180);
  const sin = Math.sin((degrees * Math.PI) / 180);
  return matrixOf(
    [RED + cos * (1 - RED) - sin * RED, GREEN - cos * GREEN - sin * GREEN, BLUE - cos * BLUE + sin * (1 - BLUE)],
    [RED - cos * RED + sin * 0.143, GREEN + cos * (1 - GREEN) + sin * 0.14, BLUE - cos * BLUE - sin * 0.283],
    [RED - cos * RED - sin * (1 - RED), GREEN - cos * GREEN + sin * GREEN, BLUE + cos * (1 - BLUE) + sin * BLUE],
  );
}

/** `factor`: 0 makes all colours grey, 1 changes nothing, more makes them stronger. */
function saturationMatrix(factor: number): number[] {
  const red = RED * (1 - factor);
  const green = GREEN * (1 - factor);
  const blue = BLUE * (1 - factor);
  return matrixOf([red + factor, green, blue], [red, green + factor, blue], [red, green, blue + factor]);
}

/** -100 removes all colour (factor 0), 100 makes colours four times as strong. */
const saturationFactor = (saturation: number) => 1 + (saturation > 0 ? (saturation * 3) / 100 : saturation / 100);

/** Changes brightness and contrast. Medium grey keeps its brightness when only the contrast changes. */
function levelsMatrix(brightness: number, contrast: number): number[] {
  const factor = 1 + contrast / 100;
  const added = (1 - factor) / 2 + brightness / 255;
  return matrixOf([factor, 0, 0], [0, factor, 0], [0, 0, factor], added);
}

export class AdjustFilter extends ColorMatrixFilter {
  /**
   * Changes the colours of everything that has this filter. `contrast` and `saturation` range from -100 to 100, `hue`
   * is in degrees, `brightness` is added to each colour channel (0 to 255).
   */
  adjust(brightness = 0, contrast = 0, saturation = 0, hue = 0): this {
    const colours = combine(hueMatrix(hue), saturationMatrix(saturationFactor(saturation)));
    this.matrix = combine(colours, levelsMatrix(brightness, contrast));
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
