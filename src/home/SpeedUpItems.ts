import { costCount } from '../core/costs';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { UsePage } from '../items/bag/bagRecords';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice, payOrSource } from '../ui/widgets/costLine';
import { keepOffers } from './keepOffers';
import { soldItem } from './soldItem';
import { type SpeedUp, suitingSpeedUps, speedUpCounts } from './speedUps';
import type { Work } from './works';

const ASK_WASTE_TEXT = 702201;
/** Id of the setting for the most seconds that an item may waste without a question to the player. */
const MOST_WASTE = 701047;
/** Value of `funid` for items that are also offered to players who own none. */
const ALWAYS_OFFERED = 4;
/** Highest level of the building or research at which the button "use" has an animated hint. */
const HINT_UP_TO = 7;

type Row = UiOf<'Home/BuildUpLevelCDLayer.list_item_item'>;

interface Offer extends SpeedUp {
  itemID: number;
  cost: string;
}

/** Members of the panel `BAG_USE_WND`, which asks the player for a count. */
interface CountWindow {
  propose(count: number): void;
  onCallback(caller: object, method: (choice: { itemID: number; itemValue: number }) => void): void;
}

/**
 * List of the items that shorten a construction or research. The player can use those that he owns, and buy others.
 *
 * `running` returns the work while it is running, otherwise null. The player may answer a question after its end.
 */
export class SpeedUpItems {
  /** The rows of the list. A used-up item keeps its row, so that a repeated tap buys nothing. */
  private m_aryItems: Offer[] = [];
  /** The rows that can be used or bought now. The buttons of all others are disabled. */
  private usable: Offer[] = [];

  constructor(
    private readonly list: UiList<Row>,
    private readonly running: () => Work | null,
  ) {
    list.setRenderer(this, this.onRenderItem);
  }

  /** Called when the window opens for another construction or research. */
  clear(): void {
    this.m_aryItems = [];
  }

  /** Lists the items that suit the remaining time. The last seconds of a work are free, so they need no item. */
  update(work: Work): void {
    this.usable = suitingSpeedUps(offersOf(work.shopType), work.getNeedTime() - work.freeTime);
    this.m_aryItems = work.isFree ? [] : keepOffers(this.m_aryItems, this.usable);
    this.list.numItems = this.m_aryItems.length;
  }

  /** How much time all items together can save that the player owns. */
  get ownedSeconds(): number {
    return this.usable.reduce((sum, item) => sum + item.seconds * item.owned, 0);
  }

  /** Shows a speed-up item with a button to use it or, if the player owns none, to buy it. */
  private onRenderItem(index: number, row: Row): void {
    const offer = this.m_aryItems[index];
    const { itemID, owned, cost } = offer;
    const item = itemRow(itemID);

    row.name = `item_${itemID}`;
    row.setPage('c_button', !owned);
    ComSlot.setComSlot(row.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${BagData.inst.getItemNum(itemID)}`);
    row.getChild('txt_name').text = item?.name ?? '';
    row.getChild('txt_des').text = item?.desc ?? '';

    const useButton = row.getChild('btn_OK');
    const buyButton = row.getChild('btn_OK1');
    const price = row.getChild('lab_cost');
    // Only one of the two buttons is visible, depending on the page of `c_button`.
    useButton.enabled = buyButton.enabled = this.usable.includes(offer);
    useButton.title = TemplateReader.getLanguageById(Text.USE);
    const isForNewPlayer = (this.running()?.level ?? 0) <= HINT_UP_TO;
    useButton.setPage('c_ani', isForNewPlayer);
    buyButton.title = TemplateReader.getLanguageById(Text.BUY);
    price.visible = !owned;
    showPrice(price, cost);

    useButton.offClick(this, this.onUse);
    useButton.onClick(this, this.onUse, [offer]);
    buyButton.offClick(this, this.onBuy);
    buyButton.onClick(this, this.onBuy, [offer]);
  }

  /** Uses a speed-up item. If several would help, asks the player for their number and recommends one. */
  private onUse(offer: Offer): void {
    const work = this.running();
    if (!work) return;
    const { advised, most } = speedUpCounts(
      offer,
      work.getNeedTime() - work.freeTime,
      numberSetting(Setting.MOST_USED_AT_ONCE),
    );
    if (most <= 1) {
      this.use(offer, 1);
      return;
    }
    openPanel(
      P.BAG_USE_WND,
      { itemID: offer.itemID, operType: UsePage.limited, maxValue: most },
      Callback.of(this, (window: CountWindow | null) => {
        window?.propose(advised);
        window?.onCallback(this, ({ itemValue: chosen }) => this.use(offer, chosen));
      }),
    );
  }

  /** Uses speed-up items. If too many of their seconds would be wasted, asks the player first. */
  private use(offer: Offer, count: number): void {
    const work = this.running();
    if (!work || count <= 0) return;
    // Here the free seconds count too: an item that also covers them does not waste them.
    const wastedSeconds = offer.seconds * count - work.getNeedTime();
    const send = () => work.speedUp(offer.itemID, count);
    if (wastedSeconds <= numberSetting(MOST_WASTE)) send();
    else
      askDuringWork(TemplateReader.getLanguageById2(ASK_WASTE_TEXT, Math.ceil(wastedSeconds / 60)), send, this.running);
  }

  /** Buys a speed-up item and uses it at once, after the player has confirmed the price. */
  private onBuy({ itemID, cost }: Offer): void {
    if (!payOrSource(cost)) return;
    const price = costCount(cost);
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.BUY_BUILD_TECH_CD_ITEM,
      price,
      // Closes the question when the construction or research ends.
      about: () => !!this.running(),
      content: TemplateReader.getLanguageById2(Text.ASK_BUY_FOR_GOLD, price, itemRow(itemID)?.name),
      okHandler: Callback.of(this, () => this.running()?.speedUp(itemID, 1)),
    });
  }
}

/** The speed-up items that a shop sells, and how many of each the player owns. */
function offersOf(shopType: number): Offer[] {
  return ManageBasis.classes.ShopLogic.getShopData(shopType).aryItem.map(({ temShop }) => {
    const itemID = soldItem(temShop);
    const item = itemRow(itemID);
    return {
      itemID,
      cost: temShop.cost,
      seconds: Number(item?.data),
      owned: BagData.inst.getItemNum(itemID),
      isOnSale: item?.funid === ALWAYS_OFFERED,
    };
  });
}

/** Asks the player to confirm. The question closes when the construction or research ends. */
export function askDuringWork(question: string, onYes: () => void, running: () => Work | null): void {
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    about: () => !!running(),
    content: question,
    okHandler: Callback.of(null, onYes),
  });
}
