import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';

// Rules for hit points and morale. `hpchange` runs all rules when a unit loses or gains hit points: it
// corrects the amount, applies it with `hpchangePure`, and casts the skills that react.

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
const When = BattleSkillConfig;

/**
 * Changes hit points by all the rules: corrections of the amount, skills that prevent death, statistics, buffs, and the
 * events of damage, healing, death and kill. `organizer` is the unit that causes the change. Returns the change that
 * was applied.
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
  const wanted = Math.round(amount);
  if (BattleLog.OPEN)
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BATTLE_SKILL, [organizer.name, target.name, skill?.name, wanted]);
  const isProtected = target.reviveNoHurtTime > 0;
  if (wanted < 0 && isProtected) return 0;

  let change = correctedAmount(battle, target, organizer, wanted);
  // A unit that is revived gets at least one hit point.
  if (atLeastOne && change === 0) change = 1;
  // A skill of the target can prevent its death.
  change = survivableChange(controller, target, change);
  // Hit points stay between 0 and the maximum, so `applied` can be less than `change`. Skills that react to damage or
  // healing get the whole `change`.
  const applied = hpchangePure(battle, target, organizer, change, skill);
  BattleBuffLogic.buffDealWhenRealHpChange(controller, battle, target, organizer, applied);
  const isHealedBeyondMaximum = change > 0 && change > applied;
  if (isHealedBeyondMaximum) BattleBuffLogic.buffDealWhenOverHp(controller, battle, target, change - applied);

  if (change < 0) raiseDamageEvents(controller, target, organizer, skill, change);
  else if (change > 0) controller.skillTrigger(target, When.WHEN_ONRECOVE, organizer, change);
  const hasDied = wasAlive && !target.alive;
  if (hasDied) die(controller, battle, target, organizer);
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
  return Math.ceil(((value * dmgRate) / 10000) * powerCorrect);
}

/** If a skill prevents the target's death, limits the change so that the target keeps one hit point. */
function survivableChange(controller: BattleProcessControler, target: BattleUnitData, change: number): number {
  const isMoreThanTargetHas = target.hp + change < 0;
  if (!isMoreThanTargetHas) return change;
  // The skills of its side are cast only if the target has no such skill itself.
  const isSaved =
    controller.skillTrigger(target, When.WHEN_NODIE).length > 0 ||
    controller.skillTriggerMore(target.isAtt, When.WHEN_TEAMNODIE, target, target).length > 0;
  return isSaved ? 1 - target.hp : change;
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
  const castReactions = (ownEvent: string, teamEvent: string) => {
    controller.skillTrigger(target, ownEvent, organizer, value);
    controller.skillTriggerMore(target.isAtt, teamEvent, target, target, { organizer });
  };
  const isNormalAttack = skill?.when === When.WHEN_NORMAL;
  if (skill?.isPower) castReactions(When.WHEN_ONHURT_SK, When.WHEN_TEAMSUFFERPOWER);
  else if (isNormalAttack) {
    castReactions(When.WHEN_ONHURT_NORMAL, When.WHEN_TEAMSUFFERATK);
    // Number of normal attacks that have hit the target.
    target.hitNorNum += 1;
  }
  // Number of different units that have damaged the target.
  target.hitUnitNum = target.hitUnitMap.add(organizer.index).size;
  castReactions(When.WHEN_ONHURT, When.WHEN_TEAMONHURT);
}

/** Called when a unit has died: runs its buffs for this case, then casts the skills that react to a death. */
function die(
  controller: BattleProcessControler,
  battle: BattleData,
  dead: BattleUnitData,
  killer: BattleUnitData | undefined,
): void {
  BattleBuffLogic.buffDealWhenDie(controller, battle, dead);
  const wasRevivedAtOnce = dead.alive;
  if (wasRevivedAtOnce) return;

  const isHero = dead.type === UNIT_TYPE_HERO;
  const notifyOtherAllies = (event: string) => controller.skillTriggerMore(dead.isAtt, event, dead, dead);
  const notifyEnemies = (event: string) => controller.skillTriggerMore(!dead.isAtt, event, undefined, dead);
  notifyOtherAllies(isHero ? When.WHEN_ONETEAMHERODEAD : When.WHEN_ONETEAMARMYDEAD);
  notifyOtherAllies(When.WHEN_ONTEAMDEAD);
  notifyEnemies(When.WHEN_ONENEMYDEAD);
  notifyEnemies(When.WHEN_DEAD_INBUFF);
  // The weapons of both sides have been notified with the other units, and react a second time here. Do not correct
  // this: battle results depend on it.
  controller.skillTrigger(battle.getBaseData(dead.isAtt).weapon, When.WHEN_ONTEAMDEAD);
  controller.skillTrigger(battle.getBaseData(!dead.isAtt).weapon, When.WHEN_ONENEMYDEAD);

  controller.skillTrigger(dead, When.WHEN_ONDIE);
  if (isHero && dead.bindArmy?.alive) controller.skillTrigger(dead.bindArmy, When.WHEN_MYHERODEAD);
  if (!isHero && dead.bingHero?.alive) controller.skillTrigger(dead.bingHero, When.WHEN_MYARMYDEAD);
  if (killer) {
    controller.skillTrigger(killer, When.WHEN_ONKILL, dead);
    controller.skillTriggerMore(killer.isAtt, When.WHEN_TEAMONKILL, killer, dead);
  }
  battle.refreshAliveUnits();
}

/**
 * Changes hit points and adds the change to the statistics. No skills react to it. Damage and healing by summoned units
 * count for their summoners.
 */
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
    const damage = -applied;
    summonerOf(battle, target).totalSufferHurtNum += damage;
    author.totaldmg += damage;
    if (skill) skill.totaldmg += damage;
    // Damage of the side in the current second, for the developers' log.
    author.side.hurtSec += damage;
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
