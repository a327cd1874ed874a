import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { sssOpen, levelRows } from './levelRules';
import { PubLogic } from './PubLogic';

const ABOVE = 3;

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
    list.scrollToView(Math.max(PubLogic.inst.m_data.recuitLv - ABOVE, 0), false, true);
    return true;
  }

  private drawRow(index: number, item: UiOf<'Pub/Com_Fragments.list_item_item'>): void {
    const { id, adda, adds, addss, addsss } = levelRows()[index];
    for (const [name, value] of [
      ['text_lv', id],
      ['text_A', adda],
      ['text_S', adds],
      ['text_SS', addss],
      ['text_SSS', addsss],
    ] as const)
      item.getChild(name).text = String(value);
    item.setPage('c_type', sssOpen());
    item.setPage('c_state', index + 1 === PubLogic.inst.m_data.recuitLv);
  }
}
