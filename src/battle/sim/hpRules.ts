import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const When = BattleSkillConfig;

/**
 * Changes hit points by all the rules: corrections of the amount, skills that prevent death, statistics, buffs, and the
 * events of damage, healing, death and kill. All skills of one event run before the next event. Returns the applied
 * change.
 */
export function hpchange(
  controller: BattleProcessControler,
  battle: BattleData,
  target: BattleUnitData,
  organizer: BattleUnitData,
  skill: BattleSkillData | undefined,
  amount: number,
  atLeastOne = false,
): number {
  if (target.type !== UNIT_TYPE_HERO && target.type !== UNIT_TYPE_SOLDIER) return 0;
  const wasAlive = target.alive;
  // Adding 0 turns -0 into 0.
  let value = Math.round(amount) + 0;
  if (BattleLog.OPEN)
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BATTLE_SKILL, [organizer.name, target.name, skill?.name, value]);
  const isProtected = target.reviveNoHurtTime > 0;
  if (value < 0 && isProtected) return 0;

  value = correctedAmount(battle, target, organizer, value);
  if (atLeastOne && value === 0) value = 1;
  const isMoreThanTargetHas = target.hp + value < 0;
  if (isMoreThanTargetHas && isSavedFromDeath(controller, target)) value = 1 - target.hp;

  const applied = hpchangePure(battle, target, organizer, value, skill);
  BattleBuffLogic.buffDealWhenRealHpChange(controller, battle, target, organizer, applied);
  const isHealedBeyondMaximum = value > 0 && value > applied;
  if (isHealedBeyondMaximum) BattleBuffLogic.buffDealWhenOverHp(controller, battle, target, value - applied);

  if (value < 0) raiseDamageEvents(controller, target, organizer, skill, value);
  else if (value > 0) controller.skillTrigger(target, When.WHEN_ONRECOVE, organizer, value);

  if (wasAlive && !target.alive) {
    BattleBuffLogic.buffDealWhenDie(controller, battle, target);
    // Skills that react to its buffs may have revived the target.
    if (!target.alive) die(controller, battle, target, organizer);
  }
  return applied;
}

/**
 * Multiplies damage by an enemy by the factors for his side's fatigue and combat power, and healing by the factor of
 * the battle type.
 */
function correctedAmount(battle: BattleData, target: BattleUnitData, organizer: BattleUnitData, value: number): number {
  if (value > 0) return Math.ceil(value * battle.hpAddCoef);
  if (!(value < 0) || organizer.isAtt === target.isAtt) return value;
  const { dmgRate, power_correct: powerCorrect } = organizer.side;
  if (BattleLog.OPEN)
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BATTLE_SKILL, ['疲劳度', dmgRate, '战力克制', powerCorrect]);
  return Math.ceil(((value * dmgRate) / 10000) * powerCorrect) + 0;
}

/**
 * Casts the skills that prevent the target's death: its own, or else those of its side. Returns whether any skill was
 * cast.
 */
function isSavedFromDeath(controller: BattleProcessControler, target: BattleUnitData): boolean {
  return (
    controller.skillTrigger(target, When.WHEN_NODIE).length > 0 ||
    controller.skillTriggerMore(target.isAtt, When.WHEN_TEAMNODIE, target, target).length > 0
  );
}

/**
 * Casts the skills that react to damage: those of the target, then those of its side. Some react only to the damage of
 * a power skill or of a normal attack, the last ones to any damage.
 */
function raiseDamageEvents(
  controller: BattleProcessControler,
  target: BattleUnitData,
  organizer: BattleUnitData,
  skill: BattleSkillData | undefined,
  value: number,
): void {
  const { isAtt } = target;
  if (skill?.isPower) {
    controller.skillTrigger(target, When.WHEN_ONHURT_SK, organizer, value);
    controller.skillTriggerMore(isAtt, When.WHEN_TEAMSUFFERPOWER, target, target, { organizer });
  } else if (skill?.when === When.WHEN_NORMAL) {
    controller.skillTrigger(target, When.WHEN_ONHURT_NORMAL, organizer, value);
    controller.skillTriggerMore(isAtt, When.WHEN_TEAMSUFFERATK, target, target, { organizer });
    // Number of normal attacks that have hit the target.
    target.hitNorNum += 1;
  }
  // `hitUnitNum` is the number of different units that have damaged the target.
  if (!target.hitUnitMap.has(organizer.index)) {
    target.hitUnitMap.add(organizer.index);
    target.hitUnitNum += 1;
  }
  controller.skillTrigger(target, When.WHEN_ONHURT, organizer, value);
  controller.skillTriggerMore(isAtt, When.WHEN_TEAMONHURT, target, target, { organizer });
}

