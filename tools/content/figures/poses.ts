import { AT_REST, type Joint, type Joints, type Key, type Moment } from './joints';
import { type Foot, walkingFeet, walkingJoints } from './walking';
import { moves, stances, strikes } from './moves';

// How small figures stand, walk, strike, cast and fall. `pose` returns the places of the joints at a moment of a movement.

export type Pose = Joints & { feet: [near: Foot, far: Foot] };
export type Move = 'stand' | 'walk' | 'strike' | 'cast' | 'hit' | 'fall' | 'cheer';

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
