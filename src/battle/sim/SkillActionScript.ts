import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { addAttribute, attribute } from './buffScripts';
import { openActions } from './openRules/actions';
import { isPositionOverlap } from './placement';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';
import { type SkillAction, numberAt } from './SkillAction';
import { atk } from './attackAction';
import { callHero } from './summonAction';
import { hitPointActions } from './hitPointActions';
import { skillChanges } from './skillChanges';

// The effects of skills. `doScript` (at the end) runs the action of a skill for each hit: `organizer` casts `skill`, and
// most actions only store the changes for the target in `hit`.

const PER_10000 = BattleConfig.SKILL_PERCENT_D;

/** The actions by their names in the skill table. */
const actions: Record<string, SkillAction> = {
  atk,
  callHero,
  ...hitPointActions,
  ...skillChanges,

  /** Moves the caster next to its target: tries nine points around it, then points on wider rings. */
  flashmove(controller, { battleData }, organizer, target, _skill, hit) {
    for (let ring = 1; ring < 10; ring++) {
      for (let angle = 0; angle < 360; angle += 40) {
        const [x, y] = BattleFormula.getPointByAngleDis(
          [target.x, target.y],
          angle,
          (organizer.radius + target.radius) * ring,
        );
        if (isPositionOverlap(battleData.mainUnits, x, y, organizer.radius, organizer.uni_c)) continue;
        organizer.pos_set(x, y);
        organizer.agent?.setPosition(organizer.x, organizer.y);
        hit.ext = { x: organizer.x, y: organizer.y };
        controller.changeAtkTarget(organizer);
        return;
      }
    }
  },

  /**
   * Removes buffs from the target. `harm` is 0 for good buffs, 1 for bad ones and 2 for both. `keys` are the buffs that
   * can be removed, or "all". A `count` of 99 removes all of them.
   */
  removebuff(controller, { battleData }, organizer, target, skill, hit) {
    if (skill.actParamArr.length !== 3) return;
    const [harm, keys, count] = skill.actParamArr;
    hit.delBuffPlayArr = BattleBuffLogic.actionRemoveBuff(
      controller,
      battleData,
      target,
      Number(harm),
      Array.isArray(keys) ? keys : String(keys),
      Number(count),
      organizer,
      BattleBuffConfig.REMOVE_TYPE_ACTION,
    );
  },

  /**
   * Changes the caster, not the target. The caster is the skill's only target, so the attribute changes once per cast.
   */
  changeprop: (controller, cast, organizer, _target, skill) =>
    SkillActionScript.changeprop(controller, cast, organizer, skill),

  // Actions that are changed to balance the game.
  ...openActions,
};

export class SkillActionScript {
  static readonly actions: ReadonlyMap<string, SkillAction> = new Map(Object.entries(actions));

  /** Runs the action of a hit that lands now. */
  static doScript(name: string, controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
    const action = SkillActionScript.actions.get(name);
    if (!action) return;
    const { organizer, target, skill, skillAdd: multiplier, mainhurt } = hit;
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_SKILL_ACTION, [name, organizer.name, target.name]);
    // Some actions deal a share of the damage that the cast's main skill has dealt.
    const damageOfMainSkill = Math.abs(mainhurt);
    action(controller, cast, organizer.mainData, target.mainData, skill, hit, multiplier, damageOfMainSkill);
  }

  /** Changes an attribute of the skill's holder for the rest of the battle. */
  static changeprop(
    _controller: BattleProcessControler,
    _cast: SkillProcData | undefined,
    holder: BattleUnitData,
    skill: BattleSkillData,
  ): void {
    const property = String(skill.actParamArr[0]);
    const change = Math.ceil((numberAt(skill, 1) / PER_10000) * attribute(holder, property)) + numberAt(skill, 2);
    addAttribute(holder, property, change);
    if (property !== 'maxhp') return;
    holder.hp += change;
    holder.side.hpTotal += change;
    holder.side.maxhpTotal += change;
  }
}
