import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import { number, whole } from './buffScripts';
import { buffsOf } from './buffLists';

// Finds the buffs that strengthen a new one: those of its caster, and those of its target.

const { propchange } = BattleFormula;

/** Raises the parameters and the time of a new buff by buffs of its caster and its target. */
export function strengthenNewBuff(buff: BattleBuffData, target: BattleUnitData): void {
  for (const strengthening of buffsOf(buff.organizer, BattleBuffConfig.BUFF_STR_BUFF)) strbuff(strengthening, buff);
  for (const strengthening of buffsOf(target, BattleBuffConfig.BUFF_STRBUFF_ONBUFF))
    strbuff_onbuff(strengthening, buff);
  buff.time += Math.floor(propchange(buff.time, buff.timeAddRate, buff.timeAdd));
}

/** Strengthens a new buff if its key is in the first parameter of `strengthening`, "key|key". */
function strbuff(strengthening: BattleBuffData, buff: BattleBuffData): void {
  const keys = String(strengthening.params[0]).split('|');
  if (keys.includes(buff.key)) raiseParameter(strengthening, buff);
}

/** Strengthens a new buff if its key is the first parameter of `strengthening`. */
function strbuff_onbuff(strengthening: BattleBuffData, buff: BattleBuffData): void {
  if (String(strengthening.params[0]) === buff.key) raiseParameter(strengthening, buff);
}

/** Raises one parameter of a new buff. `strengthening` has the number of this parameter, from 1, and how it changes. */
function raiseParameter(strengthening: BattleBuffData, buff: BattleBuffData): void {
  const [, numberOfParameter, rate, add] = strengthening.params;
  const index = whole(numberOfParameter) - 1;
  if (index in buff.params) buff.params[index] = propchange(number(buff.params[index]), number(rate), number(add));
}
