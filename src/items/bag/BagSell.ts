/*
 * Lets the player pick a number of one item and sends the sale. The text field itself holds the
 * chosen count; `choose` limits a number to the owned amount, then writes it and the total price
 * back. Buttons, typing and changed belongings all go through `choose`, which relies on
 * `updateCounts` having refreshed `ownedCount` first.
 */
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { clamp } from '../../engine/clamp';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import type { BagItemData } from './bagRecords';

const HOW_MANY_TEXT = 105147;
const TOTAL_TEXT = 105148;

/** Asks how many of an item to sell. */
export class BagSell extends QF_Window<'Bag/BagItemSell'> {
  private itemID = 0;
  private ownedCount = 0;
  /** Price of a single item. */
  private price = 0;

  constructor() {
    super('Bag/BagItemSell');
    const { view } = this;
    view.getChild('text_sell_des').text = TemplateReader.getLanguageById(HOW_MANY_TEXT);
    view.getChild('text_sell_price').text = TemplateReader.getLanguageById(TOTAL_TEXT);
    view.getChild('text_sell_value').on('leave', this, this.onClickSellValue);
    // At a count of 1 this asks for 0, which `choose` raises to 1 again.
    view.getChild('btn_sell_jian').onClick(this, () => this.choose(this.count - 1));
    view.getChild('btn_sell_jia').onClick(this, () => this.choose(this.count + 1));
    view.getChild('btn_sell_all').onClick(this, () => this.choose(this.ownedCount));
    view.getChild('btn_cancel').onClick(this, this.closeInterface);
    view.getChild('btn_ok').onClick(this, this.onClickOK);
  }

  /** Opens the window if the player still owns the item. */
  override onDisplay(record: BagItemData): boolean {
    const item = itemRow(record.itemID);
    // Checked before the base class displays anything, so a refused item leaves the previous
    // `itemID` and `price` untouched.
    if (!item || !BagData.inst.getItemNum(record.itemID)) return false;
    super.onDisplay(record);
    this.itemID = record.itemID;
    // The column `price` has the form "type:item:count".
    this.price = Number(item.price.split(':')[2]) || 0;
    this.view.getChild('text_item_name').text = item.name;
    this.updateCounts();
    this.choose(1);
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateCounts();
    // An empty field means that the player is typing: leave it empty.
    if (this.count) this.choose(this.count);
  }

  private updateCounts(): void {
    const { view, itemID } = this;
    this.ownedCount = BagData.inst.getItemNum(itemID);
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${this.ownedCount}`);
    view.getChild('text_value').text = `${TemplateReader.getLanguageById(Text.OWNED)}: ${this.ownedCount}`;
  }

  /**
   * Empty or non-numeric text reads as 0.
   */
  private get count(): number {
    return Number(this.view.getChild('text_sell_value').text) || 0;
  }

  /**
   * With 5 owned at a price of 20, a typed 9 becomes 5 and the total shows 100.
   */
  private choose(count: number): void {
    const chosen = clamp(count, 1, this.ownedCount);
    this.view.getChild('text_sell_value').text = String(chosen);
    this.view.getChild('text_sell_price_value').text = String(chosen * this.price);
  }

  onClickSellValue(): void {
    this.choose(this.count);
  }

  onClickOK(): void {
    // The field may still hold typed text that was not limited yet; this rewrites it before
    // `count` is read for the request.
    this.choose(this.count);
    BagLogic.sendSellItem({ itemID: this.itemID, itemNum: this.count });
    this.closeInterface();
  }
}
