import type { AreaRow } from '../elements/elementRows';
import type { Point, Rect } from '../grid';

/** A start area, from which marches depart. */
export class BirthClass {
  id = 0;
  fogStatus = 0;
  factionUid = 0;
  /** 0 if the start area gives no bonus. Otherwise `gainProp` and `gainNum` describe the bonus. */
  gainDirection = 0;
  gainProp = '';
  gainNum = 0;
  /** Length of the route from this start area to the selected target, in map pixels. */
  moveDistance = 0;
  /** `point`: the middle cell of the start area. `pixelPoint`: the centre of that cell in map pixels. */
  point: Point = { x: 0, y: 0 };
  pixelPoint: Point = { x: 0, y: 0 };
  rect: Rect | null = null;
  pixelRect: Rect | null = null;
  /** 0 if players cannot fight each other in this start area. */
  pvp = 0;
  /** 1 for the start area that all players of the player's server share, otherwise 0. */
  share = 0;
  name = '';
  birthTM: AreaRow | undefined;
}
