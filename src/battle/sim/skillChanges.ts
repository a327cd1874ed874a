import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleSkillData } from './BattleSkillData';
import { type SkillAction, numberAt } from './SkillAction';
import type { Param } from './types';

const PER_10000 = BattleConfig.SKILL_PERCENT_D;
const ids = (param: Param): number[] => String(param).split('|').map(Number);

/** The skill actions that change the skills of their target. `SkillActionScript` runs them. */
export const skillChanges: Record<string, SkillAction> = {
  /** Shortens the waiting time between the target's connect skills (reactions to a buff on an enemy). */
  relxcdtime(_controller, _cast, _organizer, target, skill) {
    for (const other of target.skillList) {
      if (other.when === BattleSkillConfig.WHEN_FALLBUFF)
        other.cdTime = BattleFormula.valueChange(other.cdTime, -1000 * numberAt(skill, 0), 9999999, 1)[0];
    }
  },

  /** Changes how many seconds pass between two casts of the target's periodic skills. */
  everysec_change(_controller, _cast, _organizer, target, skill) {
    for (const other of target.skillList) {
      changeJudge(other, 'everysec', (period) => {
        const changed = period + (period * numberAt(skill, 0)) / PER_10000 + numberAt(skill, 1) / 1000;
        return changed > 0 ? changed : 0.1;
      });
    }
  },

  /**
   * Gives the target a skill for the rest of the battle, or activates it and refills its casts if he has it already.
   */
  getskill(_controller, { battleData }, _organizer, target, skill) {
    const id = numberAt(skill, 0);
    const existing = target.getSkillById(id);
    if (existing) {
      existing.active = true;
      existing.count = Number(existing.temp.count);
    } else target.addSkill(id, skill.lv, battleData.type);
  },

  /** Raises the chance with which certain skills of the target are cast. */
  addrate(_controller, _cast, _organizer, target, skill) {
    const wanted = ids(skill.actParamArr[0]);
    for (const other of target.skillList)
      if (wanted.some((id) => other.isNamed(id))) changeJudge(other, 'byrate', (rate) => rate + numberAt(skill, 1));
  },

  addskillcount(_controller, _cast, _organizer, target, skill) {
    const wanted = ids(skill.actParamArr[0]);
    for (const other of target.skillList) if (wanted.some((id) => other.isNamed(id))) other.count += numberAt(skill, 1);
  },

  /** Replaces one parameter of a skill of the target. */
  changeskill(_controller, _cast, _organizer, target, skill) {
    if (skill.actParamArr.length < 3) return;
    const [id, place, value] = skill.actParamArr;
    for (const other of target.skillList) if (other.isNamed(Number(id))) other.actParamArr[Number(place)] = value;
  },
};

/** Changes the first parameter of a condition of the skill. */
function changeJudge(skill: BattleSkillData, name: string, change: (value: number) => number): void {
  skill.judageArr.forEach((judge, i) => {
    const params = skill.judgeParamArr[i];
    if (judge === name && params && params.length > 0) params[0] = change(Number(params[0]));
  });
}
