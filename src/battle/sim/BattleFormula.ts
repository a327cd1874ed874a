import { BattleConfig } from './BattleConfig';
import { angleDegrees, compassEighth, cosDegrees, sinDegrees } from './exactMath';
import * as open from './openRules/formulas';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
// Even the best defence leaves half of the damage by its first rate (`debdmg`), and a fifth by its second (`debdmgb`).
const LEAST_RATE_FACTOR = 0.5;
const LEAST_SECOND_RATE_FACTOR = 0.2;

/** Formulas for battles, and for units that move on other screens. Angles are in degrees: 0 points right, 90 down. */
export class BattleFormula {
  static readonly calAtkSpd = open.calAtkSpd;
  static readonly getArmyAliveNum = open.getArmyAliveNum;
  static readonly skillHurt = open.skillHurt;
  static readonly isHit = open.isHit;
  static readonly isCrit = open.isCrit;
  static readonly getPowerCorrect = open.getPowerCorrect;
  static readonly calBattleStar = open.calBattleStar;
  static readonly lvadd = open.lvadd;
  static readonly operatorDeal = open.operatorDeal;
  static readonly rateJudge = open.rateJudge;
  static readonly propJudge = open.propJudge;
  static readonly countryJudge = open.countryJudge;
  static readonly sexJudge = open.sexJudge;

  /** Returns a share of a value (`rate` per 10000) plus a flat amount, not rounded. */
  static propchange(value: number, rate: number, flat: number): number {
    return (value * rate) / PER_10000 + flat;
  }

  /**
   * The damage of a hit, at least 1. The attacker's attributes raise it. Those of the target begin with "de" and lower
   * it. `dmg` and `dedmg` are flat values, the other attributes rates per 10000. `repress` is the bonus for a higher
   * home level. `variance` is a random share from -0.05 to 0.05, which every caller passes. `powerAdd` is the bonus of a
   * power skill: a rate and a flat value.
   *
   * The server computes it too: the order of all operations and roundings must stay the same.
   */
  static finalHurt(
    base: number,
    dmg: number,
    dedmg: number,
    bdmg: number,
    debdmg: number,
    critdmg: number,
    critdmgup: number,
    decritdmg: number,
    bdmgb: number,
    debdmgb: number,
    repress: number,
    isCrit: boolean,
    variance = 1,
    powerAdd: readonly [number, number] = [0, 0],
  ): number {
    const powerRate = powerAdd[0];
    const powerFlat = powerAdd[1];
    const randomFactor = 1 + Math.floor(100 * variance) / 100;
    const critBonus = Math.max(critdmgup / PER_10000 - decritdmg / PER_10000, 0);
    const critFactor = isCrit ? BattleConfig.CAL_CRIT_EF + critdmg / PER_10000 + critBonus : 1;
    const rateFactor = Math.max(1 + bdmg / PER_10000 - debdmg / PER_10000 + powerRate / PER_10000, LEAST_RATE_FACTOR);
    const secondRateFactor = Math.max(1 + bdmgb / PER_10000 - debdmgb / PER_10000, LEAST_SECOND_RATE_FACTOR);
    const scaledDamage = base * randomFactor * critFactor * (rateFactor + repress) * secondRateFactor;
    const flatDamage = dmg - dedmg + powerFlat;
    return Math.ceil(Math.max(scaledDamage + flatDamage, 1));
  }

  static calcDistance(x1: number, y1: number, x2: number, y2: number): number {
    return Math.sqrt((x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1));
  }

  static calDisSquare(x1: number, y1: number, x2: number, y2: number): number {
    return (x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1);
  }

  static calAngle(x1: number, y1: number, x2: number, y2: number): number {
    return angleDegrees(x2 - x1, y2 - y1);
  }

  static calcDir(x1: number, y1: number, x2: number, y2: number): number {
    return compassEighth(x2 - x1, y2 - y1);
  }

  static calcAtkDir(x1: number, y1: number, x2: number, y2: number): number {
    return compassEighth(x2 - x1, y2 - y1);
  }

  static calAngleByDir(dir: number): number {
    return dir * 45 - 90;
  }

  static calOffsetByAngleDis(angle: number, distance: number): [number, number] {
    return [cosDegrees(angle) * distance, sinDegrees(angle) * distance];
  }

  static getPointByAngleDis(point: ArrayLike<number>, angle: number, distance: number): [number, number] {
    return [point[0] + cosDegrees(angle) * distance, point[1] + sinDegrees(angle) * distance];
  }

  static getPointByDis(x1: number, y1: number, x2: number, y2: number, distance: number): [number, number] {
    const length = BattleFormula.calcDistance(x1, y1, x2, y2);
    if (length === 0) return [x1, y1];
    return [x1 + ((x2 - x1) / length) * distance, y1 + ((y2 - y1) / length) * distance];
  }

