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
  private m_aryData: string[] = [];
  private count = 0;
  /** Index of the chosen row; -1 for none. Rows with too few souls cannot be chosen. */
  private m_selectedIndex = -1;

  constructor() {
    super('Exchange/Com_exwish');
    const list = this.view.getChild('lst_userhero');
    list.setRenderer(this, this.onRenderLeft);
    list.on('clickitem', this, this.onClickLeft);
    this.view.getChild('ben_choose').onClick(this, this.onClickOK);
  }

  override onDisplay(record: ItemExchangeData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const rule = exchangeRule(itemRow(record.itemID));
    this.record = record;
    this.count = rule.count;
    this.m_aryData = [];
    view.getChild('text_tips').text = TemplateReader.getLanguageById(
      record.isLeft ? Text.CHOOSE_GIFT : Text.CHOOSE_GAIN,
    );
    this.belongingsChanged();
    return true;
  }

  protected override belongingsChanged(): void {
    const { view, record } = this;
    const idOf = (entry: string | undefined) => entry?.split(':')[1];
    const chosen = idOf(this.m_aryData[this.m_selectedIndex]);
    this.m_aryData = exchangeChoices(exchangeRule(itemRow(record.itemID)), record.isLeft, record.exclude);
    this.m_selectedIndex = this.m_aryData.findIndex((entry) => idOf(entry) === chosen);
    view.setPage('c_type', this.m_aryData.length ? 0 : 1);
    const list = view.getChild('lst_userhero');
    list.numItems = this.m_aryData.length;
    list.selectedIndex = this.m_selectedIndex;
  }

  private onRenderLeft(index: number, cell: UiOf<'Exchange/Com_exwish.lst_userhero_item'>): void {
    const entry = this.m_aryData[index];
    ComSlot.setComSlot(cell.getChild('com_slot'), entry).setOnClick(false);
    cell.setPage('c_num', countOf(entry) >= this.count ? 0 : 1);
  }

  onClickLeft(): void {
    const list = this.view.getChild('lst_userhero');
    if (countOf(this.m_aryData[list.selectedIndex]) >= this.count) {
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
