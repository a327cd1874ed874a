import type { AreaRow } from './elementRows';
import type { Point, Rect } from './grid';

/** A start area, from which marches depart. */
export class BirthClass {
  id = 0;
  fogStatus = 0;
  factionUid = 0;
  /** Direction of the bonus; 0 for no bonus. */
  gainDirection = 0;
  gainProp = '';
  gainNum = 0;
  /** Length of the route from here to the target that the player is looking at. */
  moveDistance = 0;
  /** The middle cell, and the centre of that cell in map pixels. */
  point: Point = { x: 0, y: 0 };
  pixelPoint: Point = { x: 0, y: 0 };
  rect: Rect | null = null;
  pixelRect: Rect | null = null;
  /** 0 where players cannot fight each other. */
  pvp = 0;
  /** 1 for the start area of the player's server, otherwise 0. */
  share = 0;
  name = '';
  birthTM: AreaRow | undefined;
}
