import { stage } from './Stage';

/** Where a point of the stage is on the page, how many pixels a unit has there, and how elements over it are turned. */
export function overPicture(picture: DOMRect, x: number, y: number) {
  const pixel = (stage.turned ? picture.height : picture.width) / stage.width;
  const [left, top] = stage.turned
    ? [picture.right - y * pixel, picture.top + x * pixel]
    : [picture.left + x * pixel, picture.top + y * pixel];
  return { pixel, left, top, turn: stage.turned ? 'rotate(90deg)' : '' };
}
