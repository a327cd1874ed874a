import { PubData } from './PubData';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { sssOpen, levelRows } from './levelRules';

/** The list begins so many levels before the current one, so that the player also sees lower levels. */
const LEVELS_BEFORE = 3;

/** Lists the benefits of all recruit levels. */
export class PubFeedBackPreview extends QF_Window<'Pub/Com_Fragments'> {
  constructor() {
    super('Pub/Com_Fragments');
    this.view.getChild('list_item').setRenderer(this, this.drawRow);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_type', sssOpen());
    const list = this.view.getChild('list_item');
    list.numItems = levelRows().length;
    const firstRow = Math.max(PubData.current.recuitLv - LEVELS_BEFORE, 0);
    list.scrollToView(firstRow, false, true);
    return true;
  }

  /** Draws the bonuses of a recruit level for each grade. The player's current level is highlighted. */
  private drawRow(index: number, item: UiOf<'Pub/Com_Fragments.list_item_item'>): void {
    const { id: level, adda, adds, addss, addsss } = levelRows()[index];
    item.getChild('text_lv').text = String(level);
    item.getChild('text_A').text = String(adda);
    item.getChild('text_S').text = String(adds);
    item.getChild('text_SS').text = String(addss);
    item.getChild('text_SSS').text = String(addsss);
    // The bonus for SSS heroes is hidden until the pool contains some.
    item.setPage('c_type', sssOpen());
    const isCurrentLevel = index + 1 === PubData.current.recuitLv;
    item.setPage('c_state', isCurrentLevel);
  }
}
