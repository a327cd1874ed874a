import { TemplateReader } from '../../../core/TemplateReader';
import { GameDataConfig } from '../../../core/GameDataConfig';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines } from '../shared/attributeLines';
import { LevelBadge } from '../shared/skillCell';
import { showLastList } from './sections';

/** Distance between the skills of a military rank and its attributes. */
const GAP_BELOW_SKILLS = 10;

/** Section with the military rank of another player, and the skills that this rank and all lower ranks give. */
export class HeroDetailMilitaryRank extends Page<'Hero3/com_rank'> {
  constructor() {
    super('Hero3/com_rank');
  }

  /** Shows the skills of the ranks up to `rankId`, and the attributes of this rank. */
  show(rankId: number): boolean {
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, rankId);
    const ranksWithSkill = TemplateReader.getTemplateArray(TemplateReader.MILITARY).filter(
      ({ id, skill }) => skill && id <= rankId,
    );
    const skills = this.view.getChild('list_skill1');
    skills.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      const { skill, skilllv } = ranksWithSkill[index];
      ComSlot.createEx(slot, {
        type: GameDataConfig.COST_TYPE_SKILL,
        itemID: skill,
        itemValue: skilllv,
        isClick: true,
      });
      slot.setPage('c_lv', LevelBadge.HIDDEN);
    };
    skills.numItems = ranksWithSkill.length;
    const attributeList = this.view.getChild('list_text');
    attributeList.y = ranksWithSkill.length ? skills.y + skills.height + GAP_BELOW_SKILLS : skills.y;
    // The section ends below this list.
    showLastList(this, attributeList, attributeLines([rank?.prop]));
    return true;
  }
}
