import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import type { TextId } from '../core/texts';

/** Notifies the player when the goods of an open shop change, and closes the question about goods that are gone. */
export class NewGoods {
  /** Time at which the shown goods are replaced; 0 for never, or before goods were shown. */
  private goodsEnd = 0;

  constructor(private readonly text: TextId) {}

  /** Called when a shop opens or another one is selected. */
  reset(): void {
    this.goodsEnd = 0;
  }

  /** `cycle`: time until which the current goods stay. */
  update(cycle: number): void {
    if (this.goodsEnd && cycle > this.goodsEnd) {
      prompt(this.text);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.SHOP_BUY_WND);
    }
    this.goodsEnd = cycle || this.goodsEnd;
  }
}
