import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import {
  aptitude,
  finishedRows,
  matchOf,
  SHARE_FACTORS,
  SUPPORT_ROOTS,
  supportSums,
} from '../../src/hero/troops/troopRules';
import { numberSetting, row, table } from '../core/tables';
import { refinedValues } from './refinement';
import { type Troop } from './troops';

// Support: upgrade steps ("sites") that strengthen a troop type and the hero who leads it. Each type has four series of
// steps, the roots. A row is complete when the same step is reached on all four.

/** Whether the troop type has enough stars for support. */
export function canSupport({ star }: Troop): boolean {
  return star >= numberSetting(Setting.SUPPORT_STAR);
}

/** Sums of the attributes that all reached support steps give the troop type itself, and the hero who leads it. */
function sumsOfSteps({ id, support = {} }: Troop) {
  return supportSums(Number(row('ARMY', id)?.job), support, (site) => row('ARMY_ADDITION', site));
}

/** Number of rows of support steps that are complete on all four roots (series of steps). */
const completeRows = ({ support }: Troop): number =>
  Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(support?.[root])));

/**
 * Attributes that support gives the troop type itself: for each upgrade step that it has reached, and for rows of steps
 * that are complete on all four roots. The better a value was refined, the more support adds to it.
 */
export function supportOfTroop(troop: Troop): Record<string, number> {
  const totals = sumsOfSteps(troop).own;
  const rows = completeRows(troop);
  if (rows) {
    // The table has an entry for each number of complete rows, from 0.
    const job = row('ARMY', troop.id)?.job;
    const bonuses = [...table('ARMY_ADDITIONGM').values()].filter((bonus) => bonus.job === job);
    for (const { key, flat } of readProps(bonuses[rows]?.prop)) totals[key] = (totals[key] ?? 0) + flat;
  }
  const [patk, pdef, pmaxhp] = refinedValues(troop);
  return Object.fromEntries(
    Object.entries(totals).map(([name, value]) => [name, Math.floor(aptitude(name, { patk, pdef, pmaxhp }) * value)]),
  );
}

/**
 * What the client shows of a troop type's support: the number of rows of upgrade steps that are complete in all four
 * series (roots), and the attributes in table format.
 */
export const supportText = (troop: Troop): [rows: number, props: string[]] => [
  completeRows(troop),
  Object.entries(supportOfTroop(troop)).flatMap(([name, value]) => (value ? [`${name}_0_${value}`] : [])),
];

/**
 * Shares by which a troop type raises the attributes of the hero who leads it. A hero who suits the troop type gets
 * more.
 */
export function supportOfHero(troop: Troop, heroId: number): Record<string, number> {
  const hero = row('HERO', heroId);
  const template = row('ARMY', troop.id);
  if (!hero || !template || !canSupport(troop)) return {};
  const factor = (matchOf(template.addition, hero) / 100) * SHARE_FACTORS[template.quality];
  const shares = sumsOfSteps(troop).hero;
  return Object.fromEntries(Object.entries(shares).map(([name, share]) => [name, (factor * share) / 10000]));
}
