import { drawsLeft } from './openPools';
import { PubData } from './PubData';
import { isFree, getFreeTime } from './freeDraws';
import { getHeroFromKaku } from './poolContents';
import { getActivityInevitableHeroValue, getActivityInevitableHeroSSValue, getMinSssRecuitLv } from './guarantees';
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
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { Skeleton } from '../engine/Skeleton';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { rewardCountOf, BuyType } from './BuyType';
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
import { HeroFigure, placeFigure } from './HeroFigure';
import { POOL_KINDS, UnitGrade } from './poolRules';
import { heroSetKey } from './poolEntries';
import { CAP_REACHED_TEXT, PubLogic, SKIP_SHOW } from './PubLogic';
import { refreshFeedBackCom } from './recruitLevel';
import { PubTab } from './PubTab';
import { showUnit } from './wishSlots';

/** Id of the hero shown if the event's current set of heroes (`card`) is empty. */
const DEFAULT_HERO = 1023;
const EVENT_ENDS_IN_TEXT = 702296;
const DRAWS_LEFT_TEXT = 702297;
const DRAW_FOR_LEVEL_TEXT = 702284;

const openHero = (id: number) => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });

/**
 * Page of the cross-server pool. The tavern shows the page only while the pool's event is running. Each season (a
 * contest of four servers) has several sets of heroes for this pool, and the event names one of them (`card`).
 *
 * The page has two parts. `update` draws the buttons for draws with their prices, and `updateEmpires` the event's area
 * (`btn_empires`) with its heroes. `timeUpdate` updates the countdowns in both every second.
 */
export class PubCrossServer extends Page<'Pub/PubEmpires'> {
  /** The pool's event. Kept after the event has ended, until the window shows another page. */
  private m_actData: ActivityInfo | null = null;
  /** SSS heroes that the pool contains now. `update` reads them, and `updateEmpires` lists them. */
  private m_aryHeroID: number[] = [];
  /** Animated figure of the event's hero. */
  private readonly figure: HeroFigure;
  private readonly draws: DrawControls;

