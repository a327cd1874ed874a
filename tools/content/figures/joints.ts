/** The joints of a figure that looks to the right, with y down. Angles are in degrees, clockwise. */
export interface Joints {
  /** The hips. */
  x: number;
  y: number;
  /** Angle of the body. */
  lean: number;
  head: number;
  /** The near hand, which holds the weapon. */
  handX: number;
  handY: number;
  /** Angle of the weapon: 0 is up, 90 ahead. */
  aim: number;
  farHandX: number;
  farHandY: number;
  /** How far the front foot steps ahead. */
  step: number;
  /** Angle of the whole figure, which falls backwards. */
  roll: number;
  /** Height of a jump. */
  hop: number;
  /** How brightly a staff shines, from 0 to 1. */
  glow: number;
  /** 1 while the hand holds the string of a bow. */
  hold: number;
  /** How far a beast opens its jaws, from 0 to 1. */
  open: number;
}
/** What a stance or a move adds to the joints. */
export type Moment = Partial<Joints>;
export type Joint = keyof Joints;
/** `time` goes from 0 to 1. */
export type Key = [time: number, moment: Moment];

export const AT_REST: Joints = {
  x: 0,
  y: 0,
  lean: 0,
  head: 0,
  handX: 0,
  handY: 0,
  aim: 0,
  farHandX: 0,
  farHandY: 0,
  step: 0,
  roll: 0,
  hop: 0,
  glow: 0,
  hold: 0,
  open: 0,
};
