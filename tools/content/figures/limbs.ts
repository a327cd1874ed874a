import type { Point } from './drawing';

/** Height of the ground below the middle of a figure, as y. */
export const GROUND_Y = 40;

/** A part of a figure that moves by itself in large pictures. */
export interface Limb {
  name:
    | 'body'
    | 'legs'
    | 'cape'
    | 'farArm'
    | 'head'
    | 'shield'
    | 'weapon'
    | 'bow'
    | 'arm'
    | 'beard'
    | 'hand'
    | 'tail'
    | 'neck'
    | 'mount'
    | 'mountHead'
    | 'harness'
    | 'nearLeg';
  drawing: string;
  /** The point around which the limb turns. */
  joint: Point;
}
