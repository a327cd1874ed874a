import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { SITES_PER_PAGE, skillRow, talentToObject } from '../shared/talents';
import type { HeroTalentSkillPreShowData } from './talentRecords';

const OPENS_ON_TEXT = 212082;

type LevelRow = UiOf<'Hero3/Com_lvup.lst_skill_item'>;

/** Pages of "c_state", which marks a level of the talent skill. */
enum Level {
  PASSED,
  CURRENT,
  LOCKED,
}

/** Lists all levels of a hero's talent skill. The player need not own the hero. */
export class HeroTalentSkillPreShow extends QF_Window<'Hero3/Com_lvup'> {
  constructor() {
    super('Hero3/Com_lvup');
  }

  /** Lists the levels of a hero's talent skill, and scrolls to the one that he has reached. */
  override onDisplay(record: HeroTalentSkillPreShowData): boolean {
    const { heroID } = record;
    const talentSkill = TemplateReader.getTemplateById(TemplateReader.HERO, heroID)?.talentSkill ?? '';
    // The hero gains a level of the skill by activating its talent site.
    const levels = [...talentToObject(talentSkill)].map(([site, skill]) => ({ site, skill }));
    if (!levels.length) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: skillRow(levels[0].skill)?.name ?? '' });
    const hero = HeroData.getHeroById(heroID);
    const reachedIndex = hero ? HeroData.getRightTalentIDX(hero) : -1;
    const list = this.view.getChild('lst_skill');
    list.itemRenderer = (index: number, row: LevelRow) => {
      const { site } = levels[index];
      row.setPage('c_state', stateOf(index, reachedIndex));
      const skillsOfLevel = HeroData.getTalentSkillAry(talentSkill, site);
      showLevel(row, index + 1, site, HeroData.getSkillDescs(skillsOfLevel, heroID));
    };
    list.numItems = levels.length;
    list.scrollToView(Math.max(reachedIndex, 0), false, true);
    return true;
  }
}

/** Shows a level of the talent skill, and the page of the talents whose site unlocks it. */
function showLevel(row: LevelRow, level: number, site: number, description: string): void {
  const talentPage = Math.ceil(site / SITES_PER_PAGE);
  row.getChild('text_lv').text = TemplateReader.getLanguageById(Text.HERO_LEVEL, level);
  row.getChild('text_tips').text = TemplateReader.getLanguageById(OPENS_ON_TEXT, talentPage);
  row.getChild('text_skill').text = description;
}

function stateOf(index: number, currentIndex: number): Level {
  if (index === currentIndex) return Level.CURRENT;
  return index < currentIndex ? Level.PASSED : Level.LOCKED;
}