  constructor() {
    super('Pub/PubEmpires');
    const { view } = this;
    this.draws = drawControls(view, (buyType) => this.onClickBuy(buyType));
    view
      .getChild('btn_hero2')
      .onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab: PubTab.CROSS_SERVER }));
    const skipButton = view.getChild('btn_skip');
    skipButton.onClick(this, () => ComFunConfig.SaveLocalUserData(SKIP_SHOW, skipButton.selected));
    const helpButton = view.getChild('btn_help');
    helpButton.onClick(this, () => explain(Text.DRAW_HELP, helpButton));
    const eventArea = view.getChild('btn_empires');
    this.figure = new HeroFigure(eventArea.getChild('com_hero').getChild('gra_hero'), arrangeFigure);
    eventArea.getChild('click').onClick(this, () => openHero(this.featuredHero || DEFAULT_HERO));
    eventArea.getChild('list_heroshow').setRenderer(this, this.onRenderWithItem);
  }

  getTab(): PubTab {
    return PubTab.CROSS_SERVER;
  }

  /** Called when the player opens the tab. `record.arrow` names a button at which an arrow points. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    // The tutorial may have asked the player to open this page.
    guideDone();
    // The tutorial shows the whole animation of the draw, so skipping is turned off.
    if (SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_IS_PUB_GUIDE)
      ComFunConfig.SaveLocalUserData(SKIP_SHOW, false);
    this.view.getChild('btn_skip').selected = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    PubLogic.sendHeroGetRecruitInfoReq();
    this.updateAll();
    pointAt(this.view, record?.arrow ?? '');

    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.updateAll);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.updateEmpires);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroWgbyRecruitReq, this, this.updateEmpires);
    return true;
  }

  private updateAll(): void {
    this.update();
    this.updateEmpires();
  }

  /** Updates the prices of draws, and reads the event and its heroes. After the event, the page keeps its content. */
  update(): void {
    const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.PUB_CROSS_SERVER);
    if (!activity) return;
    this.m_actData = activity;
    const { season = 0, card = 0 } = activity.mapOtherInfo;
    const pool = POOL_KINDS[PubTab.CROSS_SERVER];
    this.m_aryHeroID = getHeroFromKaku(pool, UnitGrade.SSS, heroSetKey(season, card));
    showDrawCosts(this.draws, PubTab.CROSS_SERVER);
    this.timeUpdate();
  }

  /** Called every second and by `update`: shows when the next draw is free, and when the event ends. */
  timeUpdate(): void {
    if (!this.m_actData) return;
    const { view } = this;
    const isDrawFree = isFree(PubTab.CROSS_SERVER);
    // While a draw is free, its button says so in place of the price, and the countdown is hidden.
    view.setPage('c_free', isDrawFree);
    view.setPage('c_freeTime', isDrawFree);
    showDrawDots(this.draws, PubTab.CROSS_SERVER);
    const countdown = ComFunConfig.frameTime(getFreeTime(PubTab.CROSS_SERVER));
    view.getChild('text_gold2_free_time').text = isDrawFree
      ? TemplateReader.getLanguageById(Text.FREE_NOW)
      : TemplateReader.getLanguageById(Text.FREE_IN, [countdown]);
    view.getChild('btn_empires').getChild('text_time2').text = timeLeft(this.m_actData, EVENT_ENDS_IN_TEXT);
  }

  /**
   * Updates the event's area: the recruit level, the remaining draws, the heroes in the pool, and how many draws are
   * left until a hero of grade S or SS is guaranteed.
   */
  updateEmpires(): void {
    const { m_actData: activity } = this;
    if (!activity) return;
    const drawsToSHero = getActivityInevitableHeroValue(activity);
    const drawsToSSHero = getActivityInevitableHeroSSValue(activity);
    const format = TemplateReader.getLanguageById2;
    const eventArea = this.view.getChild('btn_empires');
    refreshFeedBackCom(eventArea);
    eventArea.getChild('text_des').text = format(Text.CERTAIN_PICK_IN, drawsToSHero);
    eventArea.getChild('text_des1').text = format(Text.CERTAIN_BEST_IN, drawsToSSHero);
    eventArea.getChild('text_des22').text = levelText();

    // How often the player can still draw during the event, if that is limited.
    const remainingDraws = drawsLeft(activity);
    eventArea.setPage('c_show', remainingDraws !== null);
    eventArea.setPage('c_show1', remainingDraws === 0);
    const drawsLeftField = eventArea.getChild('text_num');
    drawsLeftField.text = format(DRAWS_LEFT_TEXT, remainingDraws ?? '');
    drawsLeftField.color = remainingDraws
      ? GameDataConfig.RGB_C_ZiSeManZuLvColor
      : GameDataConfig.RGB_C_JINGSHIHONGColor;

    eventArea.getChild('list_heroshow').numItems = this.m_aryHeroID.length;
    this.showHero();
  }

  /** Draws an SSS hero of the pool. */
  private onRenderWithItem(index: number, item: UiOf<'Pub/PubEmpires.btn_empires.list_heroshow_item'>): void {
    const hero = this.m_aryHeroID[index];
    showUnit(item.getChild('btn_hero'), PubTab.CROSS_SERVER, hero);
    item.offAll(this);
    item.onClick(this, () => openHero(hero));
  }

  /** Shows the event's hero. If the event has none, shows a default hero without a name. */
  private showHero(): void {
    const id = this.featuredHero || DEFAULT_HERO;
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const namePlate = this.view.getChild('btn_empires').getChild('gp_herorecruit');
    namePlate.visible = id !== DEFAULT_HERO;
    ComFunConfig.getzZICON(namePlate.getChild('lod_quality'), row?.potential ?? 0);
    namePlate.getChild('text_name').text = row?.name ?? '';
    const halo = this.view.getChild('btn_empires').getChild('com_hero').getChild('lod_halo');
    halo.url = ResConfig.getHeroHaloUrl(row?.potential ?? 0);
    this.figure.show(id);
  }

  /**
   * Id of the hero that the page shows: the first of the event's current set of heroes (`card`); 0 for none. Column
   * `heroid` has the form "card:hero,hero|…".
   */
  private get featuredHero(): number {
    const { season = 0, card = 0 } = this.m_actData?.mapOtherInfo ?? {};
    const heroSets = splitList(TemplateReader.getTemplateById(TemplateReader.SCOPE, season)?.heroid, '|');
    const [, heroes] = heroSets.map((heroSet) => heroSet.split(':')).find(([number]) => Number(number) === card) ?? [];
    return Number(splitList(heroes)[0]) || 0;
  }

  /** Called when a skeleton is loaded, which may be that of the hero. */
  private showFigure(): void {
    this.figure.show(this.figure.hero);
  }

  protected override belongingsChanged(): void {
    this.updateSoon();
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  /** Draws from the pool, unless the event allows no more draws to this player. */
  onClickBuy(buyType: number): void {
    hideArrow(this.view);
    const remainingDraws = this.m_actData && drawsLeft(this.m_actData);
    const isCapReached = remainingDraws !== null && remainingDraws < rewardCountOf(buyType);
    if (isCapReached) {
      prompt(CAP_REACHED_TEXT);
      return;
    }
    if (buyType === BuyType.TEN) flashTen(this.draws);
    PubLogic.onBuyMB(PubTab.CROSS_SERVER, buyType);
  }

  override onHide(): void {
    super.onHide();
    hideArrow(this.view);
    this.figure.remove();
  }
}

/** Text about the recruit level. If the next level brings SSS heroes into the pool, the text announces them. */
function levelText(): string {
  const data = PubData.current;
  const sssLevel = getMinSssRecuitLv();
  const doesNextLevelBringSss = data.recuitLv + 1 === sssLevel;
  return doesNextLevelBringSss
    ? TemplateReader.getLanguageById2(Text.SSS_FROM_LEVEL, sssLevel)
    : TemplateReader.getLanguageById2(DRAW_FOR_LEVEL_TEXT);
}

function arrangeFigure(figure: Skeleton, hero: number): void {
  const placement = TemplateReader.getTemplateById(TemplateReader.HERO_RECRUIT, hero);
  placeFigure(figure, placement?.pub_sc_xy, placement?.pub_dev_xy);
}