  /** The position after a move towards a goal. Returns exactly the goal if it is within reach. */
  static calToWithMoveDis(x: number, y: number, toX: number, toY: number, step: number): [number, number] {
    return BattleFormula.calcDistance(x, y, toX, toY) <= step
      ? [toX, toY]
      : BattleFormula.getPointByDis(x, y, toX, toY, step);
  }

  /** Returns the new value, limited to `min` and `max`, and the change that was applied. */
  static valueChange(value: number, delta: number, max = 1e15, min = 0): [value: number, change: number] {
    const changed = Math.min(max, Math.max(min, value + delta));
    return [changed, changed - value];
  }

  /** Distance between the edges of two round bodies. */
  static calcDisBetweenHero(x1: number, y1: number, x2: number, y2: number, r1 = 0, r2 = 0): number {
    return BattleFormula.calcDistance(x1, y1, x2, y2) - r1 - r2;
  }

  static isOverLap(x1: number, y1: number, x2: number, y2: number, r1: number, r2: number): boolean {
    return BattleFormula.calDisSquare(x1, y1, x2, y2) < (r1 + r2) * (r1 + r2);
  }

  static isInAtkDis(distance: number, atkDis: number, targetRadius: number): boolean {
    return distance <= atkDis + targetRadius;
  }

  static isInAtkDisByPos(squaredDistance: number, atkDis: number, targetRadius: number): boolean {
    return squaredDistance <= (atkDis + targetRadius) * (atkDis + targetRadius);
  }

  /**
   * A unit charges along a line through (x, y). Returns the point of this line nearest to the target (tx, ty). Without
   * a `slope` the line is vertical.
   */
  static getCrossPoint(x: number, y: number, slope: number | undefined, tx: number, ty: number): [number, number] {
    if (slope === undefined) return [x, ty];
    const along = (tx - x + (ty - y) * slope) / (1 + slope * slope);
    return [x + along, y + along * slope];
  }

  /** Whether (px, py) is in the rectangle of `length` and `width` that begins at (x1, y1) and points towards (x2, y2). */
  static IsPointInRectangle(
    x1: number,
    y1: number,
    x2: number,
    y2: number,
    px: number,
    py: number,
    length: number,
    width: number,
  ): boolean {
    // The rectangle's middle line goes from (x1, y1) to (farX, farY).
    const [farX, farY] = BattleFormula.getPointByDis(x1, y1, x2, y2, length).map(Math.ceil);
    const isVertical = farX === x1;
    const isHorizontal = farY === y1;
    // Battle results depend on two faults. A vertical rectangle contains only the points near its far end.
    if (isVertical) return BattleFormula.calcDistance(px, py, farX, farY) < width / 2;
    // A horizontal rectangle contains no points.
    if (isHorizontal) return false;
    const [nearestX, nearestY] = nearestPointOnLine(x1, y1, farX, farY, px, py);
    const isBesideLine = isBetween(nearestX, x1, farX) && isBetween(nearestY, y1, farY);
    return isBesideLine && BattleFormula.calcDistance(px, py, nearestX, nearestY) < width / 2;
  }

  // Functions that are only used for drawing

  /** Returns the point that lies `distance` before the target. */
  static calNearestAtkPoint(x1: number, y1: number, x2: number, y2: number, distance: number): [number, number] {
    return BattleFormula.getPointByDis(x2, y2, x1, y1, distance);
  }

  /** Travel time in seconds. */
  static callTimeWithSpeed(x1: number, y1: number, x2: number, y2: number, speed: number): number {
    return BattleFormula.calcDistance(x1, y1, x2, y2) / speed;
  }

  /** Returns a random value from `value + min` to `value + max`. `random` returns a number from 0 to below 1. */
  static randomRange(value: number, min: number, max: number, random: () => number): number {
    return value + min + random() * (max - min);
  }
}

/**
 * The point nearest to (px, py) on the line through two others, which must differ in both coordinates. There, the line
 * meets the perpendicular through (px, py).
 */
function nearestPointOnLine(
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  px: number,
  py: number,
): [x: number, y: number] {
  const slope = (y2 - y1) / (x2 - x1);
  // The line is `y = y1 + slope * (x - x1)`, the perpendicular `y = py - (x - px) / slope`. They meet at this `x`.
  const x = (py - y1 + slope * x1 + px / slope) / (slope + 1 / slope);
  return [x, y1 + slope * (x - x1)];
}

function isBetween(value: number, begin: number, end: number): boolean {
  const extent = Math.abs(end - begin);
  return Math.abs(begin - value) <= extent && Math.abs(end - value) <= extent;
}
