import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import type { BuffPlayData } from './BuffPlayData';
import type { SkillProcData } from './SkillProcData';
import { doSkillPreEff } from './skillSchedule';
import { judgeScript, skillTargetSelect } from './skillConditions';

// The cast of a skill. `doSkillPre` is what the cast does to its caster, at once. `doSkillPreEff` (in `skillSchedule`)
// only schedules the hits on the targets, which land later (`skillHits`).
//
// Other skills of the units can react to a cast: `controller.skillTrigger…` casts those that wait for an event, such as
// `WHEN_ONPOWER`. A parameter `trigger` has the units that have caused the event to which the skill reacts.

const { UNIT_TYPE_HERO } = BattleConfig;
const { WHEN_NORMAL, WHEN_TIME, WHEN_ONSTART, WHEN_ONNATK, WHEN_ONSKATK, WHEN_ONATK } = BattleSkillConfig;
const { WHEN_ONPOWER, WHEN_AFTERTEAMPOWER, WHEN_ENEMYONPOWER, WHEN_ENEMYONEVERYSEC } = BattleSkillConfig;
const UNLIMITED_CASTS = -1;
/** Condition of skills that are cast again and again after a certain time. */
const PERIODICALLY = 'everysec';
/** Time in ms for which a power skill (a skill that needs full morale) keeps its caster busy. */
const POWER_SKILL_MS =
  BattleConfig.POWER_SKILL_BEGIN + BattleConfig.POWER_SKILL_WAIT_END + BattleConfig.POWER_SKILL_END;

/**
 * Casts a skill: chooses its targets, lets the caster begin its attack (`doSkillPre`), schedules the hits of the
 * skill (`doSkillPreEff`) and counts the cast (`doSkillAfter`). Then schedules the hits of its minor skills, and
 * triggers the skills that react to the cast.
 */
export function doMainSkill(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  trigger: BattleUnitData[] | undefined,
  skill: BattleSkillData,
  cast: SkillProcData,
): void {
  const targets = skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
  doSkillPre(controller, battle, cast, unit, skill, targets);
  if (targets && targets.length > 0) doSkillPreEff(cast, targets, skill);
  // Minor skills can hit the same targets.
  cast.targetList = targets;
  doSkillAfter(battle, unit, skill);
  // Attacks of followers (soldiers that are only shown) have no consequences.
  if (!unit.armyMain) return;

  if (skill.nextSkill) doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);

  // The skills that react to a power skill (a skill that needs full morale): the caster's own ones, those of his side,
  // and those of the enemies.
  if (skill.isPower) {
    controller.skillTrigger(unit, WHEN_ONPOWER);
    controller.skillTriggerUnits(unit.side.aliveUnits, WHEN_AFTERTEAMPOWER, unit, unit);
    if (unit.type === UNIT_TYPE_HERO) controller.skillTriggerMore(!unit.isAtt, WHEN_ENEMYONPOWER, undefined, unit);
  }
  BattleBuffLogic.buffDealWhenDoSkill(controller, battle, unit, skill);
  const isPeriodic = skill.hasJudge(PERIODICALLY);
  if (isPeriodic) controller.skillTriggerMore(!unit.isAtt, WHEN_ENEMYONEVERYSEC, undefined, unit);
}

/** What a cast does to its caster at once: he stands still, his waiting times begin again, and his morale changes. */
export function doSkillPre(
  controller: BattleProcessControler,
  battle: BattleData,
  _cast: SkillProcData,
  unit: BattleUnitData,
  skill: BattleSkillData,
  targets: BattleUnitData[] | undefined,
): void {
  // Casts the caster's skills that react to its own casts. The event of a normal attack also contains its targets.
  const isNormalAttack = skill.when === WHEN_NORMAL;
  if (isNormalAttack) {
    const noTrigger: BattleUnitData[] = [];
    controller.skillTrigger(unit, WHEN_ONNATK, noTrigger, targets);
  } else {
    const isPowerSkill = skill.when === WHEN_TIME && skill.isPower;
    controller.skillTrigger(unit, isPowerSkill ? WHEN_ONSKATK : WHEN_ONATK);
  }

  const isFollower = !unit.armyMain;
  if (isNormalAttack && !isFollower) runDoctorBuffs(controller, battle, unit);
  // The hits of this cast will add up their hit point changes here.
  skill.mainhurt = 0;
  standStillDuringAttack(unit, skill);
  restartWaitingTimes(unit, skill);
  // A power skill uses up all morale. Other skills of heroes give some.
  if (skill.isPower) unit.ptchange(-unit.mp);
  else if (unit.type === UNIT_TYPE_HERO && skill.main) controller.mpchange(BattleConfig.MoralePerAtk, unit);
}

/** Each normal attack of a unit with a `doctor` buff heals its allies. */
function runDoctorBuffs(controller: BattleProcessControler, battle: BattleData, unit: BattleUnitData): void {
  for (const buff of [...(unit.getBuffByKey(BattleBuffConfig.BUFF_DOCTOR) ?? [])]) {
    const play: BuffPlayData[] = [];
    BuffActionScript.doctor(controller, battle, unit, buff, play);
    controller.playBuff(play);
  }
}

/** The caster stands still until its attack movement is over. */
function standStillDuringAttack(unit: BattleUnitData, skill: BattleSkillData): void {
  const hasAttackMovement = skill.skActionData && skill.skActionData.atkCfgArr.length > 0;
  if (!hasAttackMovement || skill.when === WHEN_ONSTART) return;
  // The movement ends at least 100 ms before the next attack.
  const movementMs = Math.min(unit.atkframe * BattleConfig.UNIT_PLAY_FRAME_TIME, unit.atkInterval - 100);
  unit.atknomove = movementMs + (skill.isPower ? POWER_SKILL_MS : 0);
  if (unit.agent) unit.agent.maxSpeed = 0;
}

/** Restarts the time until the unit's next normal attack, and the time until the next cast of this skill. */
function restartWaitingTimes(unit: BattleUnitData, skill: BattleSkillData): void {
  if (skill.when === WHEN_NORMAL) unit.atkTimeCountdown = unit.atkInterval;
  else if (skill.isPower) unit.atkTimeCountdown = unit.atkInterval + POWER_SKILL_MS;
  // `timeCount` is the time since the last cast, `cd` the time until the next one is possible.
  skill.timeCount = 0;
  if (skill.cdTime > 0) skill.cd = skill.cdTime;
}

/** Counts the cast. Some skills can only be cast a certain number of times. */
export function doSkillAfter(_battle: BattleData, unit: BattleUnitData, skill: BattleSkillData): void {
  if (skill.count !== UNLIMITED_CASTS) skill.count -= 1;
  unit.atkNum += 1;
}

/**
 * Schedules the hits of a minor skill, which belongs to the cast of its main skill, and of the minor skill after it.
 */
export function doMinorSkill(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  trigger: BattleUnitData[] | undefined,
  skill: BattleSkillData,
  cast: SkillProcData,
): void {
  // The condition of a power skill is full morale, but the main skill has already used it up.
  const takesPart = skill.isPower || judgeScript(battle, unit, trigger, skill);
  if (takesPart) {
    const targets = skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
    if (targets && targets.length > 0) doSkillPreEff(cast, targets, skill);
  }
  if (skill.nextSkill) doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
}
