import { stage } from './Stage';

/**
 * Converts a stage position for a page element that lies over the canvas. `picture` is the canvas's place on the page.
 * Returns the page position, the page pixels per stage unit and the CSS rotation.
 */
export function overPicture(picture: DOMRect, x: number, y: number) {
  const pixel = (stage.turned ? picture.height : picture.width) / stage.width;
  const [left, top] = stage.turned
    ? [picture.right - y * pixel, picture.top + x * pixel]
    : [picture.left + x * pixel, picture.top + y * pixel];
  return { pixel, left, top, turn: stage.turned ? 'rotate(90deg)' : '' };
}
