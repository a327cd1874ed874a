import { ComPublicData } from '../../core/ComPublicData';
import type { Point } from '../grid';

export class RMapPosJumpData extends ComPublicData {
  /** The cell in the middle of the screen. */
  pos: Point = { x: 0, y: 0 };
}
