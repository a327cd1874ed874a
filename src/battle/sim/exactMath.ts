/**
 * Angle functions without `Math.sin`, `Math.atan2` and the like: their last digit differs between JavaScript engines.
 * Since positions are rounded down, client and server could then get different battles. Basic arithmetic and
 * `Math.sqrt` are the same everywhere.
 */
const RADIANS_PER_DEGREE = 0.017453292519943295;
const TAN_22_5 = 0.41421356237309503;

// Power series, exact enough for angles up to 45 degrees. `x` is in radians.

function sinSmall(x: number): number {
  const s = x * x;
  return (
    x *
    (1 - (s / 6) * (1 - (s / 20) * (1 - (s / 42) * (1 - (s / 72) * (1 - (s / 110) * (1 - (s / 156) * (1 - s / 210)))))))
  );
}

function cosSmall(x: number): number {
  const s = x * x;
  return (
    1 -
    (s / 2) *
      (1 -
        (s / 12) * (1 - (s / 30) * (1 - (s / 56) * (1 - (s / 90) * (1 - (s / 132) * (1 - (s / 182) * (1 - s / 240)))))))
  );
}

export function sinDegrees(angle: number): number {
  const turn = angle - 360 * Math.floor(angle / 360);
  if (turn > 180) return -sinDegrees(turn - 180);
  const half = turn > 90 ? 180 - turn : turn;
  if (half === 30) return 0.5;
  return half > 45 ? cosSmall((90 - half) * RADIANS_PER_DEGREE) : sinSmall(half * RADIANS_PER_DEGREE);
}

export function cosDegrees(angle: number): number {
  return sinDegrees(angle + 90);
}

/**
 * The direction of (dx, dy) in degrees, from -180 (excluded) to 180; 0 points right, 90 down the screen. `Math.atan2`
 * cannot be used: its last digit differs between JavaScript engines.
 */
export function angleDegrees(dx: number, dy: number): number {
  const ax = Math.abs(dx);
  const ay = Math.abs(dy);
  if (ax === 0 && ay === 0) return 0;
  // First the angle from the nearest axis, from 0 to 45 degrees.
  const isSteep = ay > ax;
  const ratio = isSteep ? ax / ay : ay / ax;
  const isNearDiagonal = ratio > TAN_22_5;
  let angle = isNearDiagonal ? 45 + angleFromDiagonal(ratio) : arctangentSmall(ratio);
  // Then mirrors it into the part of the circle in which (dx, dy) lies.
  if (isSteep) angle = 90 - angle;
  if (dx < 0) angle = 180 - angle;
  return dy < 0 ? -angle : angle;
}

/** The arctangent of `ratio` minus 45 degrees, by the formula for the tangent of a difference. */
function angleFromDiagonal(ratio: number): number {
  return arctangentSmall((ratio - 1) / (ratio + 1));
}

/** The arctangent in degrees, by its power series. Exact enough for angles up to 22.5 degrees. */
function arctangentSmall(ratio: number): number {
  const s = ratio * ratio;
  let sum = 0;
  for (let k = 24; k >= 0; k--) sum = 1 / (2 * k + 1) - s * sum;
  return (ratio * sum) / RADIANS_PER_DEGREE;
}

/** Direction of (dx, dy) as a number from 0 (up) to 7, clockwise in steps of 45 degrees. */
export function compassEighth(dx: number, dy: number): number {
  const ax = Math.abs(dx);
  const ay = Math.abs(dy);
  if (ay <= ax * TAN_22_5) return dx < 0 ? 6 : 2;
  if (ax <= ay * TAN_22_5) return dy < 0 ? 0 : 4;
  if (dy < 0) return dx > 0 ? 1 : 7;
  return dx > 0 ? 3 : 5;
}
