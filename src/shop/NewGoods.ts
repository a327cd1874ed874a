import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import type { TextId } from '../core/texts';

/** Tells whoever looks at a shop when other goods have come, and closes the question about one that has gone. */
export class NewGoods {
  /** When the goods go that the player sees; 0 before he has seen any, or never. */
  private leaveAt = 0;

  constructor(private readonly text: TextId) {}

  /** He begins to look, maybe at another shop. */
  begin(): void {
    this.leaveAt = 0;
  }

  /** The goods that are there stay until `cycle`. */
  follow(cycle: number): void {
    if (this.leaveAt && cycle > this.leaveAt) {
      prompt(this.text);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.SHOP_BUY_WND);
    }
    this.leaveAt = cycle || this.leaveAt;
  }
}
