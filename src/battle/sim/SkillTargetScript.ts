import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillProcData } from './SkillProcData';
import { type Selector, selectors } from './targetSelectors';
import type { Param } from './types';

const Skill = BattleSkillConfig;
type Units = BattleUnitData[];

/** Targets that the state of the battle determines. See `specialTargets`. */
const SPECIAL_KINDS = new Set<string>([
  Skill.TARGET_TRIGGER,
  Skill.TARGET_SELF,
  Skill.TARGET_ATKTARGET,
  Skill.TARGET_ATTACKER,
  Skill.TARGET_MYHERO,
  Skill.TARGET_MYARMY,
  Skill.TARGET_ALIKETARGET,
]);

/**
 * Selects the targets of a skill. The column `object` of the skill table names the kind of targets: a special kind,
 * such as the caster itself, or one of the `selectors`, which search among all units.
 */
export class SkillTargetScript {
  static readonly selectors: ReadonlyMap<string, Selector> = new Map(Object.entries(selectors));
  static readonly specialKinds: ReadonlySet<string> = SPECIAL_KINDS;

  /**
   * Selects the targets of a skill in up to three stages. `object` selects them, and `object2` selects some of these.
   * If none are left, `postobj` selects others among all units. Undefined means that the cast has no targets.
   */
  static selectTarget(
    cast: SkillProcData,
    battle: BattleData,
    skill: BattleSkillData,
    caster: BattleUnitData,
    target: BattleUnitData | undefined,
  ): Units | undefined {
    // Special kinds of targets, such as the caster itself, are not searched among all units. `postobj` finds no others
    // then.
    const isSpecial = SPECIAL_KINDS.has(skill.object);
    const candidates = isSpecial ? [] : battle.mainUnits.filter((unit) => isPossibleTarget(unit, skill));
    const firstTargets = isSpecial
      ? specialTargets(cast, battle, skill.object, caster, target)
      : SkillTargetScript.doSelect(battle, skill.object, candidates, caster, target, skill.objParamArr);
    // Special targets, and the unit around which others are selected, have not been checked yet.
    if (firstTargets) removeImpossible(firstTargets, skill);

    const isNarrowed = !BattleTemplate.isNull(skill.object2);
    const targets = isNarrowed
      ? SkillTargetScript.doSelect(battle, skill.object2, firstTargets, caster, target, skill.objParam2Arr)
      : firstTargets;
    const needsOthers = targets?.length === 0 && skill.postobj;
    return needsOthers
      ? SkillTargetScript.doSelect(battle, skill.postobj, candidates, caster, target, skill.postParamArr)
      : targets;
  }

  /** Runs one selector by its name in the skill table. Returns undefined for an unknown name. */
  static doSelect(
    battle: BattleData,
    name: string,
    units: Units | undefined,
    caster: BattleUnitData,
    target: BattleUnitData | undefined,
    params: readonly Param[],
  ): Units | undefined {
    if (!units || units.length === 0) return [];
    return SkillTargetScript.selectors.get(name)?.(battle, units, caster, target, params);
  }
}

/** Whether a skill can have this unit as a target. Most skills need a living one. */
function isPossibleTarget(unit: BattleUnitData, { action, object }: BattleSkillData): boolean {
  // Summoned units get no buffs from skills.
  if (action === Skill.ACTION_ADDBUFF && unit.isSummon) return false;
  const needsDeadUnit =
    action === Skill.ACTION_REBIRTH || object === Skill.TARGET_ONETEAMDEAD || object === Skill.TARGET_MYHERODEAD;
  if (needsDeadUnit) return !unit.alive;
  // A skill that summons a unit only needs a place for it.
  const needsOnlyPlace = action === Skill.ACTION_CALLHERO;
  return unit.alive || needsOnlyPlace;
}

/**
 * Removes the units that the skill cannot have as targets. Battle results depend on two faults: other casts may share
 * this list, and the unit after each removed one is not checked.
 */
function removeImpossible(targets: Units, skill: BattleSkillData): void {
  for (let i = 0; i < targets.length; i++) if (!isPossibleTarget(targets[i], skill)) targets.splice(i, 1);
}

/** Targets that the state of the battle determines, such as the caster itself or the unit that it is attacking. */
function specialTargets(
  cast: SkillProcData,
  battle: BattleData,
  kind: string,
  caster: BattleUnitData,
  target: BattleUnitData | undefined,
): Units | undefined {
  switch (kind) {
    case Skill.TARGET_TRIGGER:
      return cast.trigger;
    case Skill.TARGET_SELF:
      return [caster];
    case Skill.TARGET_ATKTARGET:
      return target ? [target] : [];
    case Skill.TARGET_ATTACKER:
      return listOf(battle.getAtker(caster.uni_c)) ?? [];
    case Skill.TARGET_MYHERO:
      return listOf(caster.bingHero);
    case Skill.TARGET_MYARMY:
      return listOf(caster.bindArmy);
    // `TARGET_ALIKETARGET`: a minor skill hits the targets of its main skill.
    default:
      return cast.targetList;
  }
}

const listOf = (unit: BattleUnitData | undefined): Units | undefined => (unit ? [unit] : undefined);
