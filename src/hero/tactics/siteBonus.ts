import { TemplateReader } from '../../core/TemplateReader';
import { BanItem, KIND_HERO } from '../teams/BanItem';
import { readCondition } from '../teams/readRules';
import { sitePercent } from '../tactics/tacticRules';

/**
 * The bonus that a hero or troop type gives on a site (position) of a tactic: for its star, and for each condition of
 * the site that it meets. `weights` has the bonuses of the conditions in ten-thousandths. `aryCondition` has 1 for each
 * condition that is met, else 0.
 */
export function siteBonus(
  conditions: readonly string[],
  weights: readonly (number | string)[],
  unit: { id: number; potential: number; star: number } | null,
  kind = KIND_HERO,
): { aryCondition: number[]; countNum: number; basePercent: number } {
  if (!unit) return { aryCondition: [0, 0, 0], countNum: 0, basePercent: 0 };
  const meets = (condition: string) => new BanItem(readCondition(condition)).isOK(unit.id, unit.potential, kind);
  const results = conditions.flatMap((condition, i) => {
    // A site can have fewer conditions than the table has columns.
    if (!condition) return [];
    return { isMet: meets(condition), bonus: Number(weights[i]) || 0 };
  });
  const metConditions = results.filter(({ isMet }) => isMet);
  const bonusOfConditions = metConditions.reduce((sum, { bonus }) => sum + bonus, 0);
  return {
    aryCondition: results.map(({ isMet }) => Number(isMet)),
    countNum: metConditions.length,
    basePercent: sitePercent(bonusOfStar(unit.star, kind), bonusOfConditions),
  };
}

/** Bonus on the site of a tactic that a hero or troop type has for its star, in ten-thousandths. */
function bonusOfStar(star: number, kind: number): number {
  const starTable = kind === KIND_HERO ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR;
  return Number(TemplateReader.getTemplateById(starTable, star)?.Method) || 0;
}
