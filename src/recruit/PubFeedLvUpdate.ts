import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { QF_Window } from '../ui/framework/QF_Window';
import { getLvAry, levelRows, showBonuses, showHeroes } from './levelRules';
import { PubLogic } from './PubLogic';

/**
 * Window that opens when the recruit level has risen (by draws in the tavern). A tap closes the window after its
 * animation.
 */
export class PubFeedLvUpdate extends QF_Window<'Pub/com_feekbackdialog'> {
  private isSeen = false;

  constructor() {
    super('Pub/com_feekbackdialog', { maskAlpha: 0.9, mode: 'full' });
    this.view.onClick(this, () => this.isSeen && this.closeInterface());
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.isSeen = false;
    const { view } = this;
    view.getTransition('t_upgrade').play(Callback.of(this, () => (this.isSeen = true)));
    const { recuitLv } = PubLogic.inst.m_data;
    view.getChild('text_now').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [recuitLv - 1]);
    view.getChild('text_next').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [recuitLv]);
    const rows = levelRows();
    showBonuses(view.getChild('list_now'), rows[Math.max(1, recuitLv - 1) - 1]);
    showBonuses(view.getChild('list_next'), rows[recuitLv - 1]);
    const heroes = getLvAry().filter(({ level }) => level === recuitLv);
    view.setPage('c_sss', heroes.length ? 0 : 1);
    showHeroes(view.getChild('list_hero'), heroes);
    return true;
  }
}
