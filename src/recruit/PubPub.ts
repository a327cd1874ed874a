import { isFree, freeDrawText } from './freeDraws';
import { isPoolRed } from './poolDots';
import { getFunctionID, isOpen } from './openPools';
import { HeroFigures } from '../pvp/HeroFigures';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { Text, type TextId } from '../core/texts';
import { Proto } from '../proto/Proto';
import {
  type DrawControls,
  drawControls,
  flashTen,
  pointAt,
  refreshSoon,
  showDrawCosts,
  showDrawDots,
  hideArrow,
} from './drawControls';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { timeLeft } from '../activity/timeLeft';
import { explain } from '../core/explain';
import { Page } from '../ui/framework/Page';
import { BuyType } from './BuyType';
import { PubTab } from './PubTab';
import { refreshRecuitSub, refreshTimeReciutUpdate } from './subscriptionEntry';
import { askForMissingWishes } from './missingWishes';
import { drawPoolCard, heroOnCard, type PoolCard } from './heroPoolCard';

/** Pages of the controller `c1`: the page has another look for the pool of the limited hero. */
enum PageLook {
  OTHER_POOLS = 0,
  LIMITED_HERO = 3,
}

/** Pages of the controller `c_freeTime`, for the text about free draws. */
enum FreeDrawText {
  SHOWN,
  HIDDEN,
}

const { HERORECUIT, PUB_GOD } = ActivityDefineType;
/** Help texts of the events' pools. */
const RULES: Partial<Record<PubTab, TextId>> = { [PubTab.God]: 9900195, [PubTab.HERORECUIT]: 9900216 };

/**
 * Page of the hero pools (sets of heroes and items that a draw can bring): the senior and the common pool, or the pool
 * of an event. Each pool has a card, which `heroPoolCard` draws. One card is shown at a time: the arrows turn to
 * another one (`turnCards`), and the buttons below draw from the pool of the shown card (`onClickBuy`).
 *
 * `update` draws the page, and `timeUpdate` every second what depends on the time.
 */
export class PubPub extends Page<'Pub/Pub'> {
  /** Index of the shown pool in `pools`. */
  private poolIndex = 0;
  /** The animated hero on the card of each pool. */
  private readonly figures = new HeroFigures();
  private readonly draws: DrawControls;

  /** `m_nDefineType` is 0 for the senior and the common pool, otherwise the `ActivityDefineType` of the event. */
  constructor(private readonly m_nDefineType: number) {
    super('Pub/Pub');
    const { view } = this;
    this.draws = drawControls(view, (buyType) => this.onClickBuy(buyType));
    view.getChild('btn_left').onClick(this, () => this.turnCards(-1));
    view.getChild('btn_right').onClick(this, () => this.turnCards(1));
    const helpButton = view.getChild('btn_help');
    helpButton.onClick(this, () => explain(RULES[this.getTab()] ?? Text.DRAW_HELP, helpButton));
    const skipButton = view.getChild('btn_skip');
    skipButton.onClick(this, () => ComFunConfig.SaveLocalUserData(SKIP_SHOW, skipButton.selected));
    const poolList = view.getChild('list_recruit');
    poolList.setRenderer(this, this.onRenderContentItem);
    // The arrows change the pool. Dragging would not update the prices below the list.
    if (poolList.scrollPane) poolList.scrollPane.touchEffect = false;
  }

  /** Pools on this page, in the order of their cards. */
  private get pools(): PubTab[] {
    if (this.m_nDefineType === PUB_GOD) return [PubTab.God];
    return this.m_nDefineType === HERORECUIT ? [PubTab.HERORECUIT] : [PubTab.Senior, PubTab.Normal];
  }

  private get isForEvent(): boolean {
    return this.m_nDefineType !== 0;
  }

  /** The shown pool. */
  getTab(): PubTab {
    return this.pools[this.poolIndex] ?? this.pools[0];
  }

