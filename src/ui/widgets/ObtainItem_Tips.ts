import { guideDone } from '../../core/guide';
import { QF_Window } from '../framework/QF_Window';

/** Shows that the player has obtained an item, without the item's name. */
export class ObtainItem_Tips extends QF_Window<'Common/ObtainItem_Tips'> {
  constructor() {
    super('Common/ObtainItem_Tips', { mode: 'full' });
    this.view.getChild('btn_close').onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('ani_title').playOnce();
    return true;
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }
}
