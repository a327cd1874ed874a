import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { type Fate, fateOf, propLine, showCompanions, showOwnHero, skillDesc } from '../shared/fates';
import type { HeroFatePopupData } from './fateRecords';

/** Lists all levels of a bond between heroes. */
export class HeroFatePopup extends QF_Window<'Hero3/Com_FateObject'> {
  constructor() {
    super('Hero3/Com_FateObject');
  }

  override onDisplay(record: HeroFatePopupData): boolean {
    const fate = fateOf(record.fateID);
    if (!fate) return false;
    super.onDisplay(record);
    this.update(fate, record.heroId);
    return true;
  }

  /** Shows the heroes of the bond and its levels. The list begins with the level that the player has reached. */
  private update(fate: Fate, heroId: number): void {
    const { view } = this;
    this.setTitle({ strTitle: fate.name });
    showOwnHero(view.getChild('icon_hero'), heroId);
    showCompanions(view.getChild('lst_icon'), fate, heroId);
    const reachedIndex = HeroData.getHeroFateLv(fate.id) - 1;
    const levelList = view.getChild('lst_skill');
    levelList.itemRenderer = (index: number, row: UiOf<'Hero3/Com_FateObject.lst_skill_item'>) =>
      drawLevel(fate, index, index === reachedIndex, row);
    levelList.numItems = fate.props.length;
    levelList.scrollToView(Math.max(0, reachedIndex));
  }
}

/** Draws one level of a bond with its attributes and its skill, if it has one. `index` counts the levels from 0. */
function drawLevel(
  fate: Fate,
  index: number,
  isReached: boolean,
  row: UiOf<'Hero3/Com_FateObject.lst_skill_item'>,
): void {
  const skill = fate.skills[index];
  const hasSkill = !!skill;
  row.getChild('text_level').text = TemplateReader.getLanguageById(Text.HERO_LEVEL, index + 1);
  // Levels are shown as stars. Page 0 has one star.
  row.getChild('com_star').setPage('c_star', index);
  row.setPage('c_state', isReached);
  row.setPage('c_style', hasSkill);
  row.getChild('text_skill').text = skillDesc(skill);
  const props = readProps(fate.props[index]);
  const attributeList = row.getChild('lst_prop');
  attributeList.itemRenderer = (place: number, line: UiOf<'Hero3/fate_prop'>) => {
    line.getChild('text_prop').text = propLine(props[place]);
    line.setPage('c_state', isReached);
  };
  attributeList.numItems = props.length;
}
