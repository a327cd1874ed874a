import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffData } from './BattleBuffData';
import type { BattleData } from './BattleData';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import { BuffPlayData } from './BuffPlayData';
import { number, whole } from './buffScripts';
import type { TriggerExt } from './types';
import { buffsOf } from './buffLists';
import { deleteBuff, deleteBuffByKey } from './buffRemoval';
import { getBuffByGroup } from './buffQueries';
import { addBuffJudge, isLevelTooHigh } from './buffRefusal';
import { strengthenNewBuff } from './buffStrengthening';

// Adding a buff to a unit. `addBuff` shows the order of the rules: the unit may refuse the buff, strengthen it or pass
// it on to another unit. The buff may replace others, or turn into a stronger one together with them. The skills that
// react to the buff are cast at once, and may change the unit's buffs before the next rule.

/**
 * Adds a buff to the target. `args` are the buff's key, its time and its parameters. Returns the changes to show
 * (also added to `playList`), or undefined if the target does not get the buff.
 */
export function addBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  skill: BattleSkillData | undefined,
  organizer: BattleUnitData,
  target: BattleUnitData,
  valueRate: number,
  args: readonly (string | number)[],
  ext?: TriggerExt,
  playList?: BuffPlayData[],
): BuffPlayData[] | undefined {
  const templateKey = String(args[0]).split('-')[0];
  const template = BattleTemplate.getBuffTempData(templateKey);
  if (!template || !addBuffJudge(organizer, target, templateKey, template)) return undefined;
  if (isLevelTooHigh(organizer, target, templateKey, args)) return undefined;

  const buff = new BattleBuffData();
  buff.initData(String(args[0]), template, args, ext);
  target.buffCount += 1;
  buff.index = target.buffCount;
  buff.organizer = organizer;
  buff.skill = skill;
  buff.valueAddRate = valueRate;
  strengthenNewBuff(buff, target);

  // The unit that protects the target with a `transbuff` buff may get the new buff instead.
  const transfer = buffsOf(target, BattleBuffConfig.BUFF_TRANSBUFF)[0];
  const holder = transfer && transbuff(transfer, buff) ? transfer.organizer : target;
  controller.skillTrigger(holder, BattleSkillConfig.WHEN_ONBUFF, undefined, { key: templateKey });

  const play = playList ?? [];
  makeRoomFor(controller, battle, holder, buff, play);
  // The number of buffs with the same key that the holder has now.
  const stackSize = holder.addBuff(buff)?.length ?? 0;
  if (BattleLog.OPEN)
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BUFF_LOGIC, ['add', buff.name, buff.key, holder.name, buff.time]);
  if (turnIntoNextBuff(controller, battle, holder, buff, stackSize, play)) return play;
  if (castMarkSkill(controller, battle, holder, buff, stackSize, play)) return play;

  play.push(BuffPlayData.create(holder.index, BattleBuffConfig.BUFF_PLAY_ADD, buff));
  BuffActionScript.doScript(buff.addfunc, controller, battle, holder, buff, play);
  controller.skillTriggerMore(!holder.isAtt, BattleSkillConfig.WHEN_ENEMYINBUFF, undefined, holder, buff);
  controller.skillTriggerMore(holder.isAtt, BattleSkillConfig.WHEN_TEAMINBUFF, holder, holder, buff);
  // Connect skills of other heroes react to this buff at the end of the step.
  if (!BattleTemplate.isNull(buff.onbuffobject)) controller.addFallBuff(holder, buff);
  return play;
}

/**
 * Removes the buff that a new buff replaces: the buff of the same group, or, if the holder already has `max` buffs with
 * this key, the oldest of them.
 */
function makeRoomFor(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
): void {
  const { BUFF_OVER, REMOVE_TYPE_COVER, REMOVE_TYPE_MAXLEVEL } = BattleBuffConfig;
  const { organizer } = buff;
  const isOnlyOneOfItsGroup = Number(buff.func) === BUFF_OVER;
  if (isOnlyOneOfItsGroup) {
    const replaced = getBuffByGroup(holder, buff.group);
    if (replaced) deleteBuff(controller, battle, holder, replaced, play, REMOVE_TYPE_COVER, organizer);
    return;
  }
  const stack = buffsOf(holder, buff.key);
  const isFull = buff.max > 0 && stack.length >= buff.max;
  if (isFull) deleteBuff(controller, battle, holder, stack[0], play, REMOVE_TYPE_MAXLEVEL, organizer);
}

/**
 * Replaces a number of equal buffs by a stronger one: a unit that has been chilled three times is frozen. The buff
 * table says how many buffs are needed (`count` in `turnfunc`) and what replaces them (`turnbuff`). Returns whether
 * there were enough.
 */
function turnIntoNextBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  stackSize: number,
  play: BuffPlayData[],
): boolean {
  const hasEnough = buff.turnfuncMap && Number(buff.turnfuncMap.count) <= stackSize;
  if (!hasEnough) return false;
  const { organizer, skill, key } = buff;
  const { REMOVE_TYPE_TURN } = BattleBuffConfig;
  play.push(...deleteBuffByKey(controller, battle, holder, key, REMOVE_TYPE_TURN, organizer));
  const strongerBuff = buff.turnbuffArr?.[0];
  if (strongerBuff) {
    // The entry is, for example, "ice" and its time of two seconds. Some buffs have no time.
    const keyAndTime = [strongerBuff].flat();
    const valueRate = 1;
    addBuff(controller, battle, skill, organizer, holder, valueRate, keyAndTime, undefined, play);
  }
  return true;
}

/**
 * Some skills mark their target with `markadd` buffs. When a unit has collected enough marks, all of them are removed,
 * and the unit that has set the last mark casts another skill on it. Returns whether this has happened.
 */
function castMarkSkill(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  collectedMarks: number,
  play: BuffPlayData[],
): boolean {
  const { BUFF_MARKADD, REMOVE_TYPE_TURN } = BattleBuffConfig;
  const isMark = buff.tempkey === BUFF_MARKADD;
  if (!isMark) return false;
  const { organizer, key, params } = buff;
  const [neededMarks, skillId] = params;
  if (collectedMarks < number(neededMarks)) return false;
  play.push(...deleteBuffByKey(controller, battle, holder, key, REMOVE_TYPE_TURN, organizer));
  const skill = organizer.getSkillById(number(skillId));
  if (skill) controller.skillTriggerOne(organizer, skill, [holder]);
  return true;
}

/**
 * Whether a new buff moves from its target to the unit that protects the target with a `transbuff` buff. The parameters
 * of `transbuff` say which buffs it takes over: good or bad ones or both, and their key or "all". The unit that has
 * cast the new buff must still be alive.
 */
function transbuff(transfer: BattleBuffData, buff: BattleBuffData): boolean {
  const canMove = String(buff.iscopy) !== '0';
  if (!canMove) return false;
  const [harm, key] = transfer.params;
  const takesHarm = whole(harm) === BattleBuffConfig.BUFF_EFFECT_ALL || whole(harm) === buff.isHarm;
  const takesKey = key === 'all' || key === buff.key;
  return takesHarm && takesKey && buff.organizer.alive;
}
