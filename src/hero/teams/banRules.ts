/** Which heroes and troop types a rule admits; the game server keeps these rules too. */

const OWNED: Record<string, 'star' | 'lv' | 'rank'> = { herostar: 'star', herolv: 'lv', heroclass: 'rank' };
const HERO_NUM = 'heronum';
const REVERSE = 'reverse';

/** "gte" 2, for instance. */
export interface Count {
  limit: string;
  value: number;
}

/** "country:include:1" and the like. */
export interface Condition extends Count {
  type: string;
}

/** Conditions that one unit must meet together, and how many such units a team needs. */
export interface Group {
  conditions: Condition[];
  count: Count | null;
}

export interface Rules {
  /** The group names whom it bars. */
  isReverse: boolean;
  groups: Group[];
  /** How many units the whole team may have. */
  size: Count | null;
}

export interface Judged {
  /** His row of the table. */
  row: object | undefined;
  grade: number;
  /** How far the player has brought him, if he has him. */
  own?: { star: number; lv: number; rank: number };
}

/** One condition for each value of a list. */
function readList(text: string): Condition[] {
  const [type, limit, values = ''] = text.split(':');
  return values.split(',').map((value) => ({ type, limit, value: Number.parseFloat(value) || 0 }));
}

/** Of a list the first value counts. */
export const readCondition = (text: string): Condition => readList(text)[0];

/**
 * Conditions joined by "|" ask for one unit that meets them all; those joined by ";", and the values of a list, may be met by several.
 * With "reverse" all of them together name who is barred.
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

/** Whether some condition asks for a unit; else the group only bars some. A group that asks wants one such unit, unless it says how many. */
export const asks = (conditions: readonly Condition[]): boolean => conditions.some(({ limit }) => limit !== 'exclude');
export const ONE: Count = { limit: 'gte', value: 1 };

/** Empty when a unit meets a group, else the limit of the first condition that it fails, "include" last. Only "exclude" bars it. */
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

/** `exact` asks for the very grade instead of at least that. */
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
    const wanted = count ?? (asks(conditions) ? ONE : null);
    return !wanted || compare(asks(conditions) ? failures.filter((limit) => !limit).length : 0, wanted);
  });
}
