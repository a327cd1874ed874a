import { skillName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawSkill } from './lines';
import type { GodBeastSkillsData } from './records';

const OPENS_AT_TIER_TEXT = 302010;

/** All skills of the god beasts. A locked skill is described at its highest level. */
export class GodBeastSkillPopup extends QF_Window<'Temple/GodBeastSkill'> {
  private record!: GodBeastSkillsData;

  constructor() {
    super('Temple/GodBeastSkill');
    this.view.getChild('lst_skill').setRenderer(this, this.draw);
  }

  override onDisplay(record: GodBeastSkillsData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.view.getChild('lst_skill').numItems = record.arySkill.length;
    return true;
  }

  private draw(position: number, row: UiOf<'Temple/GodBeastSkill.lst_skill_item'>): void {
    const { arySkill, actLv, maxLv } = this.record;
    const skill = Number(arySkill[position]);
    const level = CharData.mount.SkillAry[position] ?? 0;
    row.setPage('c_lock', level ? 0 : 1);
    row.getChild('text_lv_now').text = level
      ? TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, level)
      : TemplateReader.getLanguageById2(OPENS_AT_TIER_TEXT, actLv[position + 1]);
    row.getChild('title_Rank').text = skillName(skill);
    row.getChild('com_SkillDesc1').title = HeroData.getSkillCommonDesc(skill, level || maxLv, 0);
    drawSkill(row.getChild('com_skill').getChild('comSlot'), skill, level || maxLv);
  }
}
