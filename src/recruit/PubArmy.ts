import { explain } from '../core/explain';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { type DrawControls, drawControls, flashTen, refreshSoon, showDrawCosts, showDrawDots } from './drawControls';
import { POOL_KINDS, UnitGrade } from './poolRules';
import { getNeedValue } from './guarantees';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { Page } from '../ui/framework/Page';
import { BuyType } from './BuyType';
import { refreshFeedBackCom } from './PubPub';
import { PubTab } from './PubTab';
import { drawWishes } from './wishSlots';
import { askForMissingWishes } from './missingWishes';

type Card = UiOf<'Pub/Pubarmy.list_recruit_item'>;

/** Pages of the controller `c_pub` of a card. */
enum CardPage {
  SENIOR,
  COMMON,
}

const NEXT_CERTAIN_TEXT = 110213;
const CERTAIN_TEXT = 110185;
/** Troop type shown if the pool contains none of its `shownGrade`. */
const DEFAULT_TROOP = 109;
/** Grade icon shown for a missing table row. */
const LOWEST_GRADE = 2;
/**
 * The troop pools in the order of their cards. Troop types of `guaranteedGrades` are certain after some draws.
 * `randomTroopField` is the field of `PubLogic` that keeps the random troop type on the card.
 */
const POOLS = [
  {
    tab: PubTab.Army_Senior,
    functionId: FunctionManageIdx.PUB_ARMY_SENIOR,
    cardPage: CardPage.SENIOR,
    guaranteedGrades: ['S', 'SSS'],
    randomTroopField: 'm_randomArmy',
    shownGrade: UnitGrade.SSS,
  },
  {
    tab: PubTab.Army_Normal,
    functionId: FunctionManageIdx.PUB_ARMY_NORMAL,
    cardPage: CardPage.COMMON,
    guaranteedGrades: ['A', 'SS'],
    randomTroopField: 'm_randomArmyNormal',
    shownGrade: UnitGrade.SS,
  },
] as const;

type TroopPool = (typeof POOLS)[number];

/**
 * Page of the troop pools. Each open pool (set of troop types that a draw can bring) has a card with its picture and
 * wishes. The arrows turn to another card (`turnCards`). The buttons below belong to the shown card (`showControls`).
 */
export class PubArmy extends Page<'Pub/Pubarmy'> {
  /** Index of the shown card. */
  private cardIndex = 0;
  /** Pools that are open to the player, in the order of their cards. */
  private m_aryTab: TroopPool[] = [];
  private m_bSkipAni = false;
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

  getTab(): PubTab {
    return this.m_aryTab[this.cardIndex]?.tab ?? PubTab.Army_Normal;
  }

  /** Called when the player opens the tab of the troops. `record.tab` is the index of the card to show. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    guideDone();
    this.m_bSkipAni = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    this.view.getChild('btn_skip').selected = this.m_bSkipAni;
    PubLogic.sendHeroGetRecruitInfoReq();
    const wantedCard = record?.isPanelBack ? this.cardIndex : (record?.tab ?? 0);
    this.update(wantedCard);

    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.drawCards);
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateSoon();
  }

  resize(): void {
    this.drawCards();
    this.scrollToCard();
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  private drawCards(): void {
    this.view.getChild('list_recruit').numItems = this.m_aryTab.length;
  }

  /** Updates the list of open pools and shows the card with index `wantedCard`. Without it, the shown card stays. */
  update(wantedCard = -1): void {
    const previousIndex = this.cardIndex;
    const shownPool = this.m_aryTab[previousIndex];
    this.m_aryTab = POOLS.filter(({ functionId }) => FunctionManage.inst.IsOpen(functionId));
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
    arrow.getChild('img_red').visible = otherPool !== undefined && PubLogic.isPoolRed(otherPool);
  }

  timeUpdate(): void {
    showDrawDots(this.draws, this.getTab());
  }

  // Drawing the cards of the pools

  /**
   * Draws the card of a pool: when good troop types are guaranteed, the player's wishes, and a troop type as an
   * example.
   */
  private drawCard(index: number, item: Card): void {
    const pool = this.m_aryTab[index];
    const { tab, cardPage, guaranteedGrades } = pool;
    const [lowerGrade, higherGrade] = guaranteedGrades;
    const { m_data: data } = PubLogic.inst;
    item.width = this.view.getChild('list_recruit').width;
    item.setPage('c_pub', cardPage);
    item.getChild('text_des').text = TemplateReader.getLanguageById(NEXT_CERTAIN_TEXT, [getNeedValue(tab, lowerGrade)]);
    item.getChild('text_des1').text = TemplateReader.getLanguageById(CERTAIN_TEXT, [
      getNeedValue(tab, higherGrade),
      higherGrade,
    ]);
    refreshFeedBackCom(item);
    const preview = item.getChild('btn_hero2');
    preview.offAll(this);
    preview.onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
    drawWishes(item.getChild('list_heroshow'), tab, PubLogic.getOpenWishPosNumber(tab));
    this.drawTroop(shownTroopOf(pool), item);
  }

  /** Shows a troop type on a card. If `troop` is 0, the card shows a default troop type without a name. */
  private drawTroop(troop: number, item: Card): void {
    const id = troop || DEFAULT_TROOP;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    const namePlate = item.getChild('gp_herorecruit');
    namePlate.visible = !!row && troop > 0;
    ComFunConfig.getzZICON(namePlate.getChild('lod_quality'), row?.quality ?? LOWEST_GRADE);
    namePlate.getChild('text_name').text = row?.name ?? '';
    item.getChild('com_hero').getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row?.quality ?? LOWEST_GRADE);

    const picture = item.getChild('com_hero').getChild('lod_bg');
    picture.url = row ? ResConfig.getArmyBustUrl(id) : '';
    // The column `pub` has the form "x,y;scale". An empty one means position 0,0 and scale 1.
    const [position, scale] = (row?.pub || '0,0').split(';');
    const [x, y] = position.split(',').map(Number);
    picture.setXY(x, y);
    picture.setScale(Number(scale) || 1, Number(scale) || 1);

    const touchArea = item.getChild('click');
    touchArea.offAll(this);
    touchArea.onClick(this, () => openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true }));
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
    this.m_bSkipAni = this.view.getChild('btn_skip').selected;
    ComFunConfig.SaveLocalUserData(SKIP_SHOW, this.m_bSkipAni);
  }
}

/**
 * Id of the troop type on the card of a pool; 0 for none. In the senior pool, this is the one that a running event
 * features. Otherwise a random one of the pool's `shownGrade`, which stays the same until the tavern is closed.
 */
function shownTroopOf({ tab, randomTroopField, shownGrade }: TroopPool): number {
  const featuredTroop =
    tab === PubTab.Army_Senior &&
    (ActivityLogic.getActivityTimelimitRecruitArmyID() || ActivityLogic.getActivityGodRecruitArmyID());
  if (featuredTroop) return featuredTroop;

  const { inst } = PubLogic;
  if (!inst[randomTroopField]) {
    const troops = PubLogic.getArmyFromKaku(POOL_KINDS[tab], shownGrade);
    inst[randomTroopField] = troops[Math.floor(Math.random() * troops.length)] ?? 0;
  }
  return inst[randomTroopField];
}
