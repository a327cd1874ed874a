import { BattleType } from '../core/BattleType';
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
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { TweenEffect } from '../ui/framework/TweenEffect';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CartRoll } from './CartRoll';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { BEST_CART, cargo, rateOf } from './escortRules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';

// In this window, the player prepares a cart with goods, which then crosses the treasure map. Carts have five
// qualities, and better ones bring more rewards. The player can search for a better cart, or pay for the best one.
//
// `requestBetterCart` sends this request. The server's reply calls `showRefreshed`, an animation shows what the player
// has won (`showGain`), and `UpData` then enables the buttons again. Afterwards the player chooses the heroes who
// escort the cart (`chooseTeam`), and it sets off.

const { API } = Proto;

const QUALITIES = [1, 2, 3, 4, 5] as const;
const DURATION_TEXT = 1128011;
const SEARCH_TEXT = 1128016;
const BUY_BEST_TEXT = 1128017;
const NOT_DOUBLED_TEXT = 1128027;
/** Values of `refreshType`: a search may find a better cart, and `BUY_BEST` gets the best one for a higher price. */
const SEARCH = 0;
const BUY_BEST = 1;
const MS_BETWEEN_ROWS = 250;
const COUNT_UP_MS = 600;

const rowOf = (quality: number) => TemplateReader.getTemplateById(TemplateReader.EXPRESS, quality);
const areaName = (id: number | string | undefined) =>
  TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, id ?? 0)?.name ?? '';

