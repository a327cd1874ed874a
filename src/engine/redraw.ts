/** Set by what changes the picture without moving a node: filters and the size of the canvas. */
export const redraw = { needed: true };
