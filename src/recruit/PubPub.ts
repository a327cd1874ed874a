import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { Skeleton } from '../engine/Skeleton';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiProgressBar } from '../engine/ui/UiProgressBar';
import { HeroData } from '../hero/heroes/HeroData';
import { Proto } from '../proto/Proto';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';
import { ComSlot } from '../ui/widgets/ComSlot';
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
import { FREE_COMMON, POOL_KINDS, POOL_TITLES, UnitGrade } from './poolRules';
import {
  getInevitableHeroValue,
  getInevitableHeroSSValue,
  getInevitableHeroSSSValue,
  getGodInevitableHeroValue,
  getHerorecuitInevitableHeroValue,
  getHerorecuitInevitableSSSHeroValue,
  getMinSssRecuitLv,
  NO_LEVEL,
} from './guarantees';
import { isWishOpen } from './wishes';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { timeLeft } from '../activity/timeLeft';
import { explain } from '../core/explain';
import { Page } from '../ui/framework/Page';
import { BuyType } from './BuyType';
import { PubTab } from './PubTab';
import { refreshRecuitSub, refreshTimeReciutUpdate } from './subscriptionEntry';
import { showUnit, drawWishes } from './wishSlots';
import { askForMissingWishes } from './missingWishes';

type PoolCard = UiOf<'Pub/Pub.list_recruit_item'>;

/** Pages of the controller `c1`. */
enum PageLook {
  OTHER_POOLS = 0,
  LIMITED_HERO = 3,
}

/** Pages of the controller `c_freeTime`, for the text about free draws. */
enum FreeDrawText {
  SHOWN,
  HIDDEN,
}

/** Pages of the controller `c_heroes`: what the heroes on a pool's card are. */
enum HeroList {
  WISHES,
  BEST_HEROES,
}

const { HERORECUIT, PUB_GOD } = ActivityDefineType;
/** Help texts of the events' pools. */
const RULES: Partial<Record<PubTab, TextId>> = { [PubTab.God]: 9900195, [PubTab.HERORECUIT]: 9900216 };
const FREE_COMMON_LEFT_TEXT = 702222;
/** Hero shown if the pool contains no hero of `GRADES`. */
const DEFAULT_HERO = 1023;
/** Grade icon shown for a missing table row. */
const LOWEST_GRADE = 2;
/** Maximum number of heroes listed for a pool without wishes. */
const HEROES_SHOWN = 4;
/** Grades of the heroes on a pool's card, the best first. */
const GRADES = [UnitGrade.SSS, UnitGrade.SS, UnitGrade.S, UnitGrade.A];
/** Text fields on a pool's card about guaranteed heroes. */
const GUARANTEE_FIELDS = ['text_des', 'text_des1', 'text_des2'] as const;

/**
 * Page of the hero pools (sets of heroes and items that a draw can bring): the senior and the common pool, or the pool
 * of an event.
 */
export class PubPub extends Page<'Pub/Pub'> {
  /** Index of the shown pool in `pools`. */
  private poolIndex = 0;
  /** Animated hero on the card of each pool. `skeleton` is null until it is loaded. */
  private readonly figures = new Map<PoolCard, { id: number; skeleton: Skeleton | null }>();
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

  getTab(): PubTab {
    return this.pools[this.poolIndex] ?? this.pools[0];
  }

  // Showing and updating the page

  /** Called when the player opens the tab. `record` can name the pool to show and a button at which an arrow points. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    guideDone();
    this.view.getChild('btn_skip').selected = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    PubLogic.sendHeroGetRecruitInfoReq();
    this.view.setPage('c1', this.m_nDefineType === HERORECUIT ? PageLook.LIMITED_HERO : PageLook.OTHER_POOLS);
    if (!record?.isPanelBack) this.poolIndex = Math.max(this.pools.indexOf(record?.tab ?? PubTab.Senior), 0);
    this.showPool();
    pointAt(this.view, record?.arrow ?? '');
    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
    // The subscription button has flown to its place: the redrawn card shows it there.
    GameEventManager.on(GameEventType.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.showFigures);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.updateSoon);
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateSoon();
  }

  override onHide(): void {
    super.onHide();
    hideArrow(this.view);
    for (const figure of this.figures.values()) figure.skeleton?.destroy();
    this.figures.clear();
  }

  resize(): void {
    const list = this.view.getChild('list_recruit');
    for (const card of this.figures.keys()) card.width = list.width;
    this.scrollToPool();
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  private showPool({ animated = false } = {}): void {
    this.update();
    this.scrollToPool(animated);
  }

  private scrollToPool(animated = false): void {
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

  /** Shows the arrow to another pool if there is one, with a red dot if a draw waits there. */
  private showArrow(name: 'btn_left' | 'btn_right', otherIndex: number): void {
    const arrow = this.view.getChild(name);
    const otherPool = this.pools[otherIndex];
    arrow.visible = otherPool !== undefined;
    arrow.getChild('img_red').visible = otherPool !== undefined && PubLogic.isPoolRed(otherPool);
  }

