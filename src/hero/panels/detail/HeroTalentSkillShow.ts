import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { HeroData } from '../../heroes/HeroData';
import { Celebration } from '../shared/Celebration';
import { showTag, skillRow } from '../shared/talents';
import type { HeroTalentSkillShowData } from './talentRecords';

/** Window that opens when a hero has learned his talent skill or its next level. */
export class HeroTalentSkillShow extends Celebration<'Hero3/com_upgrade_talent'> {
  constructor() {
    super('Hero3/com_upgrade_talent');
  }

  override onDisplay(record: HeroTalentSkillShowData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { ID, skillIDs, preskillIDs, skillLv } = record;
    const raised = preskillIDs.length > 0;
    view.setPage('c_lvup', raised);
    const nameOf = ([skill]: number[]) => skillRow(skill)?.name ?? '';
    const level = (at: number) => TemplateReader.getLanguageById(Text.HERO_LEVEL, at);
    const first = raised ? preskillIDs : skillIDs;
    view.getChild('text_skillname').text = nameOf(first);
    view.getChild('text_skilldesc').text = HeroData.getSkillDescs(first, ID);
    showTag(view.getChild('com_tips1'), first[0]);
    view.getChild('com_tips2').title = level(raised ? skillLv : skillLv + 1);
    if (raised) {
      view.getChild('text_skillname2').text = nameOf(skillIDs);
      view.getChild('text_skilldesc2').text = HeroData.getSkillDescs(skillIDs, ID);
      showTag(view.getChild('com_tips3'), first[0]);
      view.getChild('com_tips4').title = level(skillLv + 1);
    }
    this.celebrate(view.getTransition(raised ? 'ani_up2' : 'ani_up'), view.getChild('ani_flash'));
    return true;
  }
}
