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
import { clamp } from '../../engine/clamp';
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
/** Pages on which the player uses items. On all other pages he sells them (`isSelling`). */
const USE_PAGES: readonly number[] = [UsePage.count, UsePage.once, UsePage.limited, UsePage.level];

/** How much an item gives: an amount of a resource, or a number of seconds. */
function amountPerItem(item: RowOf<'Item'>): number {
  const isTimeSaver = item.type === Data.ITEM_TYPE_CD;
  if (isTimeSaver) return Number(item.data) || 1;
  if (item.type !== Data.ITEM_TYPE_USE || item.funid === ONE_BY_ONE) return 1;
  // "type:resource:amount"
  return Number(item.data.split(':')[2]) || 1;
}

/**
 * Window that asks how many of an item to use or to sell. For an item that calls a monster, it asks for the monster's
 * level instead. `operType` of the record (`UsePage`) decides between these.
 *
 * The window suggests a count, which follows the number of owned items until the player chooses another one (`amount`).
 * Each change of the count or the level calls `update`, which limits it. `onClickOK` uses or sells the items.
 */
export class BagUse extends QF_Window<'Common/Win2_UseItem'> {
  /** The input field for the count, with its buttons. */
  private readonly amount = new Amount(this.view, this, this.step);
  private record!: BagUseData;
  private row!: RowOf<'Item'>;
  /** Number of items that the player has. He can sell all of them, but not always use all of them at once. */
  private m_nHaveNum = 0;
  /** How many of them he can use at once. */
  private m_nCurMaxUseNum = 0;
  /** How many items can be used at once, whatever the item. */
  private readonly m_nMaxUseNum = numberSetting(Setting.MOST_USED_AT_ONCE);
  /** Receives the count instead of the server; see `onCallback`. */
  private m_hCallBack: Callback | null = null;

  constructor() {
    super('Common/Win2_UseItem');
    const { view } = this;
    view.getChild('bar_mon').on('change', this, this.update);
    view.getChild('btn_use').onClick(this, this.onClickOK);
    view.getChild('btn_batchuse').onClick(this, this.onClickUseAll);
  }

