import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { ArrayUtil } from '../../core/ArrayUtil';
import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { NO_ANSWER, Requests } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { TurnCard } from './TurnCard';
import { TurnCountdown } from './TurnCountdown';
import { TurnOverData } from './TurnOverData';
import { TurnOverLogic } from './TurnOverLogic';
import type { TurnOverParam } from './TurnOverParam';
import { cardPrice, CARDS, freeTurns } from './turnOverRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
/** Requests that turn over one card, the free cards or all cards. */
const CARD_REQUESTS: readonly number[] = [
  API.ProtoCampaign_CampaignAcqOneTurnoverReq,
  API.ProtoCampaign_CampaignRateTurnoverReq,
  API.ProtoCampaign_CampaignAcqAllTurnoverReq,
];
const TURN_A_CARD_TEXT = 105362;
const TAP_OUTSIDE_TEXT = 106098;
const PRIVILEGE_DAYS_TEXT = 108540;
const PRIVILEGE_TIME_TEXT = 108541;
const PRICE_OF_ONE_TEXT = 901039;
const PRICE_OF_ALL_TEXT = 901040;
// Lengths of the animations in milliseconds
const FOLD_MS = 500;
const FLY_MS = 380;
const APPEAR_MS = 700;
const CARD_NAMES = ['com_card0', 'com_card1', 'com_card2', 'com_card3', 'com_card4'] as const;
/** The cards are shown face up, then turned over for free, then for gold. */
enum Phase {
  PREVIEW,
  FREE,
  PAID,
}

/**
 * Five reward cards, shown and then shuffled face down. Some can be turned over for free, the others for gold.
 *
 * The window opens during the battle, but `start` shows the cards only when the battle has ended. Then the player
 * shuffles them and taps one (`turnOver`), and the reply opens the card with its reward (`onCardsTurned`). When his
 * time is over (`TurnCountdown`), the remaining free cards are turned over at random, and the others show what he has
 * missed.
 */
export class TurnOver extends QF_Window<'FuBen/TurnOver'> {
  private readonly cards: TurnCard[];
  private offer: TurnOverParam | null = null;
  private hasStarted = false;
  /** The closing animation is running; further taps must not start it again. */
  private isLeaving = false;
  private isShuffled = false;
  private readonly countdown = new TurnCountdown(this.view, () => this.turnFreeCards());
  private freeCards = 0;
  private openedCards = 0;
  /** Rewards that no card has given to the player yet. */
  private rewards: string[] = [];
  /** Cards that the player has turned over and whose reward the server has not sent yet. */
  private requestedCards: TurnCard[] = [];

  constructor() {
    super('FuBen/TurnOver');
    const { view } = this;
    const row = view.getChild('com_cardani');
    this.cards = CARD_NAMES.map((name) => new TurnCard(row.getChild(name)));
    for (const card of this.cards) card.view.onClick(this, this.turnOver, [card]);
    view.getChild('lbl_cost').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('btn_begin').onClick(this, this.beginShuffle);
    view.getChild('btn_random').onClick(this, this.turnFreeCards);
    view.getChild('btn_end').onClick(this, this.turnFreeCardsNow);
    view.getChild('btn_all').onClick(this, this.takeAll);
    view.getChild('lod_close').onClick(this, this.onClickClose);
    if (SysGameConfig.NOSHOWPAYFLAG)
      for (const name of ['text_tips', 'text_tips6'] as const) view.getChild(name).alpha = 0;
  }

