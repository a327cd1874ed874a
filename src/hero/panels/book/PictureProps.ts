/*
 * Writes three totals of `PictureBookLogic` as text into a window when it is displayed; a total
 * that changes later appears once `onDisplay` runs again.
 */
import { QF_Window } from '../../../ui/framework/QF_Window';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';

/** Lists the attributes that all activated picture cards give together. */
export class PictureProps extends QF_Window<'Picture/propshow'> {
  constructor() {
    super('Picture/propshow');
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('text_atk').text = String(PictureBookLogic.ATK);
    this.view.getChild('text_def').text = String(PictureBookLogic.DEF);
    this.view.getChild('text_hp').text = String(PictureBookLogic.MAXHP);
    return true;
  }
}