  /** Opens the window. If the player has none of the items, shows where to get them instead. */
  override onDisplay(record: BagUseData): boolean {
    const { itemID } = record;
    const item = itemRow(itemID);
    if (!item) return false;
    if (!BagData.inst.getItemNum(itemID)) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID });
      return false;
    }
    super.onDisplay(record);
    this.record = record;
    this.row = item;
    this.init();
    guideDone();
    return true;
  }

  /** Shows the item and suggests how many of it to use. */
  private init(): void {
    const { view, record, row: item } = this;
    // Forgets the callback of the panel that used this window before. `onCallback` sets the next one.
    this.m_hCallBack = null;
    this.setGrade(item.quality);
    view.setPage('control', record.operType);
    this.updateCounts();

    if (record.operType === UsePage.level) {
      // The data of an item that calls a monster have the form "lowest level,highest level".
      const [lowest, highest] = item.data.split(',').map(Number);
      const levels = view.getChild('bar_mon');
      levels.min = lowest;
      // Players can hunt monsters up to one level above the strongest that they have beaten.
      levels.max = clamp(CharData.huntWildLv + 1, lowest, highest);
      levels.value = levels.min;
    }

    this.amount.suggest(this.suggested);
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.ITEM}:${item.id}:0`, false);
    nameItem(view.getChild('txt_name'), item);
    view.getChild('com_word').title = item.desc;
    this.update();
  }

  protected override belongingsChanged(): void {
    if (!BagData.inst.getItemNum(this.record.itemID)) return this.closeInterface();
    this.updateCounts();
    // Changes the count only if the player has not chosen one.
    this.amount.follow(this.suggested);
    this.update();
  }

  /** For panels that only need the count: the next confirmation passes it to `method` and does not use the item. */
  onCallback(caller: object | null, method: Fn, args: unknown[] = []): void {
    this.m_hCallBack = Callback.of(caller, method, args);
  }

  /** For other panels: fills in a count instead of the suggested one. The player can change it. */
  propose(count: number): void {
    this.amount.choose(count);
    this.update();
  }

  /** The suggested count: as many items as are needed, or all that can be used at once. */
  private get suggested(): number {
    const { needValue } = this.record;
    if (!needValue) return this.m_nCurMaxUseNum;
    return Math.min(Math.ceil(needValue / amountPerItem(this.row)), this.m_nHaveNum);
  }

  /** Updates the number of owned items, and of those that can be used at once. */
  private updateCounts(): void {
    const { view, record, row: item, m_nMaxUseNum: limitForAllItems } = this;
    const owned = BagData.inst.getItemNum(record.itemID);
    // Items that shorten a waiting time: no more than cover it, because the others would be wasted. For other items, the
    // panel that opens this window can set a limit.
    const { needValue: waitingSeconds } = record;
    const shortensWaiting = item.type === Data.ITEM_TYPE_CD && waitingSeconds > 0;
    const limitForItem = shortensWaiting ? Math.ceil(waitingSeconds / amountPerItem(item)) : record.maxValue;
    const mostUsable = Math.min(owned, limitForAllItems, limitForItem || Infinity);
    this.m_nHaveNum = owned;
    this.m_nCurMaxUseNum = mostUsable;
    const canUseAll = this.isSelling || mostUsable === owned;
    view.getChild('btn_batchuse').title = canUseAll
      ? TemplateReader.getLanguageById(Text.ALL)
      : TemplateReader.getLanguageById2(USE_SO_MANY_TEXT, mostUsable);
    view.getChild('txt_value').text = `${TemplateReader.getLanguageById(Text.OWNED)}: ${owned}`;
  }

  /** Called for the buttons -10, -1, +1 and +10. They change the count, or the level of the monster by one. */
  private step(change: number): void {
    if (this.record.operType === UsePage.level) this.view.getChild('bar_mon').value += Math.sign(change);
    else this.amount.value += change;
    this.update();
  }

  private get isSelling(): boolean {
    return !USE_PAGES.includes(this.record.operType);
  }

  /** Limits the chosen count or level to what is possible, and shows the price of items that the player sells. */
  update(): void {
    const { view, amount } = this;
    const { operType: page, maxTextPrompt: limitText } = this.record;
    if (this.isSelling) {
      amount.limitTo(this.m_nHaveNum);
      showPrice(view.getChild('com_sell_price'), this.row.price, amount.value);
    } else if (page === UsePage.level) {
      const levels = view.getChild('bar_mon');
      levels.value = clamp(levels.value, levels.min, levels.max);
      view.getChild('text_name').text = TemplateReader.getLanguageById(LEVEL_TEXT, [levels.value]);
    } else if (page !== UsePage.once) {
      const wasTooHigh = amount.limitTo(this.m_nCurMaxUseNum);
      if (wasTooHigh && limitText) prompt(limitText);
    }
  }

  onClickUseAll(): void {
    this.amount.value = this.isSelling ? this.m_nHaveNum : this.m_nCurMaxUseNum;
    this.update();
    this.onClickOK();
  }

  /** Uses or sells the chosen number of items, or passes the number to the panel that has asked for it. */
  onClickOK(): void {
    // Ends the tutorial's step, if it has asked for this tap.
    guideDone();
    const { itemID } = this.record;
    const { value: itemNum } = this.amount;
    if (this.m_hCallBack) {
      this.m_hCallBack.runWith({ itemID, itemValue: itemNum });
      this.m_hCallBack = null;
    } else if (this.isSelling) BagLogic.sendSellItem({ itemID, itemNum });
    else this.useItems(itemNum);
    this.closeInterface();
  }

  /** Uses the items, or a single one for a monster of the chosen level. */
  private useItems(chosenCount: number): void {
    const { itemID, operType, cityId } = this.record;
    if (operType === UsePage.level) {
      const { value: monsterLevel } = this.view.getChild('bar_mon');
      BagLogic.sendUseItem({ itemID, itemNum: 1, selectLv: monsterLevel });
      return;
    }
    const itemNum = operType === UsePage.once ? 1 : chosenCount;
    sendUse({ itemID, itemNum, cityId: Number(cityId) || undefined });
  }
}
