import { isOpenPubWish, askForMissingWishes } from './missingWishes';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { CampLogic } from '../hero/troops/CampLogic';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { DrawTotals } from './DrawTotals';
import { showRewards } from '../ui/widgets/showRewards';
import { BuyType } from './BuyType';
import { type Drawn, isDuplicate, isKnown, colorOf, bestOf, isTroop, isUnit, unitOf } from './drawnReward';
import { showDrawCost } from './drawControls';
import { PubLogic } from './PubLogic';
import type { PubShowParam } from './PubParams';
import { PubTab } from './PubTab';
import { RevealOrder } from './revealOrder';
import { type Card, fillCard, hideCard, swapPlaces, turnUp } from './drawnCard';
import { numberedName } from '../core/numberedName';

enum PubShowState {
  NULL,
  ITEM_FILLING,
  ITEM_SHOW,
  /** A window introduces a hero or troop type. */
  HERO_SHOW,
  END,
}

const DRAW_SOUND = 141;
const { API } = Proto;
/** Requests for draws that this window can show. */
const DRAW_REQUESTS: readonly number[] = [
  API.ProtoHero_HeroGoldOneRecruitReq,
  API.ProtoHero_HeroGoldTenRecruitReq,
  API.ProtoHero_HeroWgbyRecruitReq,
];
const CARD_COUNT = 10;
/** Index of the large card in the middle of ten. */
const MIDDLE_CARD = 2;
const FADE_IN_MS = 100;
const MS_BETWEEN_CARDS = 300;
const HALO_MS = 400;
const BACKGROUND_PAGES: Partial<Record<PubTab, number>> = {
  [PubTab.God]: 1,
  [PubTab.CROSS_SERVER]: 2,
  [PubTab.HERORECUIT]: 3,
  [PubTab.Army_Normal]: 4,
  [PubTab.Army_Senior]: 4,
};
const AGAIN_TEXT = 105349;
const TEN_AGAIN_TEXT = 702265;

/** Pages of the controller `c_hide`. The buttons are visible only in `DONE`. */
enum Progress {
  REVEALING,
  DONE,
  /** The player has drawn again, and the reply has not arrived yet. */
  WAITING,
}

/**
 * Animation of the heroes and items that the player has drawn. When the window closes, it lists the rewards of all
 * draws since it opened.
 *
 * `prepareCards` fills a card for each reward. After the opening animation, `revealCards` turns up one card after the
 * other, and a window introduces each hero or troop type. At the end, the player can draw again.
 */
export class PubShow extends QF_Dialog<'Pub/Pubshow1'> {
  private readonly cards: Card[];
  private m_param!: PubShowParam;
  private m_curState = PubShowState.NULL;
  /** Rewards of all draws since the window opened, for the list at the end. */
  private m_obtainData = new DrawTotals();
  /** Rewards of the last draw that are shown as cards. */
  private m_aryItem: Drawn[] = [];
  private order: RevealOrder | null = null;
  /** Index of the most precious reward. Its card is larger than the others. */
  private bestEntry = 0;
  /** The card that has changed places with the large card in the middle of ten. */
  private cardInMiddle: Card;

  constructor() {
    super('Pub/Pubshow1');
    const { view } = this;
    this.cards = Array.from({ length: CARD_COUNT }, (_, i) => view.getChild(numberedName('btn_', i + 1)));
    this.cardInMiddle = this.cards[MIDDLE_CARD];
    view.getChild('lod_bg').url = ResConfig.getPubShowBg();
    view.getChild('btn_close').onClick(this, this.finish);
    view.getChild('btn_ok').onClick(this, this.finish);
    view.getChild('btn_get').onClick(this, this.drawAgain);
    const forgetRewards = () => (this.m_obtainData = new DrawTotals());
    GameEventManager.on(GameEventType.SCENE_CHANGE_COMPLETE, PubShow, forgetRewards);
    this.coverScreen(view.getChild('lod_bg'));
  }

  isPlaying(): boolean {
    return ![PubShowState.NULL, PubShowState.END].includes(this.m_curState);
  }

  private nextCard(): void {
    this.order?.cardClosed();
  }

