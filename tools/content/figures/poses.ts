import type { Point } from './drawing';

/**
 * What a pose adds to the joints: hips x and y, lean of the body, head, weapon hand hx and hy, aim of the weapon (0 is
 * up, 90 ahead), other hand fx and fy, step of the front foot, and roll of the whole body.
 */
type Moment = Partial<Record<Joint, number>>;
type Joint =
  | 'x'
  | 'y'
  | 'lean'
  | 'head'
  | 'hx'
  | 'hy'
  | 'aim'
  | 'fx'
  | 'fy'
  | 'step'
  | 'roll'
  | 'hop'
  | 'glow'
  | 'hold'
  | 'open';
/** `time` goes from 0 to 1. */
type Key = [time: number, moment: Moment];
export type Foot = [ahead: number, up: number, toeDown: number];
export type Pose = Record<Joint, number> & { feet: [Foot, Foot] };
export type Move = 'stand' | 'walk' | 'strike' | 'cast' | 'hit' | 'fall' | 'cheer';

/** The joints of a standing figure, by weapon. */
const stances: Record<string, Moment> = {
  sword: { hx: -9, hy: -4, aim: -26, fx: 16, fy: -10 },
  axe: { hx: -9, hy: -3, aim: -52, fx: 16, fy: -10 },
  club: { hx: -10, hy: -2, aim: -24, fx: 15, fy: -2 },
  spear: { hx: 15, hy: -8, aim: 17, fx: 13, fy: -9 },
  lance: { hx: 14, hy: -7, aim: 27, fx: 15, fy: -8 },
  bow: { hx: 8, hy: -11, aim: 16, fx: 20, fy: -10 },
  staff: { hx: 18, hy: -11, aim: 8, fx: 10, fy: -4 },
  siege: { aim: -70 },
  bite: {},
};
const thrust: Key[] = [
  [0.3, { x: -5, lean: -8, hx: -22, hy: -6, aim: 68, head: 4 }],
  [0.46, { x: 8, lean: 12, hx: 9, hy: -11, aim: 66, step: 10 }],
  [0.62, { x: 8, lean: 12, hx: 7, hy: -10, aim: 66, step: 10 }],
];
/** Moves as key frames, relative to the stance. A move begins and ends in the stance, except for the fall. */
const moves: Record<string, Key[]> = {
  stand: [[0.5, { y: 1, hy: 1.4, fy: 1.2, head: 1.5, aim: 1.5 }]],
  slash: [
    [0.3, { x: -4, lean: -10, hx: 0, hy: -33, aim: -30, fx: 2, head: 4 }],
    [0.44, { x: 7, lean: 9, hx: 30, hy: -21, aim: 92, step: 10 }],
    [0.6, { x: 8, lean: 17, hx: 23, hy: 4, aim: 150, fx: -6, step: 10 }],
    [0.74, { x: 7, lean: 13, hx: 21, hy: 4, aim: 146, fx: -4, step: 10 }],
  ],
  thrust,
  ride: thrust.map(([t, k]) => [t, { ...k, x: k.x! / 2, lean: k.lean! / 2, aim: 54 }]),
  shoot: [
    [0.12, { hx: 6, hy: -6, aim: -4, fx: 6, fy: -8, hold: 1 }],
    [0.42, { x: -2, lean: -5, hx: -14, hy: -7, aim: 2, fx: 6, fy: -8, hold: 1 }],
    [0.5, { x: -2, lean: -5, hx: -14, hy: -7, aim: 2, fx: 6, fy: -8, hold: 1 }],
    [0.52, { x: 1, hx: -19, hy: -8, aim: 8, fx: 6, fy: -9 }],
    [0.66, { x: 1, lean: 2, hx: -16, hy: -9, aim: 6, fx: 4, fy: -8 }],
    [0.84, { hx: -14, hy: -14, aim: 0, fx: 1, fy: -2 }],
  ],
  cast: [
    [0.35, { y: -1, lean: -7, hx: -5, hy: -24, aim: -8, fx: 5, fy: -16, head: -6, glow: 0.7 }],
    [0.55, { x: 5, lean: 9, hx: 5, hy: -13, aim: 34, fx: 11, fy: -20, step: 8, glow: 1 }],
    [0.75, { x: 5, lean: 7, hx: 5, hy: -12, aim: 32, fx: 11, fy: -19, step: 8, glow: 0.6 }],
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
    [0.2, { x: -8, lean: -20, head: -14, hx: -4, hy: -9, aim: -30, fx: -2, fy: -10, step: -4 }],
    [0.45, { x: -7, lean: -12, head: 8, hx: -3, hy: -3, aim: -12, step: -4 }],
  ],
  fall: [
    [0.25, { x: -6, lean: -18, head: -12, hy: -14, fy: -14, aim: -30 }],
    [0.55, { y: 6, lean: -12, head: -8, hx: -2, hy: -24, fy: -16, aim: -60, roll: -48 }],
    [0.75, { lean: -3, roll: -90, hx: 0, hy: -16, fy: -5, aim: -66, head: 6 }],
    [0.85, { lean: 2, roll: -84, hx: 0, hy: -12, fy: -3, aim: -66 }],
    [1, { roll: -90, hx: 0, hy: -14, fy: 0, aim: -66 }],
  ],
  cheer: [
    [0.2, { y: 3, hy: -12, fy: -4 }],
    [0.4, { y: -7, lean: -6, head: -10, hx: 0, hy: -36, aim: -8, fy: -24, hop: 7 }],
    [0.6, { y: 2, lean: -4, head: -8, hy: -32, aim: 12, fy: -20 }],
    [0.8, { y: -5, lean: -6, head: -10, hy: -36, aim: -8, fy: -24, hop: 5 }],
  ],
};
/** The move with which a weapon strikes. All others slash. */
const strikes: Record<string, string> = {
  bow: 'shoot',
  spear: 'thrust',
  lance: 'ride',
  staff: 'cast',
  siege: 'siege',
  bite: 'bite',
};

