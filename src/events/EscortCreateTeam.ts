import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { gameDay } from '../core/day';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitList, splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { CartRoll } from './CartRoll';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { BEST_CART, cargo, rateOf } from './escortRules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { CartRewards } from './CartRewards';
import { IsDoubleHours } from './escortDoubleHours';
import { confirmSetOff } from './sendCart';

// In this window, the player prepares a cart with goods, which then crosses the treasure map. Carts have five
// qualities, and better ones bring more rewards. The player can search for a better cart, or pay for the best one.
//
// `requestBetterCart` sends this request. The server's reply calls `showBetterCart`. An animation shows the new cart
// and how its rewards grow (`showGain`), and `draw` then enables the buttons again. Afterwards the player chooses the
// heroes who escort the cart (`sendCart.ts`), and it sets off.

const { API } = Proto;

const QUALITIES = [1, 2, 3, 4, 5] as const;
const DURATION_TEXT = 1128011;
const SEARCH_TEXT = 1128016;
const BUY_BEST_TEXT = 1128017;
/** Values of `refreshType`: a search may find a better cart, and `BUY_BEST` gets the best one for a higher price. */
const SEARCH = 0;
const BUY_BEST = 1;

const rowOf = (quality: number) => TemplateReader.getTemplateById(TemplateReader.EXPRESS, quality);
const areaName = (id: number | string | undefined) =>
  TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, id ?? 0)?.name ?? '';

/** Window in which the player prepares his next cart. */
export class EscortCreateTeam extends QF_Window<'AcEvent/Com_expressquility'> {
  /**
   * Quality of the highlighted cart. That is the player's cart (`EscortData.escortQuality`), except while the search
   * animation highlights one cart after another.
   */
  CurrShowQuality = 1;
  /** Factor for all rewards at this time. */
  private RewardRate = 1;
  private readonly searchAnimation = new CartRoll((quality) => this.highlightCart(quality));
  private readonly rewards = new CartRewards(this.view.getChild('lst_item'));

