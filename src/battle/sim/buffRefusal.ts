import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleConfig } from './BattleConfig';
import type { BattleUnitData } from './BattleUnitData';
import { offsetbuff } from './openRules/scripts';
import { ReviveState } from './states';
import type { TableRow } from './types';
import { buffsOf } from './buffLists';
import { nocontrolJudge } from './buffQueries';

// Whether a unit can get a buff.

/** Value used instead of the keys that a `nobuf` buff refuses: refuses every new buff. */
const ALL_KEYS = '-1';

/**
 * Whether the target can get a buff with this key. Bosses get no buffs from their enemies. A frozen unit (`ice`) gets
 * no buffs at all. Other buffs of the target keep certain kinds of buffs away.
 */
export function addBuffJudge(
  organizer: BattleUnitData,
  target: BattleUnitData,
  key: string,
  template: TableRow<'Buff'>,
): boolean {
  const isDeadForGood = !target.alive && target.reviveState === ReviveState.NONE;
  if (isDeadForGood) return false;
  const isEnemy = organizer.isAtt !== target.isAtt;
  if (isEnemy && target.profession === BattleConfig.PRO_BOSS) return false;
  if (target.isHadBuffByKey(BattleBuffConfig.BUFF_ICE)) return false;
  if (refusesKey(target, key)) return false;
  const isControlBuff = BattleBuffConfig.CONTROL_BUFF.includes(key);
  if (isControlBuff && resistsControl(target)) return false;
  const isShield = template.handletime === 'shield';
  if (isShield && target.isHadBuffByKey(BattleBuffConfig.BUFF_BAN_SHIELD)) return false;
  // Called last, because each of these buffs can prevent only a number of buffs, and counts them.
  return buffsOf(target, BattleBuffConfig.BUFF_OFFSETBUFF).every((buff) => offsetbuff(target, buff, key));
}

/**
 * Whether the target's level is too high for the buff. Only `nopower` and `norecover` have such a limit: their first
 * parameter is the greatest distance to the caster's level.
 */
export function isLevelTooHigh(
  organizer: BattleUnitData,
  target: BattleUnitData,
  key: string,
  args: readonly (string | number)[],
): boolean {
  if (key !== BattleBuffConfig.BUFF_NOPOWER && key !== BattleBuffConfig.BUFF_NORECOVER) return false;
  return target.lv - organizer.lv > Number.parseInt(String(args[2]), 10);
}

/** Whether a buff of the target keeps buffs with this key away: "key|key", or all of them. */
function refusesKey(target: BattleUnitData, key: string): boolean {
  for (const refusal of buffsOf(target, BattleBuffConfig.BUFF_NOBUF)) {
    const refusedKeys = String(refusal.params[0]);
    if (refusedKeys === ALL_KEYS || refusedKeys.split('|').includes(key)) return true;
  }
  return false;
}

/**
 * Whether the target cannot be stunned, silenced or the like. Some buffs resist only a number of times, of which this
 * uses up one.
 */
const resistsControl = (target: BattleUnitData): boolean =>
  target.isHadBuffByKey(BattleBuffConfig.BUFF_NO_CONTROL) || nocontrolJudge(target);
