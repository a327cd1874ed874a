/*
 * Lets the player pick one reward for each choice and set a count, then sends both in a single
 * request, with the rewards joined by commas. Opening fills the chooser from the item's data and
 * then counts the boxes, because the suggested count depends on that number.
 */
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { ComChooseItem } from '../../ui/widgets/ComChooseItem';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { Amount } from './amount';
import type { BagItemData } from './bagRecords';
import { BoxWindow } from './BoxWindow';

/** Page of the chooser's controller, and its layout, for the window that opens boxes. */
const IN_BOX_WINDOW = 1;

/** Window to open boxes with fixed rewards and several choices. */
export class BagUseSelectMore extends BoxWindow<'Common/Win2_ChooseMore'> {
  protected readonly amount = new Amount(this.view, this, this.update);
  private readonly chooser = new ComChooseItem(this.view.getChild('com_item'), IN_BOX_WINDOW, IN_BOX_WINDOW);

  constructor() {
    super('Common/Win2_ChooseMore');
    this.view.getChild('btn_use').onClick(this, this.onClickUse);
    this.view.getChild('btn_batchuse').onClick(this, this.onClickUseAll);
  }

  override onDisplay(record: BagItemData): boolean {
    super.onDisplay(record);
    this.chooser.UpData(itemRow(record.itemID)?.data ?? '');
    this.countBoxes(record.itemID);
    this.amount.suggest(this.m_nCurMaxUseNum);
    return true;
  }

  protected override belongingsChanged(): void {
    this.chooser.redraw();
    super.belongingsChanged();
  }

  /**
   * A button passes its step and typing passes 0, so typing only applies the limit. With 3 boxes
   * to open, a step of 10 from 2 gives 12, which is cut to 3.
   */
  update(step = 0): void {
    this.amount.value += step;
    this.amount.limitTo(this.m_nCurMaxUseNum);
  }

  onClickUse(): void {
    // Without a complete choice the window stays open and nothing is sent.
    const chosen = this.chooser.getRewardsInfo();
    if (!chosen) {
      prompt(Text.CHOOSE_FROM_BOXES);
      return;
    }
    BagLogic.sendUseItem({ itemID: this.m_itemID, itemNum: this.amount.value, selectItem: chosen.join(',') });
    this.closeInterface();
  }
}