/**
 * Casts the skills that react to a death: those of both sides, of the dead unit, of its hero or soldiers, and of the
 * unit that has killed it (`organizer`).
 */
function die(
  controller: BattleProcessControler,
  battle: BattleData,
  dead: BattleUnitData,
  organizer: BattleUnitData | undefined,
): void {
  const side = dead.isAtt;
  if (dead.type === UNIT_TYPE_HERO) controller.skillTriggerMore(side, When.WHEN_ONETEAMHERODEAD, dead, dead);
  else controller.skillTriggerMore(side, When.WHEN_ONETEAMARMYDEAD, dead, dead);
  controller.skillTriggerMore(side, When.WHEN_ONTEAMDEAD, dead, dead);
  controller.skillTriggerMore(!side, When.WHEN_ONENEMYDEAD, undefined, dead);
  controller.skillTriggerMore(!side, When.WHEN_DEAD_INBUFF, undefined, dead);
  // The weapons have reacted above already and react a second time. Do not correct this: battle results depend on it.
  controller.skillTrigger(battle.getBaseData(side).weapon, When.WHEN_ONTEAMDEAD);
  controller.skillTrigger(battle.getBaseData(!side).weapon, When.WHEN_ONENEMYDEAD);
  controller.skillTrigger(dead, When.WHEN_ONDIE);
  if (dead.type === UNIT_TYPE_HERO && dead.bindArmy?.alive)
    controller.skillTrigger(dead.bindArmy, When.WHEN_MYHERODEAD);
  if (dead.type === UNIT_TYPE_SOLDIER && dead.bingHero?.alive)
    controller.skillTrigger(dead.bingHero, When.WHEN_MYARMYDEAD);
  if (organizer) {
    controller.skillTrigger(organizer, When.WHEN_ONKILL, dead);
    controller.skillTriggerMore(organizer.isAtt, When.WHEN_TEAMONKILL, organizer, dead);
  }
  battle.refreshAliveUnits();
}

/** Changes hit points and statistics without events. Damage and healing by summoned units count for their summoners. */
export function hpchangePure(
  battle: BattleData,
  target: BattleUnitData,
  organizer: BattleUnitData,
  value: number,
  skill: BattleSkillData | undefined,
): number {
  const applied = target.hpchange(value);
  if (!target.isSummon) target.side.hpTotal += applied;
  const author = summonerOf(battle, organizer);
  if (applied > 0) {
    author.totalAddHpNum += applied;
    if (skill) skill.totalAddHpNum += applied;
  } else if (applied < 0) {
    summonerOf(battle, target).totalSufferHurtNum -= applied;
    author.totaldmg -= applied;
    if (skill) skill.totaldmg -= applied;
    author.side.hurtSec -= applied;
  }
  return applied;
}

function summonerOf(battle: BattleData, unit: BattleUnitData): BattleUnitData {
  return unit.isSummon ? (battle.getUnitData(unit.summonerIndex) ?? unit) : unit;
}

export function mpchange(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  value: number,
): number {
  return BattleBuffLogic.buffDealWhenMpChange(controller, battle, unit, value);
}

export function getPower(units: readonly BattleUnitData[]): number {
  let power = 0;
  for (const unit of units) if (unit.alive) power += unit.power || 0;
  return power;
}

/**
 * Sets `power_correct`, the factor for all damage that a side deals. The side with more combat power gets a factor
 * above 1. In some battles (`limitif`), the factor of computer players stays 1.
 */
export function calPowerCorrect(battle: BattleData): void {
  const { atkBaseNow, defBaseNow } = battle;
  const atkPower = getPower(atkBaseNow.aliveUnits);
  const defPower = getPower(defBaseNow.aliveUnits);
  const { POWER_CORRECT, POWER_CORRECT_MAX } = BattleConfig;
  if (!atkBaseNow.limitif)
    atkBaseNow.power_correct = BattleFormula.getPowerCorrect(atkPower, defPower, POWER_CORRECT, POWER_CORRECT_MAX);
  if (!defBaseNow.limitif)
    defBaseNow.power_correct = BattleFormula.getPowerCorrect(defPower, atkPower, POWER_CORRECT, POWER_CORRECT_MAX);
}
