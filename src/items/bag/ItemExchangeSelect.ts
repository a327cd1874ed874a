import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { itemRow } from '../itemRow';
import type { ItemExchangeData } from './bagRecords';
import { countOf, exchangeChoices, exchangeRule } from './exchange';

/** Window to choose the souls for one side of an exchange. */
export class ItemExchangeSelect extends QF_Window<'Exchange/Com_exwish'> {
  private record!: ItemExchangeData;
  /** The listed souls, each as "type:item:count". */
  private m_aryData: string[] = [];
  /** Number of souls that an exchange needs. */
  private neededCount = 0;
  /** Index of the chosen row; -1 for none. Rows with too few souls cannot be chosen. */
  private m_selectedIndex = -1;

  constructor() {
    super('Exchange/Com_exwish');
    const list = this.view.getChild('lst_userhero');
    list.setRenderer(this, this.onRenderLeft);
    list.on('clickitem', this, this.onClickLeft);
    this.view.getChild('ben_choose').onClick(this, this.onClickOK);
  }

  /** Opens the window for the souls that the player gives (`isLeft`), or for those that he receives. */
  override onDisplay(record: ItemExchangeData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.neededCount = exchangeRule(itemRow(record.itemID)).count;
    this.m_aryData = [];
    this.view.getChild('text_tips').text = TemplateReader.getLanguageById(
      record.isLeft ? Text.CHOOSE_GIFT : Text.CHOOSE_GAIN,
    );
    this.belongingsChanged();
    return true;
  }

  /** Lists the souls again. The chosen ones stay chosen. */
  protected override belongingsChanged(): void {
    const { view, record } = this;
    const idOf = (entry: string | undefined) => entry?.split(':')[1];
    const chosenSoul = idOf(this.m_aryData[this.m_selectedIndex]);
    this.m_aryData = exchangeChoices(exchangeRule(itemRow(record.itemID)), record.isLeft, record.exclude);
    this.m_selectedIndex = this.m_aryData.findIndex((entry) => idOf(entry) === chosenSoul);
    const isEmpty = this.m_aryData.length === 0;
    view.setPage('c_type', isEmpty);
    const list = view.getChild('lst_userhero');
    list.numItems = this.m_aryData.length;
    list.selectedIndex = this.m_selectedIndex;
  }

  private onRenderLeft(index: number, cell: UiOf<'Exchange/Com_exwish.lst_userhero_item'>): void {
    const entry = this.m_aryData[index];
    ComSlot.setComSlot(cell.getChild('com_slot'), entry).setOnClick(false);
    const hasEnough = countOf(entry) >= this.neededCount;
    cell.setPage('c_num', !hasEnough);
  }

  /** Chooses the tapped row. If it has too few souls, the row that was chosen before stays chosen. */
  onClickLeft(): void {
    const list = this.view.getChild('lst_userhero');
    if (countOf(this.m_aryData[list.selectedIndex]) >= this.neededCount) {
      this.m_selectedIndex = list.selectedIndex;
      return;
    }
    prompt(Text.NOT_ENOUGH);
    list.selectedIndex = this.m_selectedIndex;
  }

  onClickOK(): void {
    const entry = this.m_aryData[this.m_selectedIndex];
    if (!entry) {
      prompt(this.view.getChild('text_tips').text);
      return;
    }
    this.record.cOKHandler?.runWith(entry);
    this.closeInterface();
  }
}
