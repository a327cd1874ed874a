import type { Point } from './drawing';

// How small figures stand, walk, strike, cast and fall. `pose` returns the places of the joints at a moment of a movement.

/** The joints of a figure that looks to the right, with y down. Angles are in degrees, clockwise. */
interface Joints {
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
type Moment = Partial<Joints>;
type Joint = keyof Joints;
/** `time` goes from 0 to 1. */
type Key = [time: number, moment: Moment];
/** A foot, by its distance from the middle of a step, its height, and the angle by which its toes point down. */
export interface Foot {
  ahead: number;
  up: number;
  toeDown: number;
}
export type Pose = Joints & { feet: [near: Foot, far: Foot] };
export type Move = 'stand' | 'walk' | 'strike' | 'cast' | 'hit' | 'fall' | 'cheer';

/** The joints of a standing figure, by weapon. */
const stances: Record<string, Moment> = {
  sword: { handX: -9, handY: -4, aim: -26, farHandX: 16, farHandY: -10 },
  axe: { handX: -9, handY: -3, aim: -52, farHandX: 16, farHandY: -10 },
  club: { handX: -10, handY: -2, aim: -24, farHandX: 15, farHandY: -2 },
  spear: { handX: 15, handY: -8, aim: 17, farHandX: 13, farHandY: -9 },
  lance: { handX: 14, handY: -7, aim: 27, farHandX: 15, farHandY: -8 },
  bow: { handX: 8, handY: -11, aim: 16, farHandX: 20, farHandY: -10 },
  staff: { handX: 18, handY: -11, aim: 8, farHandX: 10, farHandY: -4 },
  gun: { handX: 6, handY: -7, aim: 88, farHandX: 19, farHandY: -8 },
  siege: { aim: -70 },
  bite: {},
};
const thrust: Key[] = [
  [0.3, { x: -5, lean: -8, handX: -22, handY: -6, aim: 68, head: 4 }],
  [0.46, { x: 8, lean: 12, handX: 9, handY: -11, aim: 66, step: 10 }],
  [0.62, { x: 8, lean: 12, handX: 7, handY: -10, aim: 66, step: 10 }],
];
/** Moves as key frames, relative to the stance. A move begins and ends in the stance, except for the fall. */
const moves: Record<string, Key[]> = {
  stand: [[0.5, { y: 1, handY: 1.4, farHandY: 1.2, head: 1.5, aim: 1.5 }]],
  slash: [
    [0.3, { x: -4, lean: -10, handX: 0, handY: -33, aim: -30, farHandX: 2, head: 4 }],
    [0.44, { x: 7, lean: 9, handX: 30, handY: -21, aim: 92, step: 10 }],
    [0.6, { x: 8, lean: 17, handX: 23, handY: 4, aim: 150, farHandX: -6, step: 10 }],
    [0.74, { x: 7, lean: 13, handX: 21, handY: 4, aim: 146, farHandX: -4, step: 10 }],
  ],
  thrust,
  ride: thrust.map(([t, k]) => [t, { ...k, x: k.x! / 2, lean: k.lean! / 2, aim: 54 }]),
  shoot: [
    [0.12, { handX: 6, handY: -6, aim: -4, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.42, { x: -2, lean: -5, handX: -14, handY: -7, aim: 2, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.5, { x: -2, lean: -5, handX: -14, handY: -7, aim: 2, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.52, { x: 1, handX: -19, handY: -8, aim: 8, farHandX: 6, farHandY: -9 }],
    [0.66, { x: 1, lean: 2, handX: -16, handY: -9, aim: 6, farHandX: 4, farHandY: -8 }],
    [0.84, { handX: -14, handY: -14, aim: 0, farHandX: 1, farHandY: -2 }],
  ],
  fire: [
    [0.25, { handX: -2, handY: -8, aim: -1, farHandY: -8, head: 3 }],
    [0.42, { handX: -2, handY: -8, aim: -1, farHandY: -8, head: 3 }],
    [0.5, { x: -4, lean: -9, handX: -7, handY: -10, aim: -16, farHandX: -4, farHandY: -12 }],
    [0.7, { x: -2, lean: -3, handX: -3, handY: -6, aim: -4, farHandY: -6 }],
  ],
  cast: [
    [0.35, { y: -1, lean: -7, handX: -5, handY: -24, aim: -8, farHandX: 5, farHandY: -16, head: -6, glow: 0.7 }],
    [0.55, { x: 5, lean: 9, handX: 5, handY: -13, aim: 34, farHandX: 11, farHandY: -20, step: 8, glow: 1 }],
    [0.75, { x: 5, lean: 7, handX: 5, handY: -12, aim: 32, farHandX: 11, farHandY: -19, step: 8, glow: 0.6 }],
  ],
  bite: [
    [0.3, { x: -10, lean: -12, head: -6 }],
    [0.48, { x: 22, lean: 20, hop: 9, open: 1 }],
    [0.62, { x: 22, lean: 10, head: 8 }],
    [0.75, { x: 14, lean: 4 }],
  ],
  siege: [
    [0.25, { aim: -9 }],
    [0.4, { aim: 84 }],
    [0.48, { aim: 74 }],
    [0.56, { aim: 80 }],
    [0.7, { aim: 76 }],
  ],
  hit: [
    [0.2, { x: -8, lean: -20, head: -14, handX: -4, handY: -9, aim: -30, farHandX: -2, farHandY: -10, step: -4 }],
    [0.45, { x: -7, lean: -12, head: 8, handX: -3, handY: -3, aim: -12, step: -4 }],
  ],
  fall: [
    [0.25, { x: -6, lean: -18, head: -12, handY: -14, farHandY: -14, aim: -30 }],
    [0.55, { y: 6, lean: -12, head: -8, handX: -2, handY: -24, farHandY: -16, aim: -60, roll: -48 }],
    [0.75, { lean: -3, roll: -90, handX: 0, handY: -16, farHandY: -5, aim: -66, head: 6 }],
    [0.85, { lean: 2, roll: -84, handX: 0, handY: -12, farHandY: -3, aim: -66 }],
    [1, { roll: -90, handX: 0, handY: -14, farHandY: 0, aim: -66 }],
  ],
  cheer: [
    [0.2, { y: 3, handY: -12, farHandY: -4 }],
    [0.4, { y: -7, lean: -6, head: -10, handX: 0, handY: -36, aim: -8, farHandY: -24, hop: 7 }],
    [0.6, { y: 2, lean: -4, head: -8, handY: -32, aim: 12, farHandY: -20 }],
    [0.8, { y: -5, lean: -6, head: -10, handY: -36, aim: -8, farHandY: -24, hop: 5 }],
  ],
};
/** The move with which a weapon strikes. All others slash. */
const strikes: Record<string, string> = {
  bow: 'shoot',
  spear: 'thrust',
  lance: 'ride',
  staff: 'cast',
  gun: 'fire',
  siege: 'siege',
  bite: 'bite',
};

/** Turns an even movement from 0 to 1 into one that starts and stops softly. */
const easeInOut = (share: number): number => share * share * (3 - 2 * share);

/** What a move adds to the joints at a time from 0 to 1, which lies between two of its key frames. */
function jointsBetween(keys: Key[], time: number): Moment {
  // A move begins and ends in the stance, to which it adds nothing.
  const keyFrames: Key[] = [[0, {}], ...keys, [1, {}]];
  const reached = keyFrames.findIndex(([at]) => at >= time);
  // At time 0, the first frame is reached, which has no frame before it.
  const next = Math.max(1, reached);
  const [previousTime, previousJoints] = keyFrames[next - 1];
  const [nextTime, nextJoints] = keyFrames[next];
  const share = easeInOut((time - previousTime) / (nextTime - previousTime));
  const joints = [...new Set([...Object.keys(previousJoints), ...Object.keys(nextJoints)] as Joint[])];
  return Object.fromEntries(
    joints.map((joint) => [joint, (previousJoints[joint] ?? 0) * (1 - share) + (nextJoints[joint] ?? 0) * share]),
  );
}

/**
 * The position of a foot while walking. For half of the time it is on the ground and moves back; then it moves forward
 * in the air. `stride` is the distance from the middle of the step to its end, `lift` the greatest height.
 */
export function foot(phase: number, { stride, lift }: { stride: number; lift: number }): Foot {
  const time = ((phase % 1) + 1) % 1;
  const isOnGround = time < 0.5;
  if (isOnGround) {
    const groundTime = time * 2;
    const fromFrontToBack = stride * (1 - 2 * groundTime);
    return { ahead: fromFrontToBack, up: 0, toeDown: toeDownOnGround(time) };
  }
  const airTime = (time - 0.5) * 2;
  const fromBackToFront = stride * (2 * airTime - 1);
  // The toes point down when the foot leaves the ground, and up when the foot comes down.
  const toeDown = 35 - 55 * airTime;
  return { ahead: fromBackToFront, up: lift * Math.sin(airTime * Math.PI), toeDown };
}

/** Degrees by which the toes point down while the foot is on the ground, at a time from 0 to 0.5. */
function toeDownOnGround(time: number): number {
  // The heel touches the ground first. Until 0.1, the toes come down as well.
  if (time < 0.1) return 200 * time - 20;
  // From 0.34 on, the heel rises while the toes are still on the ground.
  return Math.max(0, time - 0.34) * 220;
}

/**
 * What walking adds to the joints. Both hands swing once in each round, in opposite directions. The body bobs twice,
 * once for each foot.
 */
function walkingJoints(phase: number): Moment {
  const roundAngle = phase * 2 * Math.PI;
  const stepAngle = 2 * roundAngle;
  const swing = Math.cos(roundAngle);
  return {
    y: 1.7 * Math.cos(stepAngle),
    lean: 5,
    head: -2 + 2 * Math.sin(stepAngle),
    handX: -3.5 * swing,
    handY: -Math.abs(swing),
    farHandX: 2.5 * swing,
    aim: -4 * swing,
  };
}

const AT_REST: Joints = {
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

/** Both feet while walking. The far foot is half a round behind the near one. */
function walkingFeet(phase: number): Pose['feet'] {
  const size = { stride: 12, lift: 7 };
  return [foot(phase, size), foot(phase + 0.5, size)];
}

/** The feet of a figure that does not walk: one of them is ahead. When the figure jumps, its toes point down. */
function standingFeet({ hop, step }: Joints): Pose['feet'] {
  const inAir = { up: hop, toeDown: hop * 4 };
  return [
    { ahead: -6, ...inAir },
    { ahead: 7 + step, ...inAir },
  ];
}

/** The joints of a figure at one moment of a move, from 0 to 1: the stance with its weapon, and what the move adds. */
export function pose(move: Move, phase: number, weapon = 'sword'): Pose {
  const joints: Joints = { ...AT_REST, ...stances[weapon] };
  const keyFrames = moves[move === 'strike' ? (strikes[weapon] ?? 'slash') : move];
  const added = move === 'walk' ? walkingJoints(phase) : jointsBetween(keyFrames, phase);
  for (const joint of Object.keys(added) as Joint[]) joints[joint] += added[joint]!;
  return { ...joints, feet: move === 'walk' ? walkingFeet(phase) : standingFeet(joints) };
}

/** The side to which the joint of a hanging limb bends, such as a knee or an elbow. */
export enum Bend {
  AHEAD = -1,
  BACK = 1,
}

/**
 * An arm or leg of two equally long bones. Returns its start, its joint and its end, which is as near to `wantedEnd` as
 * the bones reach.
 */
export function reach(start: Point, wantedEnd: Point, boneLength: number, bend: Bend): [Point, Point, Point] {
  const [x, y] = start;
  const [wantedX, wantedY] = wantedEnd;
  const angle = Math.atan2(wantedY - y, wantedX - x);
  // Even a stretched limb stays slightly bent.
  const longestReach = 2 * boneLength - 0.01;
  const distance = Math.min(Math.hypot(wantedX - x, wantedY - y), longestReach);
  // The first bone and half of the distance are two sides of a right triangle.
  const angleBetween = Math.acos(distance / 2 / boneLength);
  const boneAngle = angle + bend * angleBetween;
  return [
    start,
    [x + boneLength * Math.cos(boneAngle), y + boneLength * Math.sin(boneAngle)],
    [x + distance * Math.cos(angle), y + distance * Math.sin(angle)],
  ];
}
