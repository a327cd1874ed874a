import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import { BuffPlayData } from './BuffPlayData';
import { copyOfBuffs } from './buffLists';

// Removing buffs from a unit, by skills, hits or new buffs. The skills that react to the loss run at once.

/** Value of `isremove` in the buff table: skills that remove buffs do not remove this one. */
const SAFE_FROM_SKILLS = 2;
/** Value used instead of a number of buffs to remove: removes all of them. */
const REMOVE_ALL = 99;

/**
 * Removes a buff, ends its effect, and casts the skills that react to lost buffs. `cause` is one of the
 * `REMOVE_TYPE_…` constants. `remover` is the unit whose skill or hit has removed the buff.
 */
export function deleteBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
  cause: number,
  remover?: BattleUnitData,
): void {
  const { REMOVE_TYPE_TIME, REMOVE_TYPE_ACTION, BUFF_CHANGEHPCOUNT } = BattleBuffConfig;
  const isProtected = cause === REMOVE_TYPE_ACTION && Number(buff.isremove) === SAFE_FROM_SKILLS;
  if (isProtected) return;
  holder.delBuff(buff);
  if (BattleLog.OPEN)
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BUFF_LOGIC, ['remove', buff.name, buff.key, holder.name, cause]);
  const hasRunOut = cause === REMOVE_TYPE_TIME;
  // `changehpcount` heals its holder at its end, but only if its time has run out.
  const isHealLost = buff.key === BUFF_CHANGEHPCOUNT && !hasRunOut;
  if (!isHealLost) BuffActionScript.doScript(buff.delfunc, controller, battle, holder, buff, play);
  play.push(BuffPlayData.create(holder.index, BattleBuffConfig.BUFF_PLAY_DEL, buff));
  letUnitsReact(controller, battle, holder, buff, cause, remover);
}

/** Removes all buffs with this key from a unit. Returns the changes to show. */
export function deleteBuffByKey(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  key: string,
  cause: number,
  remover?: BattleUnitData,
): BuffPlayData[] {
  const play: BuffPlayData[] = [];
  for (const buff of copyOfBuffs(holder, key)) deleteBuff(controller, battle, holder, buff, play, cause, remover);
  return play;
}

/**
 * A skill removes up to `count` buffs from a unit, or all of them for `REMOVE_ALL`. `effect` is `BUFF_EFFECT_GOOD`,
 * `BUFF_EFFECT_BAD` or `BUFF_EFFECT_ALL`. `keys` is the key of the buffs, a list of keys, or "all". Returns the changes
 * to show.
 */
export function actionRemoveBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  effect: number,
  keys: string | string[],
  count: number,
  remover: BattleUnitData,
  cause: number,
): BuffPlayData[] {
  const play: BuffPlayData[] = [];
  // All buffs are chosen before the first one is removed: a removal can cast skills that change the lists.
  for (const buff of chooseBuffs(holder, effect, keys, count))
    deleteBuff(controller, battle, holder, buff, play, cause, remover);
  return play;
}

/**
 * Casts the skills that react to a lost buff: first those of the holder, then those of the unit that has taken the buff
 * from him, then those of his enemies. Last, some heroes leap at an enemy when the mirage that has protected them
 * fades.
 */
function letUnitsReact(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  cause: number,
  remover: BattleUnitData | undefined,
): void {
  const { REMOVE_TYPE_ACTION, REMOVE_TYPE_SHILD_ATK, BUFF_SHIELD_FLASHMOVE } = BattleBuffConfig;
  controller.skillTrigger(holder, BattleSkillConfig.WHEN_SELFOUTBUFF, holder, buff);
  const isRemovedBySkill = cause === REMOVE_TYPE_ACTION;
  const isShieldBrokenByHit = cause === REMOVE_TYPE_SHILD_ATK;
  const isTakenByUnit = isRemovedBySkill || isShieldBrokenByHit;
  if (isTakenByUnit) controller.skillTrigger(remover, BattleSkillConfig.WHEN_ATKTARGETLOSTBUFF, holder, buff);
  letEnemiesReact(controller, battle, holder, buff, isRemovedBySkill);
  const isMirage = buff.key === BUFF_SHIELD_FLASHMOVE;
  if (isMirage) controller.skillTrigger(holder, BattleSkillConfig.WHEN_ONSHIELD_FLASHBACK, holder, buff);
}

/**
 * Casts the skills with which the holder's enemies react to a buff that he has lost. Some react only if a skill has
 * removed it (`WHEN_ENEMYISREMOVE`). Heroes also have skills that react to every loss (`WHEN_OUTBUFF`).
 */
function letEnemiesReact(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  isRemovedBySkill: boolean,
): void {
  const { WHEN_OUTBUFF, WHEN_ENEMYISREMOVE } = BattleSkillConfig;
  const enemies = battle.getBaseData(!holder.isAtt);
  // Most sides have no such skills: skips the loop over their units.
  if (!enemies.skillKinds.has(WHEN_OUTBUFF) && !enemies.skillKinds.has(WHEN_ENEMYISREMOVE)) return;
  for (const enemy of enemies.aliveUnits) {
    // A reaction of another unit may have killed this one.
    if (!enemy.alive) continue;
    if (isRemovedBySkill) controller.skillTrigger(enemy, WHEN_ENEMYISREMOVE, holder, buff);
    const isHero = enemy.type === BattleConfig.UNIT_TYPE_HERO;
    if (isHero) controller.skillTrigger(enemy, WHEN_OUTBUFF, holder, buff);
  }
}

/** The first `count` buffs of a unit with the right effect and key, or all of them for `REMOVE_ALL`. */
function chooseBuffs(
  holder: BattleUnitData,
  wantedEffect: number,
  keys: string | string[],
  count: number,
): BattleBuffData[] {
  const chosen: BattleBuffData[] = [];
  const choosesAll = count >= REMOVE_ALL;
  for (const [key, buffs] of holder.getBuffTotalList()) {
    const hasRightKey = keys === 'all' || keys.includes(key);
    if (!hasRightKey) continue;
    for (const buff of buffs) {
      const { isHarm: effect } = buff;
      const hasRightEffect = wantedEffect === BattleBuffConfig.BUFF_EFFECT_ALL || effect === wantedEffect;
      if (!hasRightEffect) continue;
      chosen.push(buff);
      if (!choosesAll && chosen.length >= count) return chosen;
    }
  }
  return chosen;
}
