import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { guideDone } from '../../core/guide';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback, type Fn } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { Amount } from './amount';
import { type BagUseData, UsePage } from './bagRecords';
import { sendUse } from './itemUse';

const LEVEL_TEXT = 109023;
const USE_SO_MANY_TEXT = 105625;
/** Value of `funid` for items whose `data` is not an amount. Each of these items counts as 1. */
const ONE_BY_ONE = 116;
const USES: readonly number[] = [UsePage.count, UsePage.once, UsePage.limited, UsePage.level];
const LIMITED: readonly number[] = [UsePage.count, UsePage.limited];

/** How much one item gives: an amount of a resource, or a number of seconds. */
function amountPerItem(item: RowOf<'Item'>): number {
  const type = item.type;
  if (type === Data.ITEM_TYPE_CD) return Number(item.data) || 1;
  if (type !== Data.ITEM_TYPE_USE || item.funid === ONE_BY_ONE) return 1;
  return Number(item.data.split(':')[2]) || 1;
}

/** Window that asks how many of an item to use or to sell, or for which monster level to use it. */
export class BagUse extends QF_Window<'Common/Win2_UseItem'> {
  private readonly amount = new Amount(this.view, this, this.step);
  private readonly m_nMaxUseNum = numberSetting(Setting.MOST_USED_AT_ONCE);
  private record!: BagUseData;
  private row!: RowOf<'Item'>;
  private m_nHaveNum = 0;
  private m_nCurMaxUseNum = 0;
  private m_hCallBack: Callback | null = null;

  constructor() {
    super('Common/Win2_UseItem');
    const { view } = this;
    view.getChild('bar_mon').on('change', this, this.update);
    view.getChild('btn_use').onClick(this, this.onClickOK);
    view.getChild('btn_batchuse').onClick(this, this.onClickUseAll);
  }

  override onDisplay(record: BagUseData): boolean {
    const item = itemRow(record.itemID);
    if (!item || !BagData.inst.getItemNum(record.itemID)) {
      if (item) openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: record.itemID });
      return false;
    }
    super.onDisplay(record);
    this.record = record;
    this.row = item;
    this.init();
    guideDone();
    return true;
  }

  protected override belongingsChanged(): void {
    if (!BagData.inst.getItemNum(this.record.itemID)) return this.closeInterface();
    this.updateCounts();
    this.amount.follow(this.suggested);
    this.update();
  }

  /** For panels that only need the count: the next confirmation passes it to `method` and does not use the item. */
  onCallback(caller: object | null, method: Fn, args: unknown[] = []): void {
    this.m_hCallBack = Callback.of(caller, method, args);
  }

  /** Fills in a count that the player can change. */
  propose(count: number): void {
    this.amount.choose(count);
    this.update();
  }

  private init(): void {
    const { view, record, row: item } = this;
    const { needValue } = record;
    this.m_hCallBack = null;
    this.setGrade(item.quality);
    if (needValue && item.type === Data.ITEM_TYPE_CD) record.maxValue = Math.ceil(needValue / amountPerItem(item));
    view.setPage('control', record.operType);
    this.updateCounts();
    if (record.operType === UsePage.level) {
      const levels = view.getChild('bar_mon');
      const [least, most] = item.data.split(',').map(Number);
      levels.min = least;
      // Players can hunt monsters up to one level above the strongest that they have beaten.
      levels.max = Math.max(least, Math.min(most, CharData.huntWildLv + 1));
      levels.value = levels.min;
    }
    this.amount.suggest(this.suggested);
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.ITEM}:${item.id}:0`, false);
    nameItem(view.getChild('txt_name'), item);
    view.getChild('com_word').title = item.desc;
    this.update();
  }

  /** The suggested count: as many items as are needed, or all that can be used at once. */
  private get suggested(): number {
    const { needValue } = this.record;
    return needValue ? Math.min(Math.ceil(needValue / amountPerItem(this.row)), this.m_nHaveNum) : this.m_nCurMaxUseNum;
  }

  /** Updates the number of owned items, and of those that can be used at once. */
  private updateCounts(): void {
    const { view, record } = this;
    this.m_nHaveNum = BagData.inst.getItemNum(record.itemID);
    this.m_nCurMaxUseNum = Math.min(this.m_nMaxUseNum, this.m_nHaveNum, record.maxValue || Infinity);
    const isLimited = USES.includes(record.operType) && this.m_nCurMaxUseNum < this.m_nHaveNum;
    view.getChild('btn_batchuse').title = isLimited
      ? TemplateReader.getLanguageById2(USE_SO_MANY_TEXT, this.m_nCurMaxUseNum)
      : TemplateReader.getLanguageById(Text.ALL);
    view.getChild('txt_value').text = `${TemplateReader.getLanguageById(Text.OWNED)}: ${this.m_nHaveNum}`;
  }

  private step(by: number): void {
    if (this.record.operType === UsePage.level) this.view.getChild('bar_mon').value += Math.sign(by);
    else this.amount.value += by;
    this.update();
  }

  update(): void {
    const { view, record, amount } = this;
    const page = record.operType;
    if (page === UsePage.level) {
      const levels = view.getChild('bar_mon');
      levels.value = Math.min(Math.max(levels.value, levels.min), levels.max);
      view.getChild('text_name').text = TemplateReader.getLanguageById(LEVEL_TEXT, [levels.value]);
    } else if (LIMITED.includes(page)) {
      if (amount.limitTo(this.m_nCurMaxUseNum) && record.maxTextPrompt) prompt(record.maxTextPrompt);
    } else if (page !== UsePage.once) {
      amount.limitTo(this.m_nHaveNum);
      showPrice(view.getChild('com_sell_price'), this.row.price, amount.value);
    }
  }

  onClickUseAll(): void {
    this.amount.value = USES.includes(this.record.operType) ? this.m_nCurMaxUseNum : this.m_nHaveNum;
    this.update();
    this.onClickOK();
  }

  onClickOK(): void {
    guideDone();
    const { itemID, operType, cityId } = this.record;
    const itemNum = this.amount.value;
    if (this.m_hCallBack) {
      this.m_hCallBack.runWith({ itemID, itemValue: itemNum });
      this.m_hCallBack = null;
    } else if (operType === UsePage.level) {
      BagLogic.sendUseItem({ itemID, itemNum: 1, selectLv: this.view.getChild('bar_mon').value });
    } else if (USES.includes(operType)) {
      sendUse({
        itemID,
        itemNum: operType === UsePage.once ? 1 : itemNum,
        cityId: Number(cityId) || undefined,
      });
    } else {
      BagLogic.sendSellItem({ itemID, itemNum });
    }
    this.closeInterface();
  }
}
