import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { SITES_PER_PAGE, skillRow, talentToObject } from '../shared/talents';
import type { HeroTalentSkillPreShowData } from './talentRecords';

const OPENS_ON_TEXT = 212082;

/** Lists all levels of a hero's talent skill. The player need not own the hero. */
export class HeroTalentSkillPreShow extends QF_Window<'Hero3/Com_lvup'> {
  constructor() {
    super('Hero3/Com_lvup');
  }

  override onDisplay(record: HeroTalentSkillPreShowData): boolean {
    const text = TemplateReader.getTemplateById(TemplateReader.HERO, record.heroID)?.talentSkill ?? '';
    const levels = [...talentToObject(text)];
    if (!levels.length) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: skillRow(levels[0][1])?.name ?? '' });
    const hero = HeroData.getHeroById(record.heroID);
    const current = hero ? HeroData.getRightTalentIDX(hero) : -1;
    const list = this.view.getChild('lst_skill');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/Com_lvup.lst_skill_item'>) => {
      const [site] = levels[index];
      row.setPage('c_state', index === current ? 1 : index < current ? 0 : 2);
      row.getChild('text_lv').text = TemplateReader.getLanguageById(Text.HERO_LEVEL, index + 1);
      row.getChild('text_tips').text = TemplateReader.getLanguageById(OPENS_ON_TEXT, Math.ceil(site / SITES_PER_PAGE));
      row.getChild('text_skill').text = HeroData.getSkillDescs(HeroData.getTalentSkillAry(text, site), record.heroID);
    };
    list.numItems = levels.length;
    list.scrollToView(Math.max(current, 0), false, true);
    return true;
  }
}