  constructor() {
    super('AcEvent/Com_expressquility');
    const { view } = this;
    for (const quality of QUALITIES) {
      const cart = view.getChild(`com_quality${quality}`);
      const row = rowOf(quality);
      cart.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(row?.picture ?? '');
      cart.getChild('text_pressname').text = row?.name ?? '';
      cart.getChild('text_end').text = areaName(row?.city);
      cart.getChild('text_start').text = areaName(row?.start);
      cart.getChild('com_star').setPage('c_star', quality);
      cart.onClick(this, () => this.previewRewards(quality));
    }
    const gold = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('lab_money').icon = view.getChild('lab_money1').icon = gold;
    view.getChild('lab_money').title = TemplateReader.getGameConfig(Setting.ESCORT_REFRESH);
    view.getChild('btn_improve').onClick(this, () => this.requestBetterCart(SEARCH));
    view.getChild('btn_best_improve').onClick(this, () => this.requestBetterCart(BUY_BEST));
    view.getChild('btn_go').onClick(this, confirmSetOff);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.showOwnCart();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateRewardRate);
    GameEventManager.onMsg(API.ProtoEscort_EscortGetBaseEscortInfoReq, this, this.showOwnCart);
    GameEventManager.onMsg(API.ProtoEscort_EscortEscortMarchSetOffReq, this, this.closeInterface);
    GameEventManager.onMsg(API.ProtoEscort_EscortRefreshEscortQualityReq, this, this.showBetterCart);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.searchAnimation.stop();
    this.rewards.stop();
  }

  /** Shows the player's cart when the window opens or new data arrives. Ends the animation of a better cart. */
  private showOwnCart(): void {
    this.searchAnimation.stop();
    timer.clear(this, this.draw);
    this.CurrShowQuality = EscortData.inst.escortQuality;
    this.updateRewardRate();
    this.draw();
  }

  /**
   * Called every second. Shows how much the rewards are raised now. They are doubled in certain hours, and grow with
   * the number of the player's carts that have set off today and are still on the road.
   */
  private updateRewardRate(): void {
    const { time: now } = CharData;
    const data = EscortData.inst;
    const isDouble = IsDoubleHours();
    const cartsOnRoad = data.MyEscortRouteArr.filter(
      ({ createTime, estimateTime }) => estimateTime > now && gameDay(createTime) === gameDay(now),
    );
    const cartsFactor = rateOf(TemplateReader.getGameConfig(Setting.ESCORT_RATES), cartsOnRoad.length);
    this.view.getChild('text_des1').text = isDouble ? '100%' : '0%';
    this.view.getChild('text_des2').text = `${Math.round(100 * cartsFactor - 100)}%`;
    this.RewardRate = (isDouble ? 2 : 1) * cartsFactor;
  }

  /** Shows the carts, the rewards of the highlighted one, and what a better cart costs. */
  private draw(): void {
    const { view } = this;
    const {
      overEscortNum: escortsLeft,
      maxEscortNum,
      refreshEscortNum: searchesToday,
      escortQuality,
    } = EscortData.inst;
    const hasBestCart = escortQuality >= BEST_CART;
    // The first search of a day is free.
    const costsGold = !!searchesToday;

    view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.ESCORTS_LEFT, escortsLeft, maxEscortNum);
    for (const quality of QUALITIES) {
      const timeOnRoad = ComFunConfig.frameTime((EscortData.inst.escortTime[quality] ?? 0) / 1000);
      const cart = view.getChild(`com_quality${quality}`);
      cart.getChild('text_time').text = TemplateReader.getLanguageById2(DURATION_TEXT, timeOnRoad);
    }

    view.setPage('c_type', costsGold);
    view.getChild('lab_money1').title = String(this.bestPrice());
    view.setPage('c_quility', hasBestCart);
    view.getChild('btn_go').setPage('c_ani', hasBestCart);
    this.highlightCart(this.CurrShowQuality);
    this.rewards.show(this.rewardsOf(this.CurrShowQuality));
    this.enableImproving(!hasBestCart);
  }

  /** Gold for the best cart. The price depends on the quality that the player has already found. */
  private bestPrice(): number {
    const pricesByQuality = splitPlaces(TemplateReader.getGameConfig(Setting.ESCORT_BEST));
    return Number(pricesByQuality[EscortData.inst.escortQuality - 1] ?? 0);
  }

  private highlightCart(shownQuality: number): void {
    this.CurrShowQuality = shownQuality;
    for (const quality of QUALITIES)
      this.view.getChild(`com_quality${quality}`).setPage('c_select', quality === shownQuality);
  }

  /** Rewards that a cart of this quality would bring now. */
  private rewardsOf(quality: number): string[] {
    const row = rowOf(quality);
    return splitList(cargo([row?.reward1 ?? '', row?.reward2 ?? ''], this.RewardRate));
  }

  private enableImproving(allowed: boolean): void {
    this.view.getChild('btn_improve').enabled = this.view.getChild('btn_best_improve').enabled = allowed;
  }

  /** Shows the rewards of the tapped cart in a bubble. */
  private previewRewards(quality: number): void {
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      title: TemplateReader.getLanguageById(Text.CART_REWARDS),
      ArrowState: BubblePosition.ABOVE,
      BoxCom: this.view.getChild(`com_quality${quality as 1}`),
      reward: this.rewardsOf(quality).join(','),
    });
  }

  // Searching for a better cart

  /**
   * Searches for a better cart or buys the best one. Asks first if it costs gold: the first search of a day is free.
   */
  private requestBetterCart(refreshType: number): void {
    const isSearch = refreshType === SEARCH;
    const send = () => EscortLogic.sendRefreshEscortQuality(refreshType);
    const isFree = isSearch && !EscortData.inst.refreshEscortNum;
    if (isFree) {
      send();
      return;
    }
    const price = isSearch ? Number(TemplateReader.getGameConfig(Setting.ESCORT_REFRESH)) : this.bestPrice();
    if (CharData.isShortOfGold(price)) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById2(isSearch ? SEARCH_TEXT : BUY_BEST_TEXT, price),
      popupID: isSearch ? MessageBoxID.ESCORT_USE_GOLD : MessageBoxID.ESCORT_BEST,
      price,
      // Closes the question if the player has got a better cart meanwhile.
      about: () => EscortData.inst.escortQuality,
      okHandler: Callback.of(null, send),
    });
  }

  /** Called when the server has answered a request for a better cart. Only a search is animated. */
  private showBetterCart(refreshType: number): void {
    // A second request must wait until the result is shown: `draw` enables the buttons again.
    this.enableImproving(false);
    // Before the animation, which changes `CurrShowQuality`.
    const oldQuality = this.CurrShowQuality;
    const newQuality = EscortData.inst.escortQuality;
    if (refreshType === SEARCH) {
      this.searchAnimation.start(oldQuality, newQuality, () => this.showGain(oldQuality, newQuality));
      return;
    }
    this.highlightCart(newQuality);
    this.showGain(oldQuality, newQuality);
  }

  /**
   * Animates the rewards from those of the previous cart to those of the better one. Then `draw` shows the new cart.
   */
  private showGain(oldQuality: number, newQuality: number): void {
    const isBetter = newQuality > oldQuality;
    if (!isBetter) {
      this.draw();
      return;
    }
    const msUntilAllHaveGrown = this.rewards.grow(this.rewardsOf(oldQuality), this.rewardsOf(newQuality));
    timer.once(msUntilAllHaveGrown, this, this.draw);
  }
}
