import { QF_Window } from '../../../ui/framework/QF_Window';
import { showSkill } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import { unionRow } from '../../heroes/heroUnions';
import { showUnionSkills, unionName } from '../shared/unions';
import type { HeroUnionSkillData } from './unionRecords';

/** Lists the skills of one union line. */
export class HeroUnionSkill extends QF_Window<'Hero3/com_union_skill'> {
  constructor() {
    super('Hero3/com_union_skill');
  }

  /** Shows the skill that a union line (an upgrade of the hero) has reached, above the list of all its skills. */
  override onDisplay(record: HeroUnionSkillData): boolean {
    super.onDisplay(record);
    const { heroUnion: line } = record;
    const reachedSkill = Number(unionRow(line)?.skill);
    const reached = this.view.getChild('Com_spectrumskill');
    const slot = reached.getChild('comSlot');
    if (reachedSkill) showSkill(slot, reachedSkill, 0);
    slot.visible = !!reachedSkill;
    reached.getChild('star').setPage('c_star', line.lv);
    this.setTitle({ strTitle: skillRow(reachedSkill)?.name ?? unionName(line.type) });
    showUnionSkills(this.view.getChild('lst_skill'), line);
    return true;
  }
}
