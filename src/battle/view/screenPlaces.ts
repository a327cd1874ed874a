import { BattleViewConfig } from './BattleViewConfig';

// Positions and directions on the screen for those on the map. The player's own side is always on the left.

/** Share by which the middle of the field is shown wider than its edges. */
const MIDDLE_STRETCH = 0.35;

export function getX(x: number): number {
  const { REVERSE, WIDTH, SPREAD_X, CAMERA } = BattleViewConfig;
  return spread(REVERSE ? WIDTH - x : x, WIDTH, SPREAD_X, CAMERA.wide) + CAMERA.x;
}

export function getY(y: number): number {
  const { REVERSE, HEIGHT, SPREAD_Y, CAMERA } = BattleViewConfig;
  return spread(REVERSE ? HEIGHT - y : y, HEIGHT, SPREAD_Y, CAMERA.high) + CAMERA.y;
}

export function getDir(dir: number): number {
  return BattleViewConfig.REVERSE ? BattleViewConfig.DIR_RESERVER[dir] : dir;
}

/** Converts a coordinate on the map to one on the screen, where the units' area is stretched by `stretching`. */
function spread(position: number, mapSize: number, area: typeof BattleViewConfig.SPREAD_X, stretching: number): number {
  // From -1 to 1 within the area in which units move.
  const fromMiddle = (position / mapSize - area.middle) / area.half;
  return mapSize * (area.shownMiddle + area.shownHalf * widenMiddle(fromMiddle) * stretching);
}

/**
 * Units gather in the middle of the map, so the middle is shown wider than the edges (-1 and 1), which stay in place.
 */
function widenMiddle(fromMiddle: number): number {
  const isOutside = Math.abs(fromMiddle) >= 1;
  return isOutside ? fromMiddle : fromMiddle * (1 + MIDDLE_STRETCH * (1 - fromMiddle * fromMiddle));
}
