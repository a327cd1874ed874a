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

  override onDisplay(record: HeroUnionSkillData): boolean {
    super.onDisplay(record);
    const { heroUnion } = record;
    const skill = Number(unionRow(heroUnion)?.skill);
    const current = this.view.getChild('Com_spectrumskill');
    const slot = current.getChild('comSlot');
    if (skill) showSkill(slot, skill, 0);
    slot.visible = !!skill;
    current.getChild('star').setPage('c_star', heroUnion.lv);
    this.setTitle({ strTitle: skillRow(skill)?.name ?? unionName(heroUnion.type) });
    showUnionSkills(this.view.getChild('lst_skill'), heroUnion);
    return true;
  }
}
