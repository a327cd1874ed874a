import { TemplateReader } from '../../core/TemplateReader';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleData } from '../sim/BattleData';
import { BattleViewConfig } from './BattleViewConfig';

const WEIGHTS_SETTING = 105041;
/** The statistics that count for the most valuable unit, each with the field for its percentage. */
const SHARES = [
  ['totaldmg', 'totalHurtPer'],
  ['totalAddHpNum', 'totalAddHpPer'],
  ['totalSufferHurtNum', 'totalSufferHurtPer'],
] as const;

/** Prepares the statistics of both sides. Also returns the template ids of their most valuable units. */
export function battleDataStatistics(
  left: BattleUnitData[],
  right: BattleUnitData[],
): [BattleUnitData[], BattleUnitData[], number, number] {
  return [left, right, battleDataStatisticsSingle(left), battleDataStatisticsSingle(right)];
}

/** Computes the statistics of all heroes. Returns the id of the most valuable one on the player's side, 0 for none. */
export function bestOwnHero(battle: BattleData): number {
  const heroesOf = (isAtt: boolean) => [...battle.getUnitsByType(isAtt, BattleConfig.UNIT_TYPE_HERO)];
  const isPlayerAttacker = !BattleViewConfig.REVERSE;
  const [ownHeroes, enemyHeroes] = [heroesOf(isPlayerAttacker), heroesOf(!isPlayerAttacker)];
  // The last two results are the best heroes of both lists.
  const [, , bestOwnHero] = battleDataStatistics(ownHeroes, enemyHeroes);
  return bestOwnHero;
}

/**
 * Prepares the statistics of a side's units: their percentages, with the unit that has done most at the front. Marks
 * the most valuable unit (`isMvp`) and returns its template id, or 0.
 */
export function battleDataStatisticsSingle(units: BattleUnitData[] | null | undefined): number {
  if (!units?.length) return 0;
  for (const [value, share] of SHARES) setPercentages(units, value, share);
  const bestUnit = unitWithHighestScore(units);
  if (bestUnit) moveToFront(units, bestUnit);
  // If no unit has done anything, the strongest hero is the most valuable one.
  const mostValuable = bestUnit ?? strongestHero(units);
  for (const unit of units) unit.isMvp = unit === mostValuable;
  return mostValuable?.defId ?? 0;
}

/** The unit with the highest weighted sum of damage, healing and suffered damage, or null if all have 0. */
function unitWithHighestScore(units: readonly BattleUnitData[]): BattleUnitData | null {
  const weights = (TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, WEIGHTS_SETTING)?.data ?? '1,1,1')
    .split(',')
    .map(Number);
  let bestUnit: BattleUnitData | null = null;
  let bestScore = 0;
  for (const unit of units) {
    const score = scoreOf(unit, weights);
    if (score > bestScore) [bestUnit, bestScore] = [unit, score];
  }
  return bestUnit;
}

function strongestHero(units: readonly BattleUnitData[]): BattleUnitData | null {
  let strongest: BattleUnitData | null = null;
  for (const unit of units) {
    const isHero = unit.type === BattleConfig.UNIT_TYPE_HERO;
    if (isHero && unit.power > (strongest?.power ?? 0)) strongest = unit;
  }
  return strongest;
}

/** Swaps a unit with the first one. A mount keeps the first place. */
function moveToFront(units: BattleUnitData[], unit: BattleUnitData): void {
  const [first] = units;
  const isBehindMount = first.type === BattleConfig.UNIT_TYPE_MOUNT && first !== unit;
  const newPosition = isBehindMount ? 1 : 0;
  const position = units.indexOf(unit);
  [units[newPosition], units[position]] = [units[position], units[newPosition]];
}

/** Weighted sum of the unit's damage, healing and suffered damage. */
const scoreOf = (unit: BattleUnitData, weights: number[]): number =>
  Math.ceil(SHARES.reduce((sum, [value], i) => sum + unit[value] * weights[i], 0));

/**
 * Computes each unit's share of a total, such as `totalHurtPer` from `totaldmg`, in whole percent. The sum is 100: the
 * largest share absorbs the rounding error.
 */
function setPercentages(
  units: BattleUnitData[],
  valueKey: (typeof SHARES)[number][0],
  shareKey: (typeof SHARES)[number][1],
): void {
  const total = units.reduce((sum, unit) => sum + unit[valueKey], 0);
  let largest = units[0];
  let sum = 0;
  for (const unit of units) {
    unit[shareKey] = total ? Math.round((unit[valueKey] / total) * 100) : 0;
    sum += unit[shareKey];
    if (unit[shareKey] > largest[shareKey]) largest = unit;
  }
  if (largest[shareKey]) largest[shareKey] += 100 - sum;
}
