import { GameDataConfig } from '../../../core/GameDataConfig';
import { skillName } from '../../../core/names';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { awakenedForm, baseForm } from '../shared/awakening';
import { showSkill } from '../shared/skillCell';
import type { HeroUpSkillData } from './skillRecords';

/** Shows a skill next to its awakened form at the highest level. */
export class HeroUpSkill extends QF_Window<'Hero3/com_changeskill'> {
  constructor() {
    super('Hero3/com_changeskill');
  }

  /** Shows a skill, its awakened form at the highest level, and the star that awakens it. */
  override onDisplay(record: HeroUpSkillData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { idx: skillPlace, skillLv, heroID } = record;
    const { HeroSkillLv: topLevel } = HeroData;
    const base = baseForm(record.skillID);
    const awakened = awakenedForm(record.skillID);
    const awakeningStar = GameDataConfig.HERO_UPSKILL_STAR[skillPlace];
    view.getChild('com_star').setPage('c_star', awakeningStar);
    // Level 0 hides the number of the level.
    showSkill(view.getChild('com_skill'), base, 0);
    view.getChild('text_skillname').text = skillName(base);
    view.getChild('text_skilldesc').text = HeroData.getSkillDesc(base, skillLv, heroID);
    showSkill(view.getChild('com_skill_new'), awakened, 0);
    view.getChild('text_skillname_new').text = skillName(awakened);
    view.getChild('text_skillname_lv').text = TemplateReader.getLanguageById(Text.AT_LEVEL, topLevel);
    view.getChild('text_skilldesc_new').text = HeroData.getSkillDesc(awakened, topLevel, heroID);
    return true;
  }
}