  /** Called every second: shows when the next draw is free, and when the event or the subscription ends. */
  timeUpdate(): void {
    const tab = this.getTab();
    const isFree = PubLogic.inst.isFree(tab);
    // A free senior draw is announced in the place of its price instead.
    const hasFreeDrawText = tab === PubTab.Normal || (tab === PubTab.Senior && !isFree);
    this.view.setPage('c_free', isFree);
    this.view.setPage('c_freeTime', hasFreeDrawText ? FreeDrawText.SHOWN : FreeDrawText.HIDDEN);
    this.view.getChild('text_gold2_free_time').text = freeDrawText(tab);
    showDrawDots(this.draws, tab);
    const card = this.view.getChild('list_recruit').getChildAt(this.poolIndex) as PoolCard | null;
    if (!card) return;
    // Shows when the subscription ends.
    refreshTimeReciutUpdate(card);
    if (this.isForEvent)
      card.getChild('text_time').text = timeLeft(ActivityLogic.inst.getDataByDefineType(this.m_nDefineType));
  }

  // Showing a pool in the list

  /** Draws the card of a pool: when good heroes are guaranteed, the player's wishes, and a hero as an example. */
  private onRenderContentItem(index: number, card: PoolCard): void {
    const tab = this.pools[index];
    card.width = this.view.getChild('list_recruit').width;
    card.getChild('text_title').text = TemplateReader.getLanguageById(POOL_TITLES[tab]);
    // `timeUpdate` writes the duration of an event into this text.
    if (!this.isForEvent) card.getChild('text_time').text = '';
    for (const [i, text] of guaranteeTexts(tab).entries()) card.getChild(GUARANTEE_FIELDS[i]).text = text;
    refreshFeedBackCom(card);
    this.drawHeroes(tab, card);
    // The first time that the player sees the card of the first pool, the subscription button flies there.
    const isFirstCardInView = index === 0 && this.poolIndex === 0;
    refreshRecuitSub(card, { isOffered: !this.isForEvent, isInView: isFirstCardInView });
    const previewButton = card.getChild('btn_preview');
    previewButton.offAll(this);
    previewButton.onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
    this.drawExample(tab, card);
  }

  /** Shows the wishes of a pool or, in a pool without wishes, its best heroes. */
  private drawHeroes(tab: PubTab, card: PoolCard): void {
    const { inst } = PubLogic;
    const wishCount = inst.getWishHeroNumber(tab);
    if (wishCount) drawWishes(card.getChild('list_heroshow'), tab, wishCount);
    else this.drawBestHeroes(tab, card);
    card.getChild('gp_wish').setPage('c_heroes', wishCount ? HeroList.WISHES : HeroList.BEST_HEROES);
    const areWishesClosed = wishCount > 0 && !isWishOpen(tab);
    const drawsToOpen = areWishesClosed ? PubLogic.getOpenWishNextOpenRecruitNumber() : 0;
    card.getChild('text_wish').text = drawsToOpen
      ? TemplateReader.getLanguageById(Text.WISHES_OPEN_IN, [drawsToOpen])
      : '';
  }

  /** Lists the best heroes of a pool. A tap on one opens his details. */
  private drawBestHeroes(tab: PubTab, card: PoolCard): void {
    const heroes = bestHeroes(tab).slice(0, HEROES_SHOWN);
    const list = card.getChild('list_heroshow');
    list.itemRenderer = (index: number, place: UiOf<'Pub/Pub.list_recruit_item.list_heroshow_item'>) => {
      showUnit(place.getChild('btn_hero'), tab, heroes[index]);
      place.offAll(list);
      place.onClick(list, () => onClickSHowHero(heroes[index]));
    };
    list.numItems = heroes.length;
  }

