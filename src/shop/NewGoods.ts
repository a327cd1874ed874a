import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import type { TextId } from '../core/texts';

/** When the goods of an open shop change, notifies the player and closes the purchase window of the old goods. */
export class NewGoods {
  /** Time at which the shown goods are replaced; 0 for never, or before goods were shown. */
  private goodsEnd = 0;

  constructor(private readonly text: TextId) {}

  /** Called when the shop window opens or the player selects another shop. */
  reset(): void {
    this.goodsEnd = 0;
  }

  /** Called with each update of the shop. `cycle`: server time at which the current goods change; 0 for never. */
  notifyOfChange(cycle: number): void {
    const haveGoodsChanged = this.goodsEnd > 0 && cycle > this.goodsEnd;
    if (haveGoodsChanged) {
      prompt(this.text);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.SHOP_BUY_WND);
    }
    this.goodsEnd = cycle || this.goodsEnd;
  }
}