  /** Adds the rewards of a draw to the list that is shown at the end. */
  gather(rewards: readonly Drawn[], gifts: readonly string[]): void {
    this.m_obtainData.add(rewards, gifts);
  }

  /**
   * Plays the animation of a draw. If the window reopens after another one has closed, it shows all rewards of the last
   * draw at once.
   */
  override onDisplay(record: PubShowParam): boolean {
    const isReopened = record.isPanelBack;
    super.onDisplay(record);
    this.m_param = record;
    const { view } = this;
    view.alpha = 0;
    Tween.to(view, { alpha: 1 }, FADE_IN_MS);
    view.setPage('c_function', BACKGROUND_PAGES[record.tab] ?? 0);
    const buttonText = record.buyType === BuyType.ONE ? AGAIN_TEXT : TEN_AGAIN_TEXT;
    view.getChild('btn_get').title = TemplateReader.getLanguageById(buttonText);
    this.updateCost();

    // The window of the previous hero is still visible when this event is sent, so the next one opens a moment later.
    GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, this, () => timer.callLater(this, this.nextCard));
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.requestFailed);

    if (isReopened) {
      this.prepareCards();
      this.showAllCards();
      return true;
    }

    // Adds the rewards to the list that is shown when this window closes.
    this.gather(record.reward, record.gift);
    this.prepareCards();
    QF_SoundManager.playOtherSound(DRAW_SOUND);
    this.playOpening();
    return true;
  }

  /** Called when any request has failed. After a failed draw, the player can try again. */
  private requestFailed(code: number): void {
    if (DRAW_REQUESTS.includes(code) && this.isWaiting) this.view.setPage('c_hide', Progress.DONE);
  }

  /** Draws the rewards again, because the data of new heroes may arrive after the rewards are shown. */
  protected override belongingsChanged(): void {
    this.updateCost();
    this.fillCards();
  }

  override onHide(): void {
    super.onHide();
    this.order = null;
    this.m_curState = PubShowState.NULL;
  }

  private get isWaiting(): boolean {
    return this.view.findController('c_hide')?.selectedIndex === Progress.WAITING;
  }

  private updateCost(): void {
    showDrawCost(this.view.getChild('com_cost_gold'), this.m_param.tab, this.m_param.buyType);
  }

  // Preparing the rewards

  /**
   * Prepares at most `CARD_COUNT` rewards as cards, which are still hidden. Further rewards, and rewards without a
   * table row, appear only in the list that opens after this window.
   */
  private prepareCards(): void {
    this.m_curState = PubShowState.ITEM_FILLING;
    this.m_aryItem = this.m_param.reward.filter(isKnown).slice(0, CARD_COUNT);
    this.view.setPage('c_hide', Progress.REVEALING);
    this.bestEntry = bestOf(this.m_aryItem);
    this.placeCards();
    // The halo behind the best card appears when this card turns.
    const best = this.m_aryItem[this.bestEntry];
    const hasHalo = !!best && isUnit(best);
    const halo = this.view.getChild('lod_halo');
    Tween.clearAll(halo);
    halo.alpha = 0;
    halo.url = hasHalo ? ResConfig.getHeroHaloUrl(colorOf(best) - 1) : '';
    for (const card of this.cards) hideCard(card);
    this.fillCards();
  }

  /** A single card is in the middle anyway. Of several cards, the best one gets the large place in the middle. */
  private placeCards(): void {
    const middle = this.cards[MIDDLE_CARD];
    const isSingleCard = this.m_aryItem.length === 1;
    swapPlaces(this.cardInMiddle, middle);
    this.view.setPage('c_type', isSingleCard);
    this.cardInMiddle = isSingleCard ? middle : this.cards[this.bestEntry];
    swapPlaces(this.cardInMiddle, middle);
  }

  private showAllCards(): void {
    for (const [i, card] of this.cards.entries()) card.visible = i < this.m_aryItem.length;
    this.view.getChild('lod_halo').alpha = 1;
    this.end();
  }

  private fillCards(): void {
    for (const [i, drawn] of this.m_aryItem.entries()) fillCard(this.cards[i], drawn);
  }

  /** Plays the opening animation. Its label "change" starts a flash, after which the rewards appear. */
  private playOpening(): void {
    const opening = this.view.getTransition('ani_recuit');
    opening.setHook('change', Callback.of(this, this.playFlash));
    opening.play();
  }

  /** Plays a flash once and then begins to show the rewards. */
  private playFlash(): void {
    const whenOver = Callback.of(null, () => {
      // The window may have been closed meanwhile.
      if (this.m_curState === PubShowState.ITEM_FILLING) this.revealCards();
    });
    this.view.getChild('mc_ani').playOnce(whenOver);
  }

  // Showing the rewards one by one

  /** Starts to show the rewards, one every `MS_BETWEEN_CARDS`. */
  private revealCards(): void {
    this.m_curState = PubShowState.ITEM_SHOW;
    const order = new RevealOrder(this.m_aryItem.length, {
      reveal: (entry) => this.revealCard(order, entry),
      openCard: (entry) => this.openCard(entry),
      end: () => this.end(),
    });
    this.order = order;
    timer.loop(MS_BETWEEN_CARDS, this, this.tick);
    this.tick();
  }

  private tick(): void {
    const isHeroClosed = this.m_curState === PubShowState.HERO_SHOW && !this.order?.isCardOpen;
    if (isHeroClosed) this.m_curState = PubShowState.ITEM_SHOW;
    this.order?.tick();
  }

  /**
   * Turns up the card of a reward. When its face appears, a window introduces the hero or troop type. `order` decides
   * when the next reward appears.
   */
  private revealCard(order: RevealOrder, entry: number): void {
    const drawn = this.m_aryItem[entry];
    // The animation may end after another draw has replaced `this.order`.
    const isCurrent = () => this.order === order;
    turnUp(this.cards[entry], drawn, {
      turns: () => {
        if (entry === this.bestEntry) Tween.to(this.view.getChild('lod_halo'), { alpha: 1 }, HALO_MS);
      },
      showsFace: () => {
        if (isUnit(drawn) && isCurrent()) order.introduce(entry);
      },
      ends: () => {
        if (isCurrent()) order.animationEnded();
      },
    });
  }

  /**
   * Opens the window that introduces a hero or troop type, and returns whether it opens. The reply to the draw decides
   * whether the unit is new, because a draw can contain the same hero twice.
   */
  private openCard(entry: number): boolean {
    const drawn = this.m_aryItem[entry];
    const isNew = !isDuplicate(drawn);
    // The window reads from here whether the unit is new.
    const newUnits = isTroop(drawn) ? CampLogic.getCampMap : HeroLogic.getHeroMap;
    newUnits[drawn.itemId] = isNew;
    const skipCardIfNotOpened = Callback.of(this, (_window: unknown, isOpen: boolean) => {
      if (!isOpen) this.nextCard();
    });
    const isOpening = openPanel(PanelManageIdx.COMMON_HERO_SHOW, { isNew, ...unitOf(drawn) }, skipCardIfNotOpened);
    if (isOpening) this.m_curState = PubShowState.HERO_SHOW;
    return isOpening;
  }

  /** Called when all rewards are shown. */
  private end(): void {
    timer.clear(this, this.tick);
    this.m_curState = PubShowState.END;
    this.view.setPage('c_hide', Progress.DONE);
    GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  }

  // Taps on the buttons

  /**
   * Closes the window and lists the rewards of all draws since it opened. Then asks for new wishes if the draws have
   * fulfilled the last one.
   */
  private finish(): void {
    const { tab } = this.m_param;
    const { rewards, gifts: gift } = this.m_obtainData;
    this.m_obtainData = new DrawTotals();
    this.closeInterfaceAndRestore();
    const askForWishes = () => isOpenPubWish(tab);
    const askWhenListCloses = () => {
      const rewardWindow = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!;
      rewardWindow.onCallbackClose(null, askForWishes);
    };
    if (rewards.length) showRewards(rewards, { gift }, Callback.of(null, askWhenListCloses));
    else askForWishes();
    guideDone();
  }

  private drawAgain(): void {
    const { tab, buyType } = this.m_param;
    if (askForMissingWishes(tab)) return;
    const isRequested = PubLogic.onBuyMB(tab, buyType);
    if (isRequested) this.view.setPage('c_hide', Progress.WAITING);
  }
}
