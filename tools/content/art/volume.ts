import type { ImageData } from '@napi-rs/canvas';

/** Width of the shade, in pixels to the right and down. */
const SHADE_WIDTH = { x: 14, y: 16 };
const SHADE_OPACITY = 0.28;
const SHADE_COLOUR = [28, 24, 56];

/** How solid a pixel is, from 0 to 1. Transparent light, such as that around a lantern, counts as empty. */
const solidity = (alpha: number): number => Math.max(0, (alpha / 255) * 3 - 2);

/** Darkens the lower right edge of a drawing, as if the light came from the upper left. */
export function shadeLowerRight({ data, width, height }: ImageData): void {
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const [rightX, lowerY] = [x + SHADE_WIDTH.x, y + SHADE_WIDTH.y];
      const isInside = rightX < width && lowerY < height;
      const behind = isInside ? solidity(data[(lowerY * width + rightX) * 4 + 3]) : 0;
      const share = SHADE_OPACITY * solidity(data[at + 3]) * (1 - behind);
      for (let channel = 0; channel < 3; channel++)
        data[at + channel] += (SHADE_COLOUR[channel] - data[at + channel]) * share;
    }
  }
}
