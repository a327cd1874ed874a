import { skillName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { TacticalSkillPreviewParam } from './TacticalParams';
import { showSkill, skillText } from './tacticParts';
import { stepKey } from './tacticRules';
import { type StepRow, findStep, methodRow } from './tacticRows';

const FROM_LEVEL_TEXT = 212019;

/** Looks of a skill level in the list. */
enum LevelPage {
  PASSED,
  PRESENT,
  /** Shows which level the tactic needs. */
  FUTURE,
}

function pageOf(level: number, presentLevel: number): LevelPage {
  if (level === presentLevel) return LevelPage.PRESENT;
  return level < presentLevel ? LevelPage.PASSED : LevelPage.FUTURE;
}

/** Returns the first upgrade step that reaches each level of the skill. */
export function skillSteps<R extends { skilllv: number | string }>(steps: readonly R[]): R[] {
  const levels = new Map<number, R>();
  for (const step of steps) if (!levels.has(Number(step.skilllv))) levels.set(Number(step.skilllv), step);
  return [...levels.values()];
}

/** Shows the skill of a tactic at all of its levels. */
export class TacticalSkillPreview extends QF_Window<'Bag/Method_Skill'> {
  constructor() {
    super('Bag/Method_Skill');
  }

  /** Shows the skill at its present level, above the list of all levels. */
  override onDisplay(record: TacticalSkillPreviewParam): boolean {
    const tactic = record._tData;
    if (!tactic) return false;
    super.onDisplay(record);
    const { view } = this;
    const skill = Number(methodRow(tactic.tid)?.skill);
    const presentLevel = Number(findStep(stepKey(tactic))?.skilllv);
    showSkill(view.getChild('com_skill'), skill, presentLevel);
    view.getChild('title').text = skillName(skill);
    this.listLevels(skill, presentLevel);
    return true;
  }

  /** Describes the skill at each level, with the level that the tactic needs for it. Scrolls to the present one. */
  private listLevels(skill: number, presentLevel: number): void {
    const steps = skillSteps(TemplateReader.getTemplateArray(TemplateReader.METHOD_ITEM) as StepRow[]);
    const list = this.view.getChild('lst_skill');
    list.itemRenderer = (index: number, item: UiOf<'Bag/Method_Skill.lst_skill_item'>) => {
      const { skilllv: skillLevel, lv: tacticLevel } = steps[index];
      item.setPage('c_state', pageOf(skillLevel, presentLevel));
      item.getChild('text_lv').text = `LV.${skillLevel}`;
      item.getChild('text_skill').text = skillText(skill, skillLevel);
      item.getChild('text_tips').text = TemplateReader.getLanguageById2(FROM_LEVEL_TEXT, tacticLevel);
    };
    list.numItems = steps.length;
    const presentIndex = steps.findIndex((step) => step.skilllv === presentLevel);
    list.scrollToView(Math.max(0, presentIndex));
  }
}