  /** Shows a hero of the pool. If an event features him, his skills are listed, too. */
  private drawExample(tab: PubTab, card: PoolCard): void {
    const featuredHero = tab === PubTab.HERORECUIT ? ActivityLogic.getActivityGodRecruitHeroID() : 0;
    const id = featuredHero || exampleOf(tab);
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const namePlate = card.getChild('gp_herorecruit');
    namePlate.visible = !!row;
    ComFunConfig.getzZICON(namePlate.getChild('lod_quality'), row?.potential ?? LOWEST_GRADE);
    namePlate.getChild('text_name').text = row?.name ?? '';
    card.getChild('com_hero').getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row?.potential ?? LOWEST_GRADE);
    const touchArea = card.getChild('click');
    touchArea.offAll(this);
    touchArea.onClick(this, () => onClickSHowHero(id));
    this.drawSkills(featuredHero, card);
    const figure = this.figures.get(card);
    if (figure?.id === id) return;
    figure?.skeleton?.destroy();
    this.figures.set(card, { id, skeleton: null });
    this.showFigures();
  }

  /** Lists the skills of the featured hero; none if `hero` is 0. A tap shows the description of a skill. */
  private drawSkills(hero: number, card: PoolCard): void {
    const skills = hero ? HeroData.getHeroFightingSkill(hero) : [];
    const list = card.getChild('list_skill');
    list.itemRenderer = (index: number, item: UiOf<'Pub/Pub.list_recruit_item.list_skill_item'>) => {
      const slot = item.getChild('comSlot');
      ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skills[index] });
      slot.getChild('text_num').visible = false;
      // "type:skill:level:0:index:hero"
      const description = [ComSlot.SKILL, skills[index], HeroData.HeroSkillLv, 0, index, hero].join(':');
      item.offAll(this);
      item.onClick(this, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: description }));
    };
    list.numItems = skills.length;
  }

  /** Adds the animated heroes whose skeletons are loaded. Called again whenever another skeleton is loaded. */
  private showFigures(): void {
    for (const [card, figure] of this.figures) {
      if (figure.skeleton) continue;
      figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.id);
      if (!figure.skeleton) continue;
      card.getChild('com_hero').getChild('gra_hero').node.addChild(figure.skeleton);
      figure.skeleton.play(0, true);
    }
  }

  // Taps on the buttons

  /** Draws from the shown pool. If the pool has wishes, the player must have made them first. */
  onClickBuy(buyType: number): void {
    hideArrow(this.view);
    const tab = this.getTab();
    if (buyType === BuyType.TEN && !this.isForEvent) flashTen(this.draws);
    if (tab !== PubTab.Normal && askForMissingWishes(tab)) return;
    PubLogic.onBuyMB(tab, buyType);
  }

  /** Shows the next pool (`by` 1) or the previous one (-1). If the next pool is still closed, tells how to open it. */
  private turnCards(by: number): void {
    hideArrow(this.view);
    guideDone();
    const pool = this.pools[this.poolIndex + by];
    if (pool === undefined) return;
    if (by > 0 && !PubLogic.inst.isOpen(pool)) {
      FunctionManage.inst.IsOpenAndPrompt(PubLogic.inst.getFunctionID(pool));
      return;
    }
    this.poolIndex += by;
    this.showPool({ animated: true });
  }
}

/** Text about free draws: how many are left, or when the next one is possible. Empty for the pools of events. */
function freeDrawText(tab: PubTab): string {
  const { inst } = PubLogic;
  const secondsLeft = inst.getFreeTime(tab);
  const countdown = ComFunConfig.frameTime(secondsLeft);
  switch (tab) {
    case PubTab.Normal: {
      if (secondsLeft > 0) return TemplateReader.getLanguageById(Text.NEXT_FREE_DRAW, [countdown]);
      const freeDraws = numberSetting(FREE_COMMON);
      const freeDrawsLeft = freeDraws - inst.m_data.m_nJiuUsedFreeValue;
      return TemplateReader.getLanguageById(FREE_COMMON_LEFT_TEXT, [freeDrawsLeft, freeDraws]);
    }
    case PubTab.Senior:
      return inst.isFree(tab)
        ? TemplateReader.getLanguageById(Text.FREE_NOW)
        : TemplateReader.getLanguageById(Text.FREE_IN, [countdown]);
    default:
      return '';
  }
}

