import type { SKRSContext2D } from '@napi-rs/canvas';

/** Fills an ellipse with its middle at x, y. `width` and `height` are half of its size. */
export function fillEllipse(
  context: SKRSContext2D,
  color: string,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  context.fillStyle = color;
  context.beginPath();
  context.ellipse(x, y, width, height, 0, 0, 2 * Math.PI);
  context.fill();
}
