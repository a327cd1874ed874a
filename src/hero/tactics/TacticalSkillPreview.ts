import { skillName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { findStep, methodRow, type StepRow } from './TacticalData';
import type { TacticalSkillPreviewParam } from './TacticalParams';
import { showSkill, skillText } from './tacticParts';
import { stepKey } from './tacticRules';

const FROM_LEVEL_TEXT = 212019;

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

  override onDisplay(record: TacticalSkillPreviewParam): boolean {
    const tactic = record._tData;
    if (!tactic) return false;
    super.onDisplay(record);
    const { view } = this;
    const skill = Number(methodRow(tactic.tid)?.skill);
    const level = Number(findStep(stepKey(tactic))?.skilllv);
    showSkill(view.getChild('com_skill'), skill, level);
    view.getChild('title').text = skillName(skill);
    const steps = skillSteps(TemplateReader.getTemplateArray(TemplateReader.METHOD_ITEM) as StepRow[]);
    const list = view.getChild('lst_skill');
    list.itemRenderer = (index: number, item: UiOf<'Bag/Method_Skill.lst_skill_item'>) => {
      const step = steps[index];
      const shown = step.skilllv;
      item.setPage('c_state', shown === level ? 1 : shown < level ? 0 : 2);
      item.getChild('text_lv').text = `LV.${shown}`;
      item.getChild('text_skill').text = skillText(skill, shown);
      item.getChild('text_tips').text = TemplateReader.getLanguageById2(FROM_LEVEL_TEXT, step.lv);
    };
    list.numItems = steps.length;
    list.scrollToView(
      Math.max(
        0,
        steps.findIndex((step) => step.skilllv === level),
      ),
    );
    return true;
  }
}
