import { explain } from '../core/explain';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { timeLeft } from '../activity/timeLeft';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { Skeleton } from '../engine/Skeleton';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';
import {
  type DrawControls,
  drawControls,
  flashTen,
  pointAt,
  refreshSoon,
  showDrawCosts,
  showDrawDots,
} from './drawControls';
import { placeFigure } from './placeFigure';
import { POOL_KINDS } from './poolRules';
import { CAP_REACHED_TEXT, PubLogic, SKIP_SHOW } from './PubLogic';
import { refreshFeedBackCom } from './PubPub';
import { PubTab } from './PubTab';
import { showUnit } from './wishSlots';

const TEN = 10;
const BEST = 6;
/** Id of the hero shown if the event's current set of heroes (`card`) is empty. */
const DEFAULT_HERO = 1023;
const EVENT_ENDS_IN_TEXT = 702296;
const DRAWS_LEFT_TEXT = 702297;
const DRAW_FOR_LEVEL_TEXT = 702284;

const openHero = (id: number) => openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });

/** Page of the cross-server pool. The tavern shows the page only while the pool's event is running. */
export class PubCrossServer extends Page<'Pub/PubEmpires'> {
  private m_actData: ActivityInfo | null = null;
  private m_aryHeroID: number[] = [];
  private figure: { id: number; skeleton: Skeleton | null } | null = null;
  private readonly draws: DrawControls;

