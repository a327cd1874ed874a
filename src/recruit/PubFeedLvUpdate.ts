import { PubData } from './PubData';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { QF_Window } from '../ui/framework/QF_Window';
import { getLvAry, levelRows, showBonuses, showHeroes } from './levelRules';

/** Pages of the controller `c_sss`: heroes that join the pool at the new level. */
enum NewHeroes {
  LISTED,
  NONE,
}

/**
 * Window that opens when the recruit level has risen (by draws in the tavern). A tap closes the window after its
 * animation.
 */
export class PubFeedLvUpdate extends QF_Window<'Pub/com_feekbackdialog'> {
  private isAnimationOver = false;

  constructor() {
    super('Pub/com_feekbackdialog', { maskAlpha: 0.9, mode: 'full' });
    this.view.onClick(this, () => this.isAnimationOver && this.closeInterface());
  }

  /** Compares the bonuses of the previous and the new level, and lists the heroes that have joined the senior pool. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    this.isAnimationOver = false;
    view.getTransition('t_upgrade').play(Callback.of(this, () => (this.isAnimationOver = true)));
    const { recuitLv: newLevel } = PubData.current;
    view.getChild('text_now').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [newLevel - 1]);
    view.getChild('text_next').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [newLevel]);
    const bonusesOf = (level: number) => levelRows()[level - 1];
    showBonuses(view.getChild('list_now'), bonusesOf(Math.max(newLevel - 1, 1)));
    showBonuses(view.getChild('list_next'), bonusesOf(newLevel));
    const newHeroes = getLvAry().filter(({ level }) => level === newLevel);
    view.setPage('c_sss', newHeroes.length ? NewHeroes.LISTED : NewHeroes.NONE);
    showHeroes(view.getChild('list_hero'), newHeroes);
    return true;
  }
}