/** Window in which the player prepares his next cart. */
export class EscortCreateTeam extends QF_Window<'AcEvent/Com_expressquility'> {
  /** Quality of the highlighted cart. During the search animation this is not the player's cart. */
  CurrShowQuality = 1;
  /** The rewards in the list, "type:id:amount" each. */
  private RewardArr: string[] = [];
  /** Factor for all rewards at this time (see `RateUpData`). */
  private RewardRate = 1;
  private readonly searchAnimation = new CartRoll((quality) => this.highlightCart(quality));
  private readonly rewards = this.view.getChild('lst_item');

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
    this.rewards.setRenderer(this, this.drawReward);
    view.getChild('btn_improve').onClick(this, () => this.requestBetterCart(SEARCH));
    view.getChild('btn_best_improve').onClick(this, () => this.requestBetterCart(BUY_BEST));
    view.getChild('btn_go').onClick(this, this.confirmSetOff);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.showOwnCart();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.RateUpData);
    GameEventManager.onMsg(API.ProtoEscort_EscortGetBaseEscortInfoReq, this, this.showOwnCart);
    GameEventManager.onMsg(API.ProtoEscort_EscortEscortMarchSetOffReq, this, this.closeInterface);
    GameEventManager.onMsg(API.ProtoEscort_EscortRefreshEscortQualityReq, this, this.showRefreshed);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.searchAnimation.stop();
  }

  private showOwnCart(): void {
    this.searchAnimation.stop();
    this.CurrShowQuality = EscortData.inst.escortQuality;
    this.RateUpData();
    this.UpData();
  }

  /**
   * Shows how much the rewards are raised now. They are doubled in certain hours, and grow with the number of the
   * player's carts that have set off today and are still on the road.
   */
  private RateUpData(): void {
    const { time: now } = CharData;
    const data = EscortData.inst;
    const isDouble = data.IsDoubleHours();
    const cartsOnRoad = data.MyEscortRouteArr.filter(
      ({ createTime, estimateTime }) => estimateTime > now && gameDay(createTime) === gameDay(now),
    );
    const cartsFactor = rateOf(TemplateReader.getGameConfig(Setting.ESCORT_RATES), cartsOnRoad.length);
    this.view.getChild('text_des1').text = isDouble ? '100%' : '0%';
    this.view.getChild('text_des2').text = `${Math.round(100 * cartsFactor - 100)}%`;
    this.RewardRate = (isDouble ? 2 : 1) * cartsFactor;
  }

  /** Shows the carts, the rewards of the highlighted one, and what a better cart costs. */
  private UpData(): void {
    // The animation of a better cart has set this timer. It may still run if new data arrives before its end.
    timer.clear(this, this.UpData);
    const { view } = this;
    const {
      overEscortNum: escortsLeft,
      maxEscortNum,
      refreshEscortNum: searchesToday,
      escortQuality,
    } = EscortData.inst;
    const hasBestCart = escortQuality >= BEST_CART;
    const isSearchFree = !searchesToday;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.ESCORTS_LEFT, escortsLeft, maxEscortNum);
    for (const quality of QUALITIES) {
      const timeOnRoad = ComFunConfig.frameTime((EscortData.inst.escortTime[quality] ?? 0) / 1000);
      const cart = view.getChild(`com_quality${quality}`);
      cart.getChild('text_time').text = TemplateReader.getLanguageById2(DURATION_TEXT, timeOnRoad);
    }
    view.setPage('c_type', !isSearchFree);
    view.getChild('lab_money1').title = String(this.bestPrice());
    view.setPage('c_quility', hasBestCart);
    view.getChild('btn_go').setPage('c_ani', hasBestCart);
    this.highlightCart(this.CurrShowQuality);
    this.showRewards(this.rewardsOf(this.CurrShowQuality));
    this.enableSearch(!hasBestCart);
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

  private showRewards(entries: string[]): void {
    this.RewardArr = entries;
    this.rewards.numItems = entries.length;
  }

  /** Rewards that a cart of this quality would bring now. */
  private rewardsOf(quality: number): string[] {
    const row = rowOf(quality);
    return splitList(cargo([row?.reward1 ?? '', row?.reward2 ?? ''], this.RewardRate));
  }

  private drawReward(index: number, item: UiOf<'AcEvent/Com_expressquility.lst_item_item'>): void {
    item.getChild('ani_item').visible = false;
    item.getChild('ani_item').playing = false;
    ComSlot.setComSlot(item.getChild('btn_item'), this.RewardArr[index]);
  }

  private enableSearch(allowed: boolean): void {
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

  /** Searches for a better cart or buys the best one. Asks first if it costs gold: the first search of a day is free. */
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
      about: () => EscortData.inst.escortQuality,
      okHandler: Callback.of(null, send),
    });
  }

  /** Called when the server has answered a request for a better cart. Only a search is animated. */
  private showRefreshed(refreshType: number): void {
    // A second request must wait until the result is shown: `UpData` enables the buttons again.
    this.enableSearch(false);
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
   * Animates the amounts of the rewards from those of the previous cart to those of the better one. They begin to grow row
   * by row. When the last one has finished, `UpData` shows the new cart.
   */
  private showGain(oldQuality: number, newQuality: number): void {
    const isBetter = newQuality > oldQuality;
    if (!isBetter) {
      this.UpData();
      return;
    }
    const oldAmounts = this.amountsOf(oldQuality);
    const newAmounts = this.amountsOf(newQuality);
    const oldAmountOf = (item: string) => oldAmounts.get(item) ?? 0;
    const hasNewKinds = oldAmounts.size !== newAmounts.size;
    // The list needs a row for each new kind of items. Its amount grows from 0.
    if (hasNewKinds) this.showRewards([...newAmounts.keys()].map((item) => `${item}:${oldAmountOf(item)}`));
    [...newAmounts].forEach(([item, amount], i) => {
      const grow = () => this.countUpReward(i, oldAmountOf(item), amount);
      timer.once(MS_BETWEEN_ROWS * i, this, grow, [], false);
    });
    const msUntilAllHaveGrown = MS_BETWEEN_ROWS * (newAmounts.size - 1) + COUNT_UP_MS;
    timer.once(msUntilAllHaveGrown, this, this.UpData);
  }

  /** Flashes a reward and counts its amount up. */
  private countUpReward(index: number, from: number, to: number): void {
    const item = this.rewards.getChildAt(index) as UiOf<'AcEvent/Com_expressquility.lst_item_item'> | null;
    if (!item) return;
    const flash = item.getChild('ani_item');
    flash.playOnce();
    const amount = item.getChild('btn_item').findChild('text_num');
    if (amount) TweenEffect.inst.playNum(from, to, amount, COUNT_UP_MS, false, 2);
  }

  /** Amounts of the rewards of a cart, by "type:id" of the item. */
  private amountsOf(quality: number): Map<string, number> {
    return new Map(
      this.rewardsOf(quality).map((reward) => {
        const [type, id, amount] = reward.split(':');
        return [`${type}:${id}`, Number(amount)];
      }),
    );
  }

  // Sending the cart

  /** Outside the hours with double rewards, asks whether the cart shall set off nevertheless. */
  private confirmSetOff(): void {
    if (EscortData.inst.IsDoubleHours()) {
      this.chooseTeam();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById(NOT_DOUBLED_TEXT),
      popupID: MessageBoxID.ESCORT_NO_DOUBLE_HOURS,
      okHandler: Callback.of(this, this.chooseTeam),
    });
  }

  /** Lets the player choose the escort, without heroes who are still on the road with another cart. Then sends the cart. */
  private chooseTeam(): void {
    const cartsOnRoad = EscortData.inst.MyEscortRouteArr.filter(({ estimateTime }) => estimateTime > CharData.time);
    const busyHeroes = cartsOnRoad.flatMap(({ ownHeroIdsStr }) => ownHeroIdsStr.split(',').filter(isHeroUid));
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_ESCORT,
      aryHero: heroCandidates('', busyHeroes),
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(null, (team: readonly (number | string)[]) =>
        EscortLogic.sendEscortMarchSetOff(team.filter(isHeroUid).join(',')),
      ),
    });
  }
}

/** False for an empty place in a team, and for the negative number that marks the kind of a march. */
function isHeroUid(uid: number | string): boolean {
  return Number(uid) > 0;
}
