import type { Moment } from './joints';
import type { Pose } from './poses';

// How feet and body move while a figure walks. A round has two steps, one with each foot.

/** A foot, by its distance from the middle of a step, its height, and the angle by which its toes point down. */
export interface Foot {
  ahead: number;
  up: number;
  toeDown: number;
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
export function walkingJoints(phase: number): Moment {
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

/** Both feet while walking. The far foot is half a round behind the near one. */
export function walkingFeet(phase: number): Pose['feet'] {
  const size = { stride: 12, lift: 7 };
  return [foot(phase, size), foot(phase + 0.5, size)];
}
