import * as hpRules from './hpRules';
import * as placement from './placement';
import * as resultString from './resultString';
import * as targeting from './targeting';

/** The rules of a battle that belong to no single unit, skill or buff. */
export const BattleLogic = { ...placement, ...targeting, ...hpRules, ...resultString };
