/**
 * `needed` is set by changes that no node reports, such as filters and the canvas size. The next frame is then drawn.
 */
export const redraw = { needed: true };