/** What a move adds to the joints at a time from 0 to 1, which usually lies between two of its key frames. */
function jointsBetween(keys: Key[], time: number): Moment {
  const keyFrames: Key[] = [[0, {}], ...keys, [1, {}]];
  const next = Math.max(
    1,
    keyFrames.findIndex(([at]) => at >= time),
  );
  const [from, before] = keyFrames[next - 1];
  const [to, after] = keyFrames[next];
  const share = (time - from) / (to - from || 1);
  // Joints start and stop softly at each key frame.
  const softShare = share * share * (3 - 2 * share);
  const joints = [...new Set([...Object.keys(before), ...Object.keys(after)] as Joint[])];
  return Object.fromEntries(
    joints.map((joint) => [joint, (before[joint] ?? 0) * (1 - softShare) + (after[joint] ?? 0) * softShare]),
  );
}

/**
 * The position of a foot while walking. For half of the time it is on the ground and moves back; then it moves forward
 * in the air. `stride` is the distance from the middle of the step to its end, `lift` the greatest height.
 */
export function foot(phase: number, stride: number, lift: number): Foot {
  const time = ((phase % 1) + 1) % 1;
  const isOnGround = time < 0.5;
  if (!isOnGround)
    return [stride * (4 * time - 3), lift * Math.sin((time - 0.5) * 2 * Math.PI), 35 - 110 * (time - 0.5)];
  // The heel touches the ground first, and leaves it first.
  const toeDown = time < 0.1 ? 200 * time - 20 : Math.max(0, time - 0.34) * 220;
  return [stride * (1 - 4 * time), 0, toeDown];
}

/**
 * What walking adds to the joints, such as `hx` and `hy` to the hand with the weapon and `fx` to the other hand. The body
 * bobs twice in each round, once for each foot.
 */
function walkingJoints(phase: number): Moment {
  const swing = Math.cos(phase * 2 * Math.PI);
  return {
    y: 1.7 * Math.cos(phase * 4 * Math.PI),
    lean: 5,
    head: -2 + 2 * Math.sin(phase * 4 * Math.PI),
    hx: -3.5 * swing,
    hy: -Math.abs(swing),
    fx: 2.5 * swing,
    aim: -4 * swing,
  };
}

/**
 * All joints of a figure at one moment of a move, from 0 to 1: those of the stance with its weapon, and what the move adds
 * to them.
 */
export function pose(move: Move, phase: number, weapon = 'sword'): Pose {
  const joints = {
    x: 0,
    y: 0,
    lean: 0,
    head: 0,
    hx: 0,
    hy: 0,
    aim: 0,
    fx: 0,
    fy: 0,
    step: 0,
    roll: 0,
    hop: 0,
    glow: 0,
    hold: 0,
    open: 0,
    ...stances[weapon],
  };
  const keyFrames = moves[move === 'strike' ? (strikes[weapon] ?? 'slash') : move];
  const added = move === 'walk' ? walkingJoints(phase) : jointsBetween(keyFrames, phase);
  for (const joint of Object.keys(added) as Joint[]) joints[joint] += added[joint]!;
  // A figure that does not walk stands with one foot ahead. When it jumps, its toes point down.
  const feet: [Foot, Foot] =
    move === 'walk'
      ? [foot(phase, 12, 7), foot(phase + 0.5, 12, 7)]
      : [
          [-6, joints.hop, joints.hop * 4],
          [7 + joints.step, joints.hop, joints.hop * 4],
        ];
  return { ...joints, feet };
}

/**
 * An arm or leg of two bones of equal length, from the first point towards the second, which may be out of reach. `side`
 * is 1 or -1, for the side to which the joint bends. Returns the start, the joint and the end.
 */
export function reach([x, y]: Point, [toX, toY]: Point, length: number, side: number): [Point, Point, Point] {
  const angle = Math.atan2(toY - y, toX - x);
  const distance = Math.min(Math.hypot(toX - x, toY - y), 2 * length - 0.01);
  // Half the distance and one bone are two sides of a right triangle.
  const bent = angle + side * Math.acos(distance / 2 / length);
  return [
    [x, y],
    [x + length * Math.cos(bent), y + length * Math.sin(bent)],
    [x + distance * Math.cos(angle), y + distance * Math.sin(angle)],
  ];
}