/** Texts with the number of draws left until a hero of each grade is guaranteed. */
function guaranteeTexts(tab: PubTab): [string, string, string] {
  const { m_data: data } = PubLogic.inst;
  const text = (id: TextId, value: number) => TemplateReader.getLanguageById(id, [value]);
  switch (tab) {
    case PubTab.Senior:
      return [
        text(Text.CERTAIN_PICK_IN, getInevitableHeroValue()),
        text(Text.CERTAIN_SS_IN, getInevitableHeroSSValue()),
        seniorSssText(),
      ];
    case PubTab.God:
      return [text(Text.CERTAIN_SSS_IN, getGodInevitableHeroValue()), '', ''];
    case PubTab.HERORECUIT:
      return [
        text(Text.CERTAIN_SS_IN, getHerorecuitInevitableHeroValue()),
        text(Text.CERTAIN_SSS_IN, getHerorecuitInevitableSSSHeroValue()),
        '',
      ];
    default:
      return ['', '', ''];
  }
}

/**
 * Text with the draws left until a guaranteed SSS hero, or with the recruit level at which such heroes join the pool.
 */
function seniorSssText(): string {
  const { m_data: data } = PubLogic.inst;
  const sssLevel = getMinSssRecuitLv();
  if (data.recuitLv >= sssLevel)
    return TemplateReader.getLanguageById(Text.CERTAIN_SSS_IN, [getInevitableHeroSSSValue()]);
  return sssLevel < NO_LEVEL ? TemplateReader.getLanguageById(Text.SSS_FROM_LEVEL, [sssLevel]) : '';
}

export const onClickSHowHero = (id: number) => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true, isPub: true });
const heroesOfGrade = (tab: PubTab, grade: UnitGrade) => PubLogic.getHeroFromKaku(POOL_KINDS[tab], grade);
const bestHeroes = (tab: PubTab) => GRADES.flatMap((grade) => heroesOfGrade(tab, grade));

/**
 * Hero whose figure the page of a pool shows. The senior pool shows a random one of its best grade, who stays until the
 * tavern is closed.
 */
function exampleOf(tab: PubTab): number {
  const { inst } = PubLogic;
  if (tab !== PubTab.Senior) return bestHeroes(tab)[0] ?? DEFAULT_HERO;
  if (!inst.m_randomHero) {
    const heroesByGrade = GRADES.map((grade) => heroesOfGrade(tab, grade));
    const heroes = heroesByGrade.find((ids) => ids.length) ?? [DEFAULT_HERO];
    inst.m_randomHero = heroes[Math.floor(Math.random() * heroes.length)];
  }
  return inst.m_randomHero;
}

/**
 * Shows the recruit level and the progress to the next one on the page of a pool. The button opens the rewards of the
 * levels, and has a red dot if one can be claimed.
 */
export function refreshFeedBackCom(item: {
  getChild(name: 'text_feedback'): { text: string };
  getChild(name: 'com_bar'): UiProgressBar<'Common/bar_gold'>;
  getChild(name: 'btn_feedback'): UiOf<'Pub/level_button'>;
}): void {
  const { recuitLv: level, recruitCount: drawCount } = PubLogic.inst.m_data;
  // The first row is that of level 1, so this is the row of the next level.
  const nextLevel = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK)[level];
  item.getChild('text_feedback').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [level]);
  const bar = item.getChild('com_bar');
  bar.max = nextLevel ? nextLevel.data : 1;
  bar.value = nextLevel ? drawCount : 1;
  bar.getChild('title').text = nextLevel ? `${drawCount}/${nextLevel.data}` : TemplateReader.getLanguageById(Text.MAX);
  const button = item.getChild('btn_feedback');
  const hasReward = PubLogic.isFreeReward();
  button.getChild('ani_circle').visible = hasReward;
  button.getChild('img_red').visible = hasReward;
  button.offClick(openLvPreview, openLvPreview);
  button.onClick(openLvPreview, openLvPreview);
}

function openLvPreview(): void {
  openPanel(PanelManageIdx.PUB_FEED_BOX);
}
