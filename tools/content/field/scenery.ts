/** Factor by which the field map enlarges the pictures of groves and bridges. */
export const MAP_SCALE = 1.25;

/** Size in pixels of the picture of a grove, a mountain or a bridge. */
export interface Scenery {
  width: number;
  height: number;
}
