import { BattleConfig } from './BattleConfig';
import * as geometry from './geometry';
import * as open from './openRules/formulas';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
// Even the best defence leaves half of the damage by its first rate (`debdmg`), and a fifth by its second (`debdmgb`).
const LEAST_RATE_FACTOR = 0.5;
const LEAST_SECOND_RATE_FACTOR = 0.2;

/** All formulas of battles. Those that other files explain are only listed here. */
export class BattleFormula {
  // Rules that can be changed to balance the game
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

  // Distances, directions and points
  static readonly calcDistance = geometry.calcDistance;
  static readonly calDisSquare = geometry.calDisSquare;
  static readonly calcDisBetweenHero = geometry.calcDisBetweenHero;
  static readonly isOverLap = geometry.isOverLap;
  static readonly isInAtkDis = geometry.isInAtkDis;
  static readonly isInAtkDisByPos = geometry.isInAtkDisByPos;
  static readonly calAngle = geometry.calAngle;
  static readonly calcDir = geometry.calcDir;
  static readonly calcAtkDir = geometry.calcDir;
  static readonly calAngleByDir = geometry.calAngleByDir;
  static readonly calOffsetByAngleDis = geometry.calOffsetByAngleDis;
  static readonly getPointByAngleDis = geometry.getPointByAngleDis;
  static readonly getPointByDis = geometry.getPointByDis;
  static readonly calNearestAtkPoint = geometry.calNearestAtkPoint;
  static readonly calToWithMoveDis = geometry.calToWithMoveDis;
  static readonly getCrossPoint = geometry.getCrossPoint;
  static readonly IsPointInRectangle = geometry.IsPointInRectangle;

  /**
   * The damage of a hit, at least 1. The attacker's attributes raise it. Those of the target begin with "de" and lower
   * it. `dmg` and `dedmg` are flat values, the other attributes rates per 10000. `repress` is the bonus for a higher
   * home level. `variance` is a random share from -0.05 to 0.05, which every caller passes. `powerAdd` is the bonus of
   * a power skill: a rate and a flat value.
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

  /** Returns a share of a value (`rate` per 10000) plus a flat amount, not rounded. */
  static propchange(value: number, rate: number, flat: number): number {
    return (value * rate) / PER_10000 + flat;
  }

  /** Returns the new value, limited to `min` and `max`, and the change that was applied. */
  static valueChange(value: number, delta: number, max = 1e15, min = 0): [value: number, change: number] {
    const changed = Math.min(max, Math.max(min, value + delta));
    return [changed, changed - value];
  }

  /** Travel time in seconds. */
  static callTimeWithSpeed(x1: number, y1: number, x2: number, y2: number, speed: number): number {
    return geometry.calcDistance(x1, y1, x2, y2) / speed;
  }

  /** Returns a random value from `value + min` to `value + max`. `random` returns a number from 0 to below 1. */
  static randomRange(value: number, min: number, max: number, random: () => number): number {
    return value + min + random() * (max - min);
  }
}