  /** Called when the player opens the tab. `record` can name the pool to show and a button at which an arrow points. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    // The tutorial may have asked the player to open this page.
    guideDone();
    this.view.getChild('btn_skip').selected = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    PubLogic.sendHeroGetRecruitInfoReq();
    this.view.setPage('c1', this.m_nDefineType === HERORECUIT ? PageLook.LIMITED_HERO : PageLook.OTHER_POOLS);
    // After another window has covered the tavern, the same pool is shown again.
    const wantedPool = record?.tab ?? PubTab.Senior;
    if (!record?.isPanelBack) this.poolIndex = Math.max(this.pools.indexOf(wantedPool), 0);
    this.update();
    this.scrollToPool();
    pointAt(this.view, record?.arrow ?? '');
    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
    // The subscription button has flown to its place: the redrawn card shows it there.
    GameEventManager.on(GameEventType.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.updateSoon);
    return true;
  }

  private scrollToPool({ animated = false } = {}): void {
    const asFirstVisible = true;
    this.view.getChild('list_recruit').scrollToView(this.poolIndex, animated, asFirstVisible);
  }

  /** Shows the pools, the prices of the shown one, and the arrows to its neighbours. */
  update(): void {
    this.view.getChild('list_recruit').numItems = this.pools.length;
    showDrawCosts(this.draws, this.getTab());
    this.showArrow('btn_left', this.poolIndex - 1);
    this.showArrow('btn_right', this.poolIndex + 1);
    this.timeUpdate();
  }

  /** Draws the card of a pool. The event's time and the subscription are only on some cards. */
  private onRenderContentItem(index: number, card: PoolCard): void {
    const pool = this.pools[index];
    card.width = this.view.getChild('list_recruit').width;
    const hero = heroOnCard(pool);
    drawPoolCard(card, pool, hero, this);
    this.figures.show(card.getChild('com_hero').getChild('gra_hero'), hero);
    // `timeUpdate` writes the duration of an event into this text.
    if (!this.isForEvent) card.getChild('text_time').text = '';
    // The first time that the player sees the card of the first pool, the subscription button flies there.
    const isFirstCardInView = index === 0 && this.poolIndex === 0;
    refreshRecuitSub(card, { isOffered: !this.isForEvent, isInView: isFirstCardInView });
  }

  /** Shows the arrow to another pool if there is one, with a red dot if a draw waits there. */
  private showArrow(name: 'btn_left' | 'btn_right', otherIndex: number): void {
    const arrow = this.view.getChild(name);
    const otherPool = this.pools[otherIndex];
    arrow.visible = otherPool !== undefined;
    arrow.getChild('img_red').visible = otherPool !== undefined && isPoolRed(otherPool);
  }

  /** Called every second: shows when the next draw is free, and when the event or the subscription ends. */
  timeUpdate(): void {
    const pool = this.getTab();
    const isDrawFree = isFree(pool);
    // A free senior draw is announced in the place of its price instead.
    const hasFreeDrawText = pool === PubTab.Normal || (pool === PubTab.Senior && !isDrawFree);
    this.view.setPage('c_free', isDrawFree);
    this.view.setPage('c_freeTime', hasFreeDrawText ? FreeDrawText.SHOWN : FreeDrawText.HIDDEN);
    this.view.getChild('text_gold2_free_time').text = freeDrawText(pool);
    showDrawDots(this.draws, pool);
    const card = this.view.getChild('list_recruit').getChildAt(this.poolIndex) as PoolCard | null;
    if (!card) return;
    // Shows when the subscription ends.
    refreshTimeReciutUpdate(card);
    if (this.isForEvent)
      card.getChild('text_time').text = timeLeft(ActivityLogic.inst.getDataByDefineType(this.m_nDefineType));
  }

  protected override belongingsChanged(): void {
    this.updateSoon();
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  resize(): void {
    const list = this.view.getChild('list_recruit');
    for (const card of list.children) card.width = list.width;
    this.scrollToPool();
  }

  /** Draws from the shown pool. If the pool has wishes, the player must have made them first. */
  onClickBuy(buyType: number): void {
    hideArrow(this.view);
    const pool = this.getTab();
    // Highlights the button for ten draws.
    if (buyType === BuyType.TEN && !this.isForEvent) flashTen(this.draws);
    if (pool !== PubTab.Normal && askForMissingWishes(pool)) return;
    PubLogic.onBuyMB(pool, buyType);
  }

  /** Shows the next pool (`by` 1) or the previous one (-1). If the next pool is still closed, tells how to open it. */
  private turnCards(by: number): void {
    hideArrow(this.view);
    guideDone();
    const pool = this.pools[this.poolIndex + by];
    if (pool === undefined) return;
    if (by > 0 && !isOpen(pool)) {
      FunctionManage.inst.IsOpenAndPrompt(getFunctionID(pool));
      return;
    }
    this.poolIndex += by;
    this.update();
    this.scrollToPool({ animated: true });
  }

  override onHide(): void {
    super.onHide();
    hideArrow(this.view);
    this.figures.clear();
  }
}
