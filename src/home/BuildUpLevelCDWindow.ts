import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { payOrSource, showPrice } from '../ui/widgets/costLine';
import { keepOffers } from './keepOffers';
import { BuildUpLevelCDWindowData } from './panelRecords';
import { type SpeedUp, speedUpCounts, suitingSpeedUps } from './speedUps';
import { buildingWork, researchWork, type Work } from './works';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { UsePage } from '../items/bag/bagRecords';
import { soldItem } from './soldItem';

const FINISH_NOW_TEXT = 713039;
const ASK_FINISH_TEXT = 702291;
const ASK_WASTE_TEXT = 702201;
const OWNED_TIME_TEXT = 702018;
const LATER_TEXT = 702015;
const TOMORROW_TEXT = 702016;
const TODAY_TEXT = 702017;
/** Id of the setting for the most seconds that an item may waste without a question to the player. */
const MOST_WASTE = 701047;
/** Value of `funid` for items that are also offered to players who own none. */
const ALWAYS_OFFERED = 4;
/** Highest level of the building or research at which the button "use" has an animated hint. */
const HINT_UP_TO = 7;
/** Page of the controller "c_style" for a technology in this window. */
const TECH_STYLE = 1;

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
 * Window to shorten a running upgrade or research: by items or for gold. The last seconds are free. `update` draws the
 * window each second, and closes it when the work has ended.
 */
export class BuildUpLevelCDWindow extends QF_Window<'Home/BuildUpLevelCDLayer'> {
  private m_param = new BuildUpLevelCDWindowData();
  private m_aryItems: Offer[] = [];
  /** The entries of `m_aryItems` that can be used or bought now. */
  private usable: Offer[] = [];
  /** Price in gold to finish at once. */
  private price = 0;
  /**
   * Level of the building or technology when the window was opened. A different level means that this upgrade has
   * ended, even if the next one is running already.
   */
  private levelAtOpening = 0;

  constructor() {
    super('Home/BuildUpLevelCDLayer');
    this.view.getChild('list_item').setRenderer(this, this.onRenderItem);
    this.view.getChild('btn_time_free').onClick(this, this.onFinish);
  }

  /** The construction or research that this window shortens. */
  private get work(): Work | null {
    const { landID, techID } = this.m_param;
    return techID ? researchWork(techID) : buildingWork(landID);
  }

  private readonly isRunning = (): boolean => {
    const { work } = this;
    // While the page is hidden, the server may start the next level before this client receives it: check the remaining
    // time too.
    return !!work?.endTime && work.level === this.levelAtOpening && work.getNeedTime() > 0;
  };

