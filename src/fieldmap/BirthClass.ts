import type { AreaRow } from './elementRows';
import type { Point, Rect } from './grid';

/** An area from which marches set out. */
export class BirthClass {
  id = 0;
  fogStatus = 0;
  factionUid = 0;
  /** 0 without a bonus. */
  gainDirection = 0;
  gainProp = '';
  gainNum = 0;
  /** The length of the way from here to the target that is looked at. */
  moveDistance = 0;
  /** The cell in its middle, and that cell's middle in map pixels. */
  point: Point = { x: 0, y: 0 };
  pixelPoint: Point = { x: 0, y: 0 };
  rect: Rect | null = null;
  pixelRect: Rect | null = null;
  /** 0 where players cannot fight each other. */
  pvp = 0;
  /** 1 for the one that the player's server starts from. */
  share = 0;
  name = '';
  birthTM: AreaRow | undefined;
}