  constructor() {
    super('Pub/PubEmpires');
    const { view } = this;
    this.draws = drawControls(view, (buyType) => this.onClickBuy(buyType));
    view
      .getChild('btn_hero2')
      .onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab: PubTab.CROSS_SERVER }));
    const skip = view.getChild('btn_skip');
    skip.onClick(this, () => ComFunConfig.SaveLocalUserData(SKIP_SHOW, skip.selected));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.DRAW_HELP, help));
    const event = view.getChild('btn_empires');
    event.getChild('click').onClick(this, () => openHero(this.featured || DEFAULT_HERO));
    event.getChild('list_heroshow').setRenderer(this, this.onRenderWithItem);
  }

  getTab(): PubTab {
    return PubTab.CROSS_SERVER;
  }

  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    guideDone();
    // The tutorial shows the whole animation of the draw, so skipping is turned off.
    if (SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_IS_PUB_GUIDE)
      ComFunConfig.SaveLocalUserData(SKIP_SHOW, false);
    this.view.getChild('btn_skip').selected = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    PubLogic.sendHeroGetRecruitInfoReq();
    this.refresh();
    pointAt(this.view, record?.arrow ?? '');
    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.soon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.refresh);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.updateEmpires);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroWgbyRecruitReq, this, this.updateEmpires);
    return true;
  }

  protected override belongingsChanged(): void {
    this.soon();
  }

  override onHide(): void {
    super.onHide();
    pointAt(this.view, '');
    this.figure?.skeleton?.destroy();
    this.figure = null;
  }

  private soon(): void {
    refreshSoon(this, this.update);
  }

  private refresh(): void {
    this.update();
    this.updateEmpires();
  }

  /** After the event has ended, the page keeps its content until the window shows another page. */
  update(): void {
    const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.PUB_CROSS_SERVER);
    if (!activity) return;
    this.m_actData = activity;
    const { season = 0, card = 0 } = activity.mapOtherInfo;
    this.m_aryHeroID = PubLogic.getHeroFromKaku(POOL_KINDS[PubTab.CROSS_SERVER], BEST, 100 * season + card);
    showDrawCosts(this.draws, PubTab.CROSS_SERVER);
    this.timeUpdate();
  }

  timeUpdate(): void {
    if (!this.m_actData) return;
    const { view } = this;
    const { inst } = PubLogic;
    const free = inst.isFree(PubTab.CROSS_SERVER);
    view.setPage('c_free', free);
    view.setPage('c_freeTime', free);
    showDrawDots(this.draws, PubTab.CROSS_SERVER);
    view.getChild('text_gold2_free_time').text = free
      ? TemplateReader.getLanguageById(Text.FREE_NOW)
      : TemplateReader.getLanguageById(Text.FREE_IN, [ComFunConfig.frameTime(inst.getFreeTime(PubTab.CROSS_SERVER))]);
    view.getChild('btn_empires').getChild('text_time2').text = timeLeft(this.m_actData, EVENT_ENDS_IN_TEXT);
  }

  /** Remaining draws of the event; null if the number is not limited. */
  private get drawsLeft(): number | null {
    const most = Number(this.m_actData?.temActivityDefine.param ?? -1);
    return most < 0 ? null : Math.max(most - (this.m_actData?.mapOtherInfo.value ?? 0), 0);
  }

  /**
   * Id of the hero that the page shows: the first of the event's current set of heroes (`card`); 0 for none. Column
   * `heroid` has the form "card:hero,hero|…".
   */
  private get featured(): number {
    const { season = 0, card = 0 } = this.m_actData?.mapOtherInfo ?? {};
    const cards = splitList(TemplateReader.getTemplateById(TemplateReader.SCOPE, season)?.heroid, '|');
    const heroes = cards.map((entry) => entry.split(':')).find(([id]) => Number(id) === card)?.[1];
    return Number(splitList(heroes)[0]) || 0;
  }

  updateEmpires(): void {
    const { m_actData: activity } = this;
    if (!activity) return;
    const { m_data: data } = PubLogic.inst;
    const event = this.view.getChild('btn_empires');
    refreshFeedBackCom(event);
    const line = TemplateReader.getLanguageById2;
    event.getChild('text_des').text = line(Text.CERTAIN_PICK_IN, data.getActivityInevitableHeroValue(activity));
    event.getChild('text_des1').text = line(Text.CERTAIN_BEST_IN, data.getActivityInevitableHeroSSValue(activity));
    const best = data.getMinSssRecuitLv();
    event.getChild('text_des22').text =
      data.recuitLv === best - 1 ? line(Text.SSS_FROM_LEVEL, best) : line(DRAW_FOR_LEVEL_TEXT);
    const left = this.drawsLeft;
    event.setPage('c_show', left === null ? 0 : 1);
    event.setPage('c_show1', left === 0);
    const color = left ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    event.getChild('text_num').text = line(DRAWS_LEFT_TEXT, left ?? '');
    event.getChild('text_num').color = color;
    event.getChild('list_heroshow').numItems = this.m_aryHeroID.length;
    this.showHero(event);
  }

  private onRenderWithItem(index: number, item: UiOf<'Pub/PubEmpires.btn_empires.list_heroshow_item'>): void {
    const id = this.m_aryHeroID[index];
    item.setPage('c_style', 0);
    showUnit(item.getChild('btn_hero'), PubTab.CROSS_SERVER, id);
    item.offAll(this);
    item.onClick(this, () => openHero(id));
  }

  private showHero(event: UiOf<'Pub/PubEmpires.btn_empires'>): void {
    const id = this.featured || DEFAULT_HERO;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    event.getChild('gp_herorecruit').visible = id !== DEFAULT_HERO;
    ComFunConfig.getzZICON(event.getChild('gp_herorecruit').getChild('lod_quality'), row?.potential ?? 0);
    event.getChild('gp_herorecruit').getChild('text_name').text = row?.name ?? '';
    if (this.figure?.id === id) return;
    this.figure?.skeleton?.destroy();
    this.figure = { id, skeleton: null };
    this.showFigure();
  }

  private showFigure(): void {
    const { figure } = this;
    if (!figure || figure.skeleton) return;
    figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.id);
    if (!figure.skeleton) return;
    this.view.getChild('btn_empires').getChild('com_hero').getChild('gra_hero').node.addChild(figure.skeleton);
    const place = TemplateReader.getTemplateById(TemplateReader.HERO_RECRUIT, figure.id);
    placeFigure(figure.skeleton, place?.pub_sc_xy, place?.pub_dev_xy);
    figure.skeleton.play(0, true);
  }

  onClickBuy(buyType: number): void {
    pointAt(this.view, '');
    const left = this.drawsLeft;
    if (left !== null && left < (buyType === 0 ? 1 : TEN)) return prompt(CAP_REACHED_TEXT);
    if (buyType !== 0) flashTen(this.draws);
    PubLogic.onBuyMB(PubTab.CROSS_SERVER, buyType);
  }
}