  /** Opens for a running construction or research, and keeps its remaining time up to date. */
  override onDisplay(record: BuildUpLevelCDWindowData | null = null): boolean {
    if (record) this.m_param = record;
    const { work } = this;
    if (!work?.endTime) return false;
    this.levelAtOpening = work.level;
    this.m_aryItems = [];
    super.onDisplay(record);
    this.setTitle({ nLanguageID: Text.SPEED_UP_BUILDING });

    const { view } = this;
    const isResearch = this.m_param.techID > 0;
    view.setPage('c_type', isResearch);
    view.getChild('com_tech').setPage('c_style', TECH_STYLE);
    const picture = isResearch ? view.getChild('com_tech').getChild('lod_icon') : view.getChild('lod_build_icon');
    picture.url = work.icon;
    view.getChild('txt_build_name').text =
      `${work.name}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${work.level}`;
    view.getChild('bar_build').max = work.fullTime;

    for (const type of [E.EVENT_PUBLIC_TIMER_1S, E.BUILD_UPDATE, E.TECH_UPDATE, E.UPDATE_LEFT_TIME])
      GameEventManager.on(type, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1FRAME, this, this.updateBar);
    this.update();
    this.updateBar();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Closes the windows that this one has opened, for example to choose a number of items. */
  override onHide(): void {
    super.onHide();
    for (const id of [P.BAG_USE_WND, P.COMMON_ITEM_ACCESSPOPUP, P.COMMON_ITEM_VIEWINFOPOPUP])
      ManageBasis.PanelManage.hidePanel(id);
  }

  private updateBar(): void {
    const { work, view } = this;
    if (work?.endTime) view.getChild('bar_build').value = work.fullTime - work.getNeedTime(false);
  }

  /** Shows the remaining time, the price to finish at once, and the items that shorten the time. */
  update(): void {
    const { work, view } = this;
    if (!work || !this.isRunning()) {
      this.closeInterface();
      return;
    }
    const secondsLeft = work.getNeedTime();
    // The last seconds are free.
    const secondsToPay = secondsLeft - work.freeTime;
    view.setPage('c_style', work.isFree);
    view.getChild('txt_time').text = ComFunConfig.frameTime(secondsLeft);
    view.getChild('txt_time_des').text = endText(work.endTime, secondsLeft);
    const finishButton = view.getChild('btn_time_free');
    finishButton.title = TemplateReader.getLanguageById(work.isFree ? Text.FREE : FINISH_NOW_TEXT);
    this.price = Math.max(0, Math.ceil(secondsToPay / numberSetting(Setting.SECONDS_PER_GOLD)));
    const price = view.getChild('lab_cost');
    price.icon = ResConfig.getUItemIconUrl(D.RESOURCE_ID_GOLD);
    price.title = String(this.price);

    this.usable = suitingSpeedUps(offersOf(work.shopType), secondsToPay);
    this.m_aryItems = work.isFree ? [] : keepOffers(this.m_aryItems, this.usable);
    view.getChild('list_item').numItems = this.m_aryItems.length;
    const ownedSeconds = this.usable.reduce((sum, item) => sum + item.seconds * item.owned, 0);
    view.getChild('txt_auto_item_total_vale').text =
      `${TemplateReader.getLanguageById(OWNED_TIME_TEXT)}: ${ComFunConfig.frameTime(ownedSeconds)}`;
  }

  /** Shows a speed-up item with a button to use it or, if the player owns none, to buy it. */
  private onRenderItem(index: number, row: UiOf<'Home/BuildUpLevelCDLayer.list_item_item'>): void {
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
    const isForNewPlayer = (this.work?.level ?? 0) <= HINT_UP_TO;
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
    const { work } = this;
    if (!work || !this.isRunning()) return;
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
    const { work } = this;
    if (!work || !this.isRunning() || count <= 0) return;
    const wastedSeconds = offer.seconds * count - work.getNeedTime();
    const send = () => work.speedUp(offer.itemID, count);
    if (wastedSeconds <= numberSetting(MOST_WASTE)) send();
    else this.ask(TemplateReader.getLanguageById2(ASK_WASTE_TEXT, Math.ceil(wastedSeconds / 60)), send);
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
      about: this.isRunning,
      content: TemplateReader.getLanguageById2(Text.ASK_BUY_FOR_GOLD, price, itemRow(itemID)?.name),
      okHandler: Callback.of(this, () => this.work?.speedUp(itemID, 1)),
    });
  }

  /** Finishes the construction or research at once: for free if little time is left, otherwise for gold. */
  private onFinish(): void {
    const { work } = this;
    if (!work) return;
    if (work.isFree) {
      guideDone();
      this.closeInterface();
      work.finishFree();
      return;
    }
    const canPay = payOrSource(`${ComSlot.ITEM}:${D.RESOURCE_ID_GOLD}:${this.price}`);
    if (canPay) this.ask(TemplateReader.getLanguageById2(ASK_FINISH_TEXT, this.price), work.finishForGold);
  }

  /** Asks the player to confirm. The question closes when the construction or research ends. */
  private ask(question: string, onYes: () => void): void {
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      about: this.isRunning,
      content: question,
      okHandler: Callback.of(null, onYes),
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

/** Says when the work ends: today, tomorrow, or on a later date. */
function endText(end: number, secondsLeft: number): string {
  const { time: now } = CharData;
  const days = TimeUtil.getTimeDiffDay(now, end);
  if (days > 1)
    return TemplateReader.getLanguageById2(LATER_TEXT, TimeUtil.getDateTimeStr(now + secondsLeft, TimeUtil.ymd_hms));
  return TemplateReader.getLanguageById2(days ? TOMORROW_TEXT : TODAY_TEXT, TimeUtil.getDateTimeStr(end, TimeUtil.hms));
}
