import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import type { RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { showPrice } from '../../ui/widgets/costLine';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { Amount } from './amount';
import { type BagUseSelectData, UsePage } from './bagRecords';
import { BoxWindow } from './BoxWindow';
import { choicesOfItem } from './choices';
import { gradeOf } from '../../ui/widgets/rewardGrades';
import { drawChoice } from '../../ui/widgets/choiceCells';

/** Window to open boxes from which the player chooses one reward. */
export class BagUseSelect extends BoxWindow<'Common/Win2_ChooseItem'> {
  protected readonly amount = new Amount(this.view, this, this.update);
  private row!: RowOf<'Item'>;
  /** The rewards to choose from, each as "type:id:count". */
  private m_aryItem: string[] = [];
  private page: number = UsePage.count;

  constructor() {
    super('Common/Win2_ChooseItem');
    const { view } = this;
    const list = view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.onRenderItemItem);
    view.getChild('btn_use').onClick(this, this.onClickUse);
    view.getChild('btn_batchuse').onClick(this, this.onClickUseAll);
  }

  /** Opens the window for a kind of box, unless the box has nothing for this player. */
  override onDisplay(record: BagUseSelectData): boolean {
    const item = itemRow(record.itemID);
    if (!item) return false;
    const { entries, emptyText } = choicesOfItem(item);
    if (!entries.length) {
      if (emptyText) prompt(emptyText);
      return false;
    }

    super.onDisplay(record);
    const { view } = this;
    this.row = item;
    this.m_aryItem = entries;
    this.page = record.operType;
    view.setPage('control', record.operType);
    // Boxes of this kind are opened one at a time, but have a button that opens all.
    const startsAtOne = item.useall === 1;
    view.setPage('c_useall', startsAtOne);
    this.countBoxes(record.itemID);
    if (startsAtOne) this.amount.choose(1);
    else this.amount.suggest(this.m_nCurMaxUseNum);

    const list = view.getChild('lst_item');
    list.numItems = entries.length;
    list.selectedIndex = 0;
    this.update();
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('lst_item').refreshVirtualList();
    super.belongingsChanged();
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_item').numItems = 0;
  }

  private onRenderItemItem(index: number, cell: UiOf<'Common/choose_entry'>): void {
    const entry = this.m_aryItem[index];
    const { grade = 1, name = '' } = gradeOf(entry) ?? {};
    drawChoice(cell, entry);
    const title = cell.getChild('text_name');
    title.text = name;
    title.color = ResConfig.getTxtQulityColor(grade);
  }

  /** Called when the player changes the count. `step` is the number that a button adds, such as -10. */
  update(step = 0): void {
    const isUse = this.page === UsePage.count;
    this.amount.value += step;
    this.amount.limitTo(isUse ? this.m_nCurMaxUseNum : this.m_nHaveNum);
    if (!isUse) showPrice(this.view.getChild('com_sell_price'), this.row.price, this.amount.value);
  }

  onClickUse(): void {
    BagLogic.sendUseItem({
      itemID: this.m_itemID,
      itemNum: this.amount.value,
      selectItem: this.m_aryItem[this.view.getChild('lst_item').selectedIndex],
    });
    this.closeInterface();
  }
}
