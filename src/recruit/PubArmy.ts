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
import { POOL_KINDS } from './poolRules';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { Page } from '../ui/framework/Page';
import { refreshFeedBackCom } from './PubPub';
import { PubTab } from './PubTab';
import { openWishes, showWishSlot } from './wishSlots';

type Card = UiOf<'Pub/Pubarmy.list_recruit_item'>;

const NEXT_CERTAIN_TEXT = 110213;
const CERTAIN_TEXT = 110185;
const DEFAULT_TROOP = 109;
const POOLS = [
  {
    tab: PubTab.Army_Senior,
    opener: FunctionManageIdx.PUB_ARMY_SENIOR,
    page: 0,
    grades: ['S', 'SSS'],
    pick: 'm_randomArmy',
    grade: 6,
  },
  {
    tab: PubTab.Army_Normal,
    opener: FunctionManageIdx.PUB_ARMY_NORMAL,
    page: 1,
    grades: ['A', 'SS'],
    pick: 'm_randomArmyNormal',
    grade: 5,
  },
] as const;

/**
 * Page of the troop pools. Each open pool (set of troop types that a draw can bring) has a card with its picture and
 * wishes.
 */
export class PubArmy extends Page<'Pub/Pubarmy'> {
  private position = 0;
  private m_aryTab: (typeof POOLS)[number][] = [];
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
    return this.m_aryTab[this.position]?.tab ?? PubTab.Army_Normal;
  }

  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    guideDone();
    this.m_bSkipAni = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    this.view.getChild('btn_skip').selected = this.m_bSkipAni;
    PubLogic.sendHeroGetRecruitInfoReq();
    this.update(record?.isPanelBack ? this.position : (record?.tab ?? 0));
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
    this.bringIntoView(false);
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  private drawCards(): void {
    this.view.getChild('list_recruit').numItems = this.m_aryTab.length;
  }

  /** Updates the list of open pools and shows the card with index `card`. Without `card`, the shown card stays. */
  update(card = -1): void {
    const { view } = this;
    const before = this.position;
    const shown = this.m_aryTab[before];
    this.m_aryTab = POOLS.filter(({ opener }) => FunctionManage.inst.IsOpen(opener));
    const { length } = this.m_aryTab;
    view.setPage('c_fun', length > 1);
    // If a pool has just opened, it may be listed before the shown pool and change the index of the shown pool.
    this.position = Math.max(card in this.m_aryTab ? card : this.m_aryTab.indexOf(shown), 0);
    this.drawCards();
    // Scroll only if necessary: a card that is still moving would jump to its final place.
    if (card >= 0 || this.position !== before) this.bringIntoView(false);
    this.showCard();
  }

  private bringIntoView(animated: boolean): void {
    this.view.getChild('list_recruit').scrollToView(this.position, animated, true);
  }

  private showCard(): void {
    const { view, position, m_aryTab: pools } = this;
    view.setPage('c_pub', position);
    showDrawCosts(this.draws, this.getTab());
    for (const [name, at] of [
      ['btn_left', position - 1],
      ['btn_right', position + 1],
    ] as const) {
      const beyond = pools[at]?.tab;
      view.getChild(name).alpha = beyond === undefined ? 0.3 : 1;
      view.getChild(name).getChild('img_red').visible = beyond !== undefined && PubLogic.isPoolRed(beyond);
    }
    this.timeUpdate();
  }

  timeUpdate(): void {
    showDrawDots(this.draws, this.getTab());
  }

  // Drawing the cards of the pools

  private drawCard(index: number, item: Card): void {
    const pool = this.m_aryTab[index];
    const { tab, page, grades } = pool;
    const { m_data: data } = PubLogic.inst;
    item.width = this.view.getChild('list_recruit').width;
    item.setPage('c_pub', page);
    item.getChild('text_des').text = TemplateReader.getLanguageById(NEXT_CERTAIN_TEXT, [
      data.getNeedValue(tab, grades[0]),
    ]);
    item.getChild('text_des1').text = TemplateReader.getLanguageById(CERTAIN_TEXT, [
      data.getNeedValue(tab, grades[1]),
      grades[1],
    ]);
    refreshFeedBackCom(item);
    const preview = item.getChild('btn_hero2');
    preview.offAll(this);
    preview.onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
    const wishes = item.getChild('list_heroshow');
    wishes.itemRenderer = (slot: number, place: UiOf<'Pub/Pubarmy.list_recruit_item.list_heroshow_item'>) => {
      showWishSlot(place.getChild('btn_hero'), tab, slot, PubLogic.inst.getWishHeroId(tab, slot));
      place.offAll(this);
      place.onClick(this, () => openWishes(tab, slot));
    };
    wishes.numItems = PubLogic.getOpenWishPosNumber(tab);
    this.drawTroop(showcase(pool), item);
  }

  /** Without a featured troop type the card shows a default troop without a name. */
  private drawTroop(picked: number, item: Card): void {
    const id = picked || DEFAULT_TROOP;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    const plate = item.getChild('gp_herorecruit');
    plate.visible = !!row && picked > 0;
    ComFunConfig.getzZICON(plate.getChild('lod_quality'), row?.quality ?? 2);
    plate.getChild('text_name').text = row?.name ?? '';
    const bust = item.getChild('com_hero').getChild('lod_bg');
    bust.url = row ? ResConfig.getArmyBustUrl(id) : '';
    // A troop type without a `pub` value in its table row is placed at 0,0 with scale 1.
    const [place, scale] = (row?.pub || '0,0').split(';');
    const [x, y] = place.split(',').map(Number);
    bust.setXY(x, y);
    bust.setScale(Number(scale) || 1, Number(scale) || 1);
    const touch = item.getChild('click');
    touch.offAll(this);
    touch.onClick(this, () => openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true }));
  }

  // Taps on the buttons

  onClickBuy(buyType: number): void {
    const tab = this.getTab();
    if (!SysGameConfig.GUIDE_ONGOING && PubLogic.isOpenPubWish(tab, true)) return;
    PubLogic.onBuyMB(tab, buyType);
    if (buyType !== 0) flashTen(this.draws);
  }

  onClickPrev(): void {
    this.turn(-1);
  }

  onClickNext(): void {
    this.turn(1);
  }

  private turn(by: number): void {
    guideDone();
    if (!this.m_aryTab[this.position + by]) return;
    this.position += by;
    this.bringIntoView(true);
    this.showCard();
  }

  onClickSkip(): void {
    this.m_bSkipAni = this.view.getChild('btn_skip').selected;
    ComFunConfig.SaveLocalUserData(SKIP_SHOW, this.m_bSkipAni);
  }
}

/**
 * Id of the troop type shown on the card of a pool. The senior pool shows the troop type that a running event features.
 * Otherwise the card shows a random troop type of the pool's `grade`, which stays the same until the tavern is closed.
 */
function showcase({ tab, pick, grade }: (typeof POOLS)[number]): number {
  const featured =
    tab === PubTab.Army_Senior
      ? ActivityLogic.getActivityTimelimitRecruitArmyID() || ActivityLogic.getActivityGodRecruitArmyID()
      : 0;
  if (featured) return featured;
  const { inst } = PubLogic;
  if (!inst[pick]) {
    const best = PubLogic.getArmyFromKaku(POOL_KINDS[tab], grade);
    inst[pick] = best[Math.floor(Math.random() * best.length)] ?? 0;
  }
  return inst[pick];
}
