// Rules that say which heroes and troop types may join a team. Client and game server share them.
//
// The rule "country:include:1,2;job:include:2|heronum:gte:3", for example, asks for a hero of country 1, one of country
// 2, and three with the job 2. `readRules` splits it into these three groups. `admits` checks a team by a rule.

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
const HERO_NUM = 'heronum';
const REVERSE = 'reverse';

/** A comparison with a number: "gte" 2 means at least 2. */
export interface Count {
  limit: string;
  value: number;
}

/** A condition for one unit, such as "country:include:1". */
export interface Condition extends Count {
  type: string;
}

/** Conditions that the same unit must meet, and how many such units a team needs. */
export interface Group {
  conditions: Condition[];
  count: Count | null;
}

export interface Rules {
  /** Whether `groups` has the conditions of forbidden units instead of allowed ones. */
  isReverse: boolean;
  groups: Group[];
  /** Allowed number of units in the whole team. */
  size: Count | null;
}

export interface Judged {
  /** The unit's table row. */
  row: object | undefined;
  grade: number;
  /** What the player has reached with this hero; undefined if he does not own him. */
  own?: { star: number; lv: number; rank: number };
}

/** Reads a condition with a list of values. The result has one condition for each value. */
function readList(text: string): Condition[] {
  const [type, limit, values = ''] = text.split(':');
  return values.split(',').map((value) => ({ type, limit, value: Number.parseFloat(value) || 0 }));
}

/** Reads a condition. Only the first value of a list counts. */
export const readCondition = (text: string): Condition => readList(text)[0];

/**
 * Reads a rule, such as "country:include:1,2;job:include:2|heronum:gte:3". Conditions joined by "|" must be met by the
 * same unit. Conditions joined by ";", and the values of a list, may be met by different units. With "reverse", a unit
 * that meets all conditions is forbidden.
 */
export function readRules(text: string): Rules {
  const isReverse = text.includes(REVERSE);
  const parts = text.split(';').map((part) => readPart(part, isReverse));
  // "heronum" alone limits the whole team. Joined to conditions, it says how many units must meet them.
  const size = lastCount(parts.filter(({ isSingle }) => isSingle));
  if (!isReverse) return { isReverse, groups: parts.flatMap(groupsOf), size };
  // A unit that meets the conditions of all parts is forbidden.
  const conditions = parts.flatMap((part) => part.conditions);
  const count = lastCount(parts.filter(({ isSingle }) => !isSingle));
  return { isReverse, groups: [{ conditions, count }], size };
}

/** A single condition has a group for each value of its list, because different units may meet them. */
function groupsOf({ isSingle, isEmpty, conditions, count }: Part): Group[] {
  if (isSingle) return conditions.map((condition) => ({ conditions: [condition], count: null }));
  return isEmpty ? [] : [{ conditions, count }];
}

/** A part of a rule between two ";". */
interface Part extends Group {
  /** Whether the part has only one condition, with one value or a list of values. */
  isSingle: boolean;
  isEmpty: boolean;
}

/**
 * Reads a part of a rule: conditions, and the number of units that must meet all of them. For example,
 * "country:include:1|job:include:2|heronum:gte:3" requires at least 3 units of country 1 and job 2.
 */
function readPart(text: string, isReverse: boolean): Part {
  const items = text.split('|').filter((item) => item && item !== REVERSE);
  const isSingle = items.length === 1;
  // A list of values, as in "country:include:1,2", is allowed in a condition that stands alone, and in reverse rules.
  const canHaveLists = isSingle || isReverse;
  const entries = canHaveLists ? items.flatMap(readList) : items.map(readCondition);
  const isCount = ({ type }: Condition) => type === HERO_NUM;
  return {
    isSingle,
    isEmpty: !items.length,
    conditions: entries.filter((entry) => !isCount(entry)),
    count: entries.findLast(isCount) ?? null,
  };
}

const lastCount = (parts: readonly Part[]): Count | null => parts.findLast(({ count }) => count)?.count ?? null;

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
  return column ? Number((row as Record<string, unknown>)[column]) : null;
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
