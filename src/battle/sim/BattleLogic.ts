import * as battleEnd from './battleEnd';
import * as combatPower from './combatPower';
import * as hpRules from './hpRules';
import * as placement from './placement';
import * as readResult from './readResult';
import * as resultString from './resultString';
import * as targeting from './targeting';

/** Battle rules that do not belong to a single unit, skill or buff. */
export const BattleLogic = {
  ...placement,
  ...targeting,
  ...hpRules,
  ...combatPower,
  ...battleEnd,
  ...resultString,
  ...readResult,
};
