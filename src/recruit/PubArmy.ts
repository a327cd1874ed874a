import { isPoolRed } from './poolDots';
import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { Text } from '../core/texts';
import { Proto } from '../proto/Proto';
import { type DrawControls, drawControls, flashTen, refreshSoon, showDrawCosts, showDrawDots } from './drawControls';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { Page } from '../ui/framework/Page';
import { BuyType } from './BuyType';
import { PubTab } from './PubTab';
import { askForMissingWishes } from './missingWishes';
import { drawTroopCard, TROOP_POOLS, type TroopCard, type TroopPool } from './troopCard';

/**
 * Page of the troop pools. Each open pool (set of troop types that a draw can bring) has a card, which `troopCard`
 * draws. One card is shown at a time. The arrows turn to another one (`turnCards`), and the buttons below draw from the
 * pool of the shown card (`showControls`).
 */
export class PubArmy extends Page<'Pub/Pubarmy'> {
  /** Index of the shown card. */
  private cardIndex = 0;
  /** Pools that are open to the player, in the order of their cards. */
  private m_aryTab: TroopPool[] = [];
  private readonly draws: DrawControls;

  constructor() {
    super('Pub/Pubarmy');
    const { view } = this;
    this.draws = drawControls(view, (buyType) => this.onClickBuy(buyType));
    view.getChild('btn_left').onClick(this, this.onClickPrev);
    view.getChild('btn_right').onClick(this, this.onClickNext);
    view.getChild('btn_skip').onClick(this, this.onClickSkip);
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.ARMY_SHOP));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.DRAW_HELP, help));
    const list = view.getChild('list_recruit');
    list.setRenderer(this, this.drawCard);
    if (list.scrollPane) list.scrollPane.touchEffect = false;
  }

  /** Called when the player opens the tab of the troops. `record.tab` is the index of the card to show. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    // The tutorial may have asked the player to open this page.
    guideDone();
    this.view.getChild('btn_skip').selected = this.m_bSkipAni;
    PubLogic.sendHeroGetRecruitInfoReq();
    // After another window has covered the tavern, the same card is shown again.
    const wantedCard = record?.isPanelBack ? this.cardIndex : (record?.tab ?? 0);
    this.update(wantedCard);

    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.drawCards);
    return true;
  }

  /** Whether draws show their rewards at once, without the animation. All pages share this setting. */
  private get m_bSkipAni(): boolean {
    return !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
  }

  /** Updates the list of open pools and shows the card with index `wantedCard`. Without it, the shown card stays. */
  update(wantedCard = -1): void {
    const previousIndex = this.cardIndex;
    const shownPool = this.m_aryTab[previousIndex];
    this.m_aryTab = TROOP_POOLS.filter(({ functionId }) => FunctionManage.inst.IsOpen(functionId));
    this.view.setPage('c_fun', this.m_aryTab.length > 1);
    // The shown pool has another index if a pool before it has just opened.
    const indexOfShownPool = Math.max(this.m_aryTab.indexOf(shownPool), 0);
    this.cardIndex = wantedCard in this.m_aryTab ? wantedCard : indexOfShownPool;

    this.drawCards();
    // Scroll only if necessary: a card that is still moving would jump to its final place.
    const mustScroll = wantedCard >= 0 || this.cardIndex !== previousIndex;
    if (mustScroll) this.scrollToCard();
    this.showControls();
  }

  getTab(): PubTab {
    return this.m_aryTab[this.cardIndex]?.tab ?? PubTab.Army_Normal;
  }

  private drawCards(): void {
    this.view.getChild('list_recruit').numItems = this.m_aryTab.length;
  }

  /** Draws the card of the pool with this index. */
  private drawCard(index: number, item: TroopCard): void {
    item.width = this.view.getChild('list_recruit').width;
    drawTroopCard(item, this.m_aryTab[index], this);
  }

  private scrollToCard({ animated = false } = {}): void {
    const asFirstVisible = true;
    this.view.getChild('list_recruit').scrollToView(this.cardIndex, animated, asFirstVisible);
  }

  /** Updates the controls below the cards for the shown card: its prices, red dots and arrows. */
  private showControls(): void {
    this.view.setPage('c_pub', this.cardIndex);
    showDrawCosts(this.draws, this.getTab());
    this.showArrow('btn_left', this.cardIndex - 1);
    this.showArrow('btn_right', this.cardIndex + 1);
    this.timeUpdate();
  }

  /** Shows an arrow to another card, with a red dot if a draw waits there. Without such a card the arrow is pale. */
  private showArrow(name: 'btn_left' | 'btn_right', otherCard: number): void {
    const arrow = this.view.getChild(name);
    const otherPool = this.m_aryTab[otherCard]?.tab;
    arrow.alpha = otherPool === undefined ? 0.3 : 1;
    arrow.getChild('img_red').visible = otherPool !== undefined && isPoolRed(otherPool);
  }

  timeUpdate(): void {
    showDrawDots(this.draws, this.getTab());
  }

  protected override belongingsChanged(): void {
    this.updateSoon();
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  resize(): void {
    this.drawCards();
    this.scrollToCard();
  }

  // Taps on the buttons

  /** Draws from the shown pool. The player must have made his wishes first, except in the tutorial. */
  onClickBuy(buyType: number): void {
    const tab = this.getTab();
    if (!SysGameConfig.GUIDE_ONGOING && askForMissingWishes(tab)) return;
    PubLogic.onBuyMB(tab, buyType);
    if (buyType === BuyType.TEN) flashTen(this.draws);
  }

  onClickPrev(): void {
    this.turnCards(-1);
  }

  onClickNext(): void {
    this.turnCards(1);
  }

  private turnCards(by: number): void {
    guideDone();
    if (!this.m_aryTab[this.cardIndex + by]) return;
    this.cardIndex += by;
    this.scrollToCard({ animated: true });
    this.showControls();
  }

  onClickSkip(): void {
    ComFunConfig.SaveLocalUserData(SKIP_SHOW, this.view.getChild('btn_skip').selected);
  }
}
