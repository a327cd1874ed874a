/** Rules that say which heroes and troop types may join a team. Client and game server share them. */

const OWNED: Record<string, 'star' | 'lv' | 'rank'> = { herostar: 'star', herolv: 'lv', heroclass: 'rank' };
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
 * Reads a rule. Conditions joined by "|" must be met by the same unit. Conditions joined by ";", and the values of a
 * list, may be met by different units. With "reverse", a unit that meets all conditions is forbidden.
 */
export function readRules(text: string): Rules {
  const isReverse = text.includes(REVERSE);
  const barred: Group = { conditions: [], count: null };
  const rules: Rules = { isReverse, groups: isReverse ? [barred] : [], size: null };
  for (const part of text.split(';')) {
    const items = part.split('|').filter((item) => item && item !== REVERSE);
    const isAlone = items.length === 1;
    const read = isAlone || isReverse ? items.flatMap(readList) : items.map(readCondition);
    const conditions = read.filter(({ type }) => type !== HERO_NUM);
    const count = read.filter(({ type }) => type === HERO_NUM).at(-1) ?? null;
    if (isAlone) rules.size = count ?? rules.size;
    if (isReverse) {
      barred.conditions.push(...conditions);
      if (!isAlone) barred.count = count ?? barred.count;
    } else if (isAlone) rules.groups.push(...conditions.map((one) => ({ conditions: [one], count: null })));
    else if (items.length) rules.groups.push({ conditions, count });
  }
  return rules;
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

/** Whether a unit meets a condition. `exact` requires exactly the grade of the condition, not at least this grade. */
export function meets({ row, grade, own }: Judged, condition: Condition, exact = false): boolean {
  const { type, limit, value } = condition;
  if (type in OWNED) return !!own && compare(own[OWNED[type]], condition);
  if (!row || (limit !== 'include' && limit !== 'exclude')) return false;
  const wanted = limit === 'include';
  switch (type) {
    case 'country':
    case 'job':
    case 'sex':
    case 'quality':
      return (Number((row as Record<string, unknown>)[type]) === value) === wanted;
    case 'potential':
      return wanted ? (exact ? grade === value : grade >= value) : grade !== value;
    case 'hero':
    case 'army':
      return (Number((row as { id?: unknown }).id) === value) === wanted;
    default:
      return false;
  }
}

/** Whether a whole team keeps a rule. */
export function admits(text: string, team: readonly Judged[]): boolean {
  const { isReverse, groups, size } = readRules(text);
  if (size && !compare(team.length, size)) return false;
  return groups.every(({ conditions, count }) => {
    if (isReverse) {
      const isBarred = (unit: Judged) => !!conditions.length && conditions.every((one) => meets(unit, one, true));
      return !team.some(isBarred) && (!count || compare(team.length, count));
    }
    const failures = team.map((unit) => failedLimit(conditions, (one) => meets(unit, one)));
    if (failures.includes('exclude')) return false;
    const wanted = count ?? (requiresUnits(conditions) ? AT_LEAST_ONE : null);
    return !wanted || compare(requiresUnits(conditions) ? failures.filter((limit) => !limit).length : 0, wanted);
  });
}
