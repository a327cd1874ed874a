// Reads the rules that say which heroes and troop types may join a team. Client and game server share them.
//
// The rule "country:include:1,2;job:include:2|heronum:gte:3", for example, asks for a hero of country 1, one of country
// 2, and three with the job 2. `readRules` splits it into these three groups.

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