  /** Prepares the cards that the server has offered for a victory. They appear when the battle has ended. */
  override onDisplay(record: TurnOverParam): boolean {
    const isNewOffer = !!record.type && !!record.dropStr;
    if (isNewOffer) this.offer = record;
    // The window shows the previous cards again if there is no new offer.
    if (!this.offer) return false;
    if (SysGameConfig.GUIDE_ONGOING) {
      if (waitsForPrivilege(record)) return false;
      // The tutorial continues when the window has appeared.
      GameEventManager.event(GameEventType.GUIDE_SHOW_MASK);
      timer.once(APPEAR_MS, this, guideDone);
    }
    super.onDisplay(record);
    this.hasStarted = false;
    const hasGloryPrivilege = ActivityPrivilegeLogic.isRYTX();
    this.freeCards = freeTurns(hasGloryPrivilege);

    GameEventManager.on(GameEventType.BEGION_TURN_OVER, this, this.start);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showPrivilege);
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.victoryShown);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignAcqOneTurnoverReq, this, this.onCardsTurned as () => void);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignRateTurnoverReq, this, this.onCardsTurned as () => void);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignAcqAllTurnoverReq, this, this.onAllTaken);

    // If the victory window is already open, no event will start this window.
    const isVictoryShown = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.BATTLE_WIN);
    if (isVictoryShown) this.start();
    return true;
  }

  /** The cards stay hidden until the end of the battle. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.visible = this.hasStarted;
  }

  /**
   * The victory window may open after this window. Moves the cards in front of the victory window, and starts their
   * animation if the event for the end of the battle came too early.
   */
  private victoryShown({ panelID }: { panelID: number }): void {
    if (panelID !== PanelManageIdx.BATTLE_WIN) return;
    ManageBasis.PanelManage.AdjustmentUILevel(this.panelID, PanelManageLayer.POPUPLAYER);
    this.start();
  }

  /**
   * Shows the cards face up and starts the countdown. `BEGION_TURN_OVER` is sent whenever a reward window closes, so
   * only the first event counts.
   */
  private start(): void {
    if (this.hasStarted) return;
    this.hasStarted = true;
    this.visible = true;
    this.isShuffled = false;
    this.isLeaving = false;
    this.openedCards = 0;
    this.requestedCards = [];
    this.rewards = ArrayUtil.shuffle(splitList(this.offer!.dropStr));

    this.showPreview();
    this.countdown.start();
    this.showPrivilege();
    this.showFree();
    // A tap beside the window closes it only after the last card: `refresh` allows that.
    this.setMaskClick(false);
  }

  /** Shows all rewards before the shuffle. With the glory privilege, all cards are free. */
  private showPreview(): void {
    const { view } = this;
    const areAllFree = ActivityPrivilegeLogic.isRYTX();
    const hidesPrices = areAllFree || SysGameConfig.NOSHOWPAYFLAG;
    view.setPage('c_buy', areAllFree);
    view.setPage('c1', Phase.PREVIEW);
    view.getChild('text_tips3').text = TemplateReader.getLanguageById(TURN_A_CARD_TEXT);
    view.getChild('lbl_cost').title = String(TurnOverData.getAllCost());
    view.getChild('btn_end').visible = view.getChild('btn_all').visible = true;
    view.getChild('btn_random').enabled = true;
    view.getChild('ani_title').playOnce();
    this.cards.forEach((card, i) => {
      card.isTaken = false;
      card.view.setPage('c_buy', hidesPrices);
      card.showFace(this.rewards[i]);
    });
  }

  /** Says how long the player still has the glory privilege, with which all cards are free. */
  private showPrivilege(): void {
    const secondsLeft = ActivityPrivilegeLogic.inst.m_data.invalidTimeRYTX - CharData.time;
    const time =
      secondsLeft >= DAY
        ? TemplateReader.getLanguageById2(PRIVILEGE_DAYS_TEXT, Math.ceil(secondsLeft / DAY))
        : TemplateReader.getLanguageById2(PRIVILEGE_TIME_TEXT, ComFunConfig.frameTime(secondsLeft));
    this.view.getChild('text_tips5').text = secondsLeft > 0 ? time : '';
  }

  private showFree(): void {
    this.view.getChild('text_tips4').text = TemplateReader.getLanguageById2(
      Text.FREE_LEFT,
      Math.max(0, this.freeCards - this.openedCards),
    );
  }

  /** Called for a tap on "Shuffle". The player gets the full time again to choose his cards. */
  private beginShuffle(): void {
    this.countdown.giveFullTime();
    this.shuffle();
    guideDone();
  }

  /** Turns all cards face down and plays the animation that mixes them. Ignores taps until it has ended. */
  private shuffle(onShuffled?: () => void): void {
    const { view } = this;
    this.isShuffled = true;
    view.setPage('c1', Phase.FREE);
    view.touchable = false;
    for (const card of this.cards) card.turnFaceDown();
    const mixing = view.getChild('com_cardani').getTransition('ani_card');
    const endShuffle = () => {
      view.touchable = true;
      onShuffled?.();
    };
    timer.once(FOLD_MS, this, () => mixing.play(Callback.of(null, endShuffle)));
  }

  /** Price in gold of the next card; 0 while cards are free. Cards whose rewards are still to come count as turned. */
  private get price(): number {
    return cardPrice(
      TemplateReader.getGameConfig(Setting.CARD_PRICES),
      this.openedCards + this.requestedCards.length,
      ActivityPrivilegeLogic.isRYTX(),
    );
  }

  /** Turns over the card that the player has tapped. If it costs gold, asks him first. */
  private turnOver(card: TurnCard): void {
    if (!this.isShuffled || card.isOpen || this.requestedCards.includes(card)) return;
    const { price } = this;
    const requestCard = () => {
      if (CharData.isShortOfGold(price)) return;
      if (TurnOverLogic.sendAcqOneTurnoverReq(this.offer!.type)) this.requestedCards.push(card);
    };
    if (price) this.askPlayer(PRICE_OF_ONE_TEXT, price, MessageBoxID.YXSL_TURNOVER_COST, requestCard);
    else requestCard();
  }

  private askPlayer(text: TextId, price: number, popupID: number, onConfirm: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID,
      price,
      content: TemplateReader.getLanguageById2(text, price),
      okHandler: Callback.of(null, onConfirm),
    });
  }

  /**
   * Turns over the remaining free cards at random. When no free card is left, shows the rewards of the cards that the
   * player has not turned over.
   */
  private turnFreeCards(): void {
    if (!this.isShuffled) {
      this.shuffle(() => this.turnFreeCards());
      return;
    }
    const isWaitingForRewards = this.requestedCards.length > 0;
    if (isWaitingForRewards) return;
    const closedCards = this.cards.filter(({ isOpen }) => !isOpen);
    const freeLeft = Math.min(closedCards.length, this.freeCards - this.openedCards);
    if (freeLeft <= 0) {
      this.showMissedCards();
      return;
    }
    const isRequested = this.requestFreeCards(freeLeft);
    // The server only sends the rewards. The client chooses the cards that show them.
    if (isRequested) this.requestedCards = ArrayUtil.shuffle(closedCards).slice(0, freeLeft);
  }

  /** There is a request for a single card, one for all remaining free cards, and one for all five cards. */
  private requestFreeCards(count: number): boolean {
    const { type } = this.offer!;
    const areAllFree = this.freeCards >= CARDS;
    if (areAllFree) return TurnOverLogic.sendAcqAllTurnoverReq(type);
    return count === 1 ? TurnOverLogic.sendAcqOneTurnoverReq(type) : TurnOverLogic.sendRateTurnoverReq(type);
  }

  /** Called when the player does not want to choose: the remaining free cards are turned over at random. */
  private turnFreeCardsNow(): void {
    this.countdown.end();
    this.turnFreeCards();
    guideDone();
  }

  /** Buys the rewards of all five cards at once, after a question. They are free with the glory privilege. */
  private takeAll(): void {
    const price = TurnOverData.getAllCost();
    const { type } = this.offer!;
    if (CharData.isShortOfGold(price)) return;
    const requestAll = () => {
      // The player may have spent gold since the question was asked.
      if (CharData.isShortOfGold(price)) return;
      if (TurnOverLogic.sendAcqAllTurnoverReq(type)) this.countdown.stop();
    };
    if (price) this.askPlayer(PRICE_OF_ALL_TEXT, price, MessageBoxID.YXSL_TURNOVER_ALL_COST, requestAll);
    else requestAll();
  }

  /**
   * Shows the rewards that the server has sent for one or several cards. After the countdown, also shows what the other
   * cards would have given.
   */
  private onCardsTurned(dropStr: string): void {
    for (const reward of splitList(dropStr)) {
      // The card that has waited longest for its reward or, if none waits, the first closed one.
      const card = this.requestedCards.shift() ?? this.cards.find(({ isOpen }) => !isOpen);
      if (!card) break;
      // The other rewards remain for the cards that the player does not turn over.
      this.rewards.splice(this.rewards.lastIndexOf(reward), 1);
      card.isTaken = true;
      this.openedCards++;
      card.showFace(reward);
    }
    const isTimeOver = this.countdown.isOver && !SysGameConfig.GUIDE_ONGOING;
    if (isTimeOver) this.showMissedCards();
    else this.refresh();
  }

  /** The player has received all five rewards at once: turns over the cards that he has not opened himself. */
  private onAllTaken(): void {
    this.requestedCards = [];
    // The closed cards lie face down from now on, as after a shuffle.
    this.isShuffled = true;
    const otherCards = this.cards.filter(({ isTaken }) => !isTaken);
    // `rewards` no longer contains those of the cards that the player has opened.
    const otherRewards = ArrayUtil.shuffle([...this.rewards]);
    this.view.touchable = false;
    // If the player has not shuffled the cards, they still lie face up.
    for (const card of otherCards) card.turnFaceDown();
    timer.once(FOLD_MS, this, () => {
      this.view.touchable = true;
      otherCards.forEach((card, i) => {
        card.isTaken = true;
        card.showFace(otherRewards[i]);
      });
      this.finish();
    });
  }

  private showMissedCards(): void {
    for (const card of this.cards) if (!card.isOpen) card.showFace(this.rewards.shift(), { isMissed: true });
    this.finish();
  }

  /** All cards are open. Closes questions about their price, which have become pointless. */
  private finish(): void {
    MessageBox.remove(MessageBoxID.YXSL_TURNOVER_COST);
    MessageBox.remove(MessageBoxID.YXSL_TURNOVER_ALL_COST);
    this.openedCards = CARDS;
    this.refresh();
  }

  /** Updates texts, buttons and prices after a card was turned over. After the last card, the window can be closed. */
  private refresh(): void {
    const { view } = this;
    const isOver = this.openedCards >= CARDS;
    view.setPage('c1', this.openedCards >= this.freeCards ? Phase.PAID : Phase.FREE);
    this.showFree();
    view.getChild('text_tips3').text = TemplateReader.getLanguageById(isOver ? TAP_OUTSIDE_TEXT : TURN_A_CARD_TEXT);
    view.getChild('btn_end').visible = !isOver;
    if (isOver) {
      this.countdown.hide();
      // A tap on the dark layer behind the window now closes it.
      this.m_MaskCom?.offAll(this);
      this.m_MaskCom?.onClick(this, this.onClickClose);
    }

    // Each closed card shows what it costs to turn it over.
    const { price } = this;
    for (const card of this.cards) if (!card.isOpen) card.showPrice(price);
  }

  /** After a failed request, makes sure that the player can turn over more cards or close the window. */
  private onRequestFailed(code: number, errno: number): void {
    if (!CARD_REQUESTS.includes(code)) return;
    const isRefused = errno !== NO_ANSWER;
    if (isRefused) {
      this.endRequest();
      return;
    }
    // The connection was lost. If the server has received the request, its reply is among the missed messages.
    Requests.afterMissed(() => {
      const areCardsStillWaiting = this.requestedCards.length > 0;
      if (!areCardsStillWaiting) return;
      // The request never reached the server. After the countdown, requests the remaining free cards again.
      if (this.countdown.isOver) {
        this.requestedCards = [];
        this.turnFreeCards();
      } else this.endRequest();
    });
  }

  /** After a refused request: lets the player go on, or shows all cards if the countdown has ended. */
  private endRequest(): void {
    this.requestedCards = [];
    this.view.touchable = true;
    if (!this.isShuffled) return;
    if (this.countdown.isOver) this.showMissedCards();
    else this.refresh();
  }

  /**
   * Called when the player wants to close the window. While free cards are left, turns these over first, so that he
   * sees their rewards.
   */
  private onClickClose(): void {
    guideDone();
    const hasFreeCards = this.openedCards < this.freeCards;
    // No card can be turned over while the connection is lost, but the player must be able to close the window.
    if (hasFreeCards && ManageBasis.GameSocket.isConnected()) {
      this.turnFreeCardsNow();
      return;
    }
    if (this.isLeaving) return;

    // Lets the received cards fly away, then closes the window.
    this.isLeaving = true;
    const takenCards = this.cards.filter(({ isTaken }) => isTaken);
    for (const { view } of takenCards) view.getTransition('ani_fly').play();
    if (takenCards.length) timer.once(FLY_MS, this, this.closeInterfaceAndRestore);
    else this.closeInterfaceAndRestore();
  }

  override onHide(): void {
    super.onHide();
    this.countdown.stop();
    for (const card of this.cards) timer.clearAll(card);
    GameEventManager.event(GameEventType.TURNOVER_ONHIDE);
  }
}

/**
 * In one step of the tutorial, the player gets the glory privilege for a time, with which all cards are free. The cards
 * must not appear before he has it.
 */
function waitsForPrivilege({ freeGloryPrivilege }: TurnOverParam): boolean {
  const step = TemplateReader.getTemplateById(TemplateReader.GUIDE, SysGameConfig.GUIDE_CURSTEPID);
  return step?.action === 'getFreeGloryPrivilege' && !freeGloryPrivilege;
}
