import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines } from '../shared/attributeLines';
import { showLastList } from './sections';

/** Pages of the controller `c_state`: the slot for a phantom card. */
enum PhantomSlot {
  EMPTY,
  WORN,
  LOCKED = 3,
}

/** The phantom cards that a hero or troop type wears. They change its appearance and attributes. */
export class HeroDetailPhantom extends Page<'Hero3/com_phantom'> {
  constructor() {
    super('Hero3/com_phantom');
  }

  /**
   * Shows the slots with their phantom cards (which change a hero's appearance), and the attributes that the cards
   * give. `text` has the form "slot,open,card,skin;…", with one entry for each slot.
   */
  show(text: string): boolean {
    const slots = splitList(text, ';').map((slot) => {
      const [, open, card, skin] = slot.split(',');
      return { isOpen: open === 'true', hasCard: Number(card) > 0, skin };
    });
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_phantom.list_item_item'>) => {
      const { isOpen, hasCard, skin } = slots[index];
      const emptySlot = isOpen ? PhantomSlot.EMPTY : PhantomSlot.LOCKED;
      item.setPage('c_state', hasCard ? PhantomSlot.WORN : emptySlot);
      if (hasCard) ComSlot.setComSlot(item.getChild('btn_Phantom'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`);
    };
    list.numItems = slots.length;
    const attributes = slots.map(({ skin }) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin)?.prop);
    // The section ends below this list.
    showLastList(this, this.view.getChild('list_prop'), attributeLines(attributes));
    return true;
  }
}
