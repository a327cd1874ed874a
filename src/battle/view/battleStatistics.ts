import { TemplateReader } from '../../core/TemplateReader';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';

const WEIGHTS_SETTING = 105041;
const SHARES = [
  ['totaldmg', 'totalHurtPer'],
  ['totalAddHpNum', 'totalAddHpPer'],
  ['totalSufferHurtNum', 'totalSufferHurtPer'],
] as const;

/**
 * Sets each unit's percentages, marks the most valuable unit (`isMvp`) and moves it to the front of `units`. Returns
 * its template id, or 0.
 */
export function battleDataStatisticsSingle(units: BattleUnitData[] | null | undefined): number {
  if (!units?.length) return 0;
  const weights = (TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, WEIGHTS_SETTING)?.data ?? '1,1,1')
    .split(',')
    .map(Number);
  let best: BattleUnitData | null = null;
  let bestScore = 0;
  let strongest: BattleUnitData | null = null;
  for (const unit of units) {
    unit.isMvp = false;
    const score = Math.ceil(SHARES.reduce((sum, [value], i) => sum + unit[value] * weights[i], 0));
    if (score > bestScore) [best, bestScore] = [unit, score];
    if (unit.type === BattleConfig.UNIT_TYPE_HERO && unit.power > (strongest?.power ?? 0)) strongest = unit;
  }
  for (const [value, share] of SHARES) setPercentages(units, value, share);
  if (best) {
    const front = units[0].type === BattleConfig.UNIT_TYPE_MOUNT && units[0] !== best ? 1 : 0;
    const at = units.indexOf(best);
    [units[front], units[at]] = [units[at], units[front]];
  }
  const chosen = best ?? strongest;
  if (!chosen) return 0;
  chosen.isMvp = true;
  return chosen.defId;
}

/** Computes whole percentages with a sum of 100: the largest one absorbs the rounding error. */
function setPercentages(
  units: BattleUnitData[],
  value: (typeof SHARES)[number][0],
  share: (typeof SHARES)[number][1],
): void {
  const total = units.reduce((sum, unit) => sum + unit[value], 0);
  let largest = units[0];
  let sum = 0;
  for (const unit of units) {
    unit[share] = total ? Math.round((unit[value] / total) * 100) : 0;
    sum += unit[share];
    if (unit[share] > largest[share]) largest = unit;
  }
  if (largest[share]) largest[share] += 100 - sum;
}
