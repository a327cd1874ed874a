import { type Condition, type Count, type Group, readRules } from './readRules';
import { columnText } from '../../core/columnText';

// Checks heroes, troop types and whole teams by the rules of a battle. Client and game server share these checks.

/** Conditions for what the player has reached with a hero, such as "herostar:gte:5". */
const HERO_PROGRESS: Record<string, 'star' | 'lv' | 'rank'> = { herostar: 'star', herolv: 'lv', heroclass: 'rank' };
/** Column of the unit's table row to which a condition refers, by the type of the condition. */
const COLUMNS: Record<string, string | undefined> = {
  country: 'country',
  job: 'job',
  sex: 'sex',
  quality: 'quality',
  hero: 'id',
  army: 'id',
};

/** A hero or troop type that may join a team. */
export interface Judged {
  /** The unit's table row. */
  row: object | undefined;
  grade: number;
  /** What the player has reached with this hero; undefined if he does not own him. */
  own?: { star: number; lv: number; rank: number };
}

/** Whether a group requires units and does not only forbid some. If it gives no number, one such unit is required. */
export const requiresUnits = (conditions: readonly Condition[]): boolean =>
  conditions.some(({ limit }) => limit !== 'exclude');
export const AT_LEAST_ONE: Count = { limit: 'gte', value: 1 };

/**
 * Returns the `limit` of a condition that the unit fails, "" if it meets all. Conditions with the limit "include" are
 * checked last, because only a failed "exclude" forbids the unit.
 */
export function failedLimit<C extends Condition>(conditions: readonly C[], isMet: (condition: C) => boolean): string {
  const failed =
    conditions.find((one) => one.limit !== 'include' && !isMet(one)) ??
    conditions.find((one) => one.limit === 'include' && !isMet(one));
  return failed?.limit ?? '';
}

/** Whether a number keeps a limit: 3 keeps the limit "gte" 2. */
export function compare(value: number, { limit, value: wanted }: Count): boolean {
  switch (limit) {
    case 'eq':
      return value === wanted;
    case 'lt':
      return value < wanted;
    case 'gt':
      return value > wanted;
    case 'lte':
      return value <= wanted;
    case 'gte':
      return value >= wanted;
    default:
      return false;
  }
}

/**
 * Whether a unit meets a condition, such as "country:include:1", "country:exclude:1" or "herostar:gte:5". A higher
 * grade than the included one is enough, except if `exact` is set.
 */
export function meets(unit: Judged, condition: Condition, exact = false): boolean {
  const { type, limit, value } = condition;
  const { own } = unit;
  // Only the player's own heroes have a level, star and rank.
  if (type in HERO_PROGRESS) return !!own && compare(own[HERO_PROGRESS[type]], condition);
  const valueOfUnit = valueOf(unit, type);
  if (valueOfUnit === null) return false;
  if (limit === 'exclude') return valueOfUnit !== value;
  if (limit !== 'include') return false;
  const isHigherEnough = type === 'potential' && !exact;
  return isHigherEnough ? valueOfUnit >= value : valueOfUnit === value;
}

/** The grade of a unit ("potential"), or its country, job, … from the table. Null for an unknown `type`. */
function valueOf({ row, grade }: Judged, type: string): number | null {
  if (!row) return null;
  if (type === 'potential') return grade;
  const column = COLUMNS[type];
  return column ? Number(columnText(row, column)) : null;
}

/** Whether a whole team keeps a rule. */
export function admits(text: string, team: readonly Judged[]): boolean {
  const { isReverse, groups, size } = readRules(text);
  if (size && !compare(team.length, size)) return false;
  return groups.every((group) => (isReverse ? hasNoForbiddenUnit(group, team) : isGroupMet(group, team)));
}

/** Rules with "reverse" forbid every unit that meets all conditions. */
function hasNoForbiddenUnit({ conditions, count }: Group, team: readonly Judged[]): boolean {
  const isExactGrade = true;
  const isForbidden = (unit: Judged) =>
    !!conditions.length && conditions.every((condition) => meets(unit, condition, isExactGrade));
  return !team.some(isForbidden) && (!count || compare(team.length, count));
}

/** Whether no unit of the team is forbidden, and enough units meet all conditions of the group. */
function isGroupMet({ conditions, count }: Group, team: readonly Judged[]): boolean {
  const failures = team.map((unit) => failedLimit(conditions, (condition) => meets(unit, condition)));
  if (failures.includes('exclude')) return false;
  const needsUnits = requiresUnits(conditions);
  const requiredCount = count ?? (needsUnits ? AT_LEAST_ONE : null);
  const suitableUnits = needsUnits ? failures.filter((limit) => !limit).length : 0;
  return !requiredCount || compare(suitableUnits, requiredCount);
}
