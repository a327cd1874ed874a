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
} from './drawControls';
import { FREE_COMMON, POOL_KINDS, POOL_TITLES } from './poolRules';
import { PubLogic, SKIP_SHOW } from './PubLogic';
import { timeLeft } from '../activity/timeLeft';
import { Page } from '../ui/framework/Page';
import { PubTab } from './PubTab';
import { refreshRecuitSub, refreshTimeReciutUpdate } from './subscriptionEntry';
import { openWishes, showUnit, showWishSlot } from './wishSlots';

type Pool = UiOf<'Pub/Pub.list_recruit_item'>;

const { HERORECUIT, PUB_GOD } = ActivityDefineType;
const RULES: Partial<Record<PubTab, TextId>> = { [PubTab.God]: 9900195, [PubTab.HERORECUIT]: 9900216 };
const FREE_COMMON_LEFT_TEXT = 702222;
/** Hero shown if the pool contains no hero of `BEST_GRADES`. */
const DEFAULT_HERO = 1023;
const NEVER_GUARANTEED = 9999;
/** Maximum number of heroes listed for a pool without wishes. */
const HEROES_SHOWN = 4;
const BEST_GRADES = [6, 5, 4, 3];

/**
 * Page of the hero pools (sets of heroes and items that a draw can bring): the senior and the common pool, or the pool
 * of an event.
 */
export class PubPub extends Page<'Pub/Pub'> {
  private position = 0;
  private readonly figures = new Map<Pool, { id: number; skeleton: Skeleton | null }>();
  private readonly draws: DrawControls;

  /** `m_nDefineType` is 0 for the senior and the common pool, otherwise the `ActivityDefineType` of the event. */
  constructor(private readonly m_nDefineType: number) {
    super('Pub/Pub');
    const { view } = this;
    this.draws = drawControls(view, (buyType) => this.onClickBuy(buyType));
    view.getChild('btn_left').onClick(this, () => this.turn(-1));
    view.getChild('btn_right').onClick(this, () => this.turn(1));
    view.getChild('btn_help').onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        LgID: RULES[this.getTab()] ?? Text.DRAW_HELP,
        button: view.getChild('btn_help'),
      }),
    );
    const skip = view.getChild('btn_skip');
    skip.onClick(this, () => ComFunConfig.SaveLocalUserData(SKIP_SHOW, skip.selected));
    const list = view.getChild('list_recruit');
    list.setRenderer(this, this.onRenderContentItem);
    if (list.scrollPane) list.scrollPane.touchEffect = false;
  }

  private get pools(): PubTab[] {
    if (this.m_nDefineType === PUB_GOD) return [PubTab.God];
    return this.m_nDefineType === HERORECUIT ? [PubTab.HERORECUIT] : [PubTab.Senior, PubTab.Normal];
  }

  getTab(): PubTab {
    return this.pools[this.position] ?? this.pools[0];
  }

  // Showing and updating the page

  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    guideDone();
    this.view.getChild('btn_skip').selected = !!ComFunConfig.LoadLocalUserData(SKIP_SHOW);
    PubLogic.sendHeroGetRecruitInfoReq();
    this.view.setPage('c1', this.m_nDefineType === HERORECUIT ? 3 : 0);
    if (!record?.isPanelBack) this.position = Math.max(this.pools.indexOf(record?.tab ?? 0), 0);
    this.showPools();
    pointAt(this.view, record?.arrow ?? '');
    GameEventManager.on(GameEventType.PUB_SHOW, this, () => this.view.getTransition('ani_recruit').play());
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.updateSoon);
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
    pointAt(this.view, '');
    for (const figure of this.figures.values()) figure.skeleton?.destroy();
    this.figures.clear();
  }

  resize(): void {
    const list = this.view.getChild('list_recruit');
    for (const pool of this.figures.keys()) pool.width = list.width;
    list.scrollToView(this.position, false, true);
  }

  private updateSoon(): void {
    refreshSoon(this, this.update);
  }

  private showPools(animated = false): void {
    this.update();
    this.view.getChild('list_recruit').scrollToView(this.position, animated, true);
  }

  update(): void {
    const { view, pools, position } = this;
    const tab = this.getTab();
    view.getChild('list_recruit').numItems = pools.length;
    showDrawCosts(this.draws, tab);
    for (const [name, at] of [
      ['btn_left', position - 1],
      ['btn_right', position + 1],
    ] as const) {
      const arrow = view.getChild(name);
      const beyond = pools[at];
      arrow.visible = beyond !== undefined;
      arrow.getChild('img_red').visible = beyond !== undefined && PubLogic.isPoolRed(beyond);
    }
    this.timeUpdate();
  }

  timeUpdate(): void {
    const { view } = this;
    const { inst } = PubLogic;
    const tab = this.getTab();
    const free = inst.isFree(tab);
    const wait = ComFunConfig.frameTime(inst.getFreeTime(tab));
    view.setPage('c_free', free);
    view.setPage('c_freeTime', tab === PubTab.Normal || (tab === PubTab.Senior && !free) ? 0 : 1);
    view.setPage('c_first', 0);
    showDrawDots(this.draws, tab);
    const line = view.getChild('text_gold2_free_time');
    if (tab === PubTab.Normal) {
      const all = numberSetting(FREE_COMMON);
      line.text =
        inst.getFreeTime(tab) > 0
          ? TemplateReader.getLanguageById(Text.NEXT_FREE_DRAW, [wait])
          : TemplateReader.getLanguageById(FREE_COMMON_LEFT_TEXT, [all - inst.m_data.m_nJiuUsedFreeValue, all]);
    } else if (tab === PubTab.Senior)
      line.text = free
        ? TemplateReader.getLanguageById(Text.FREE_NOW)
        : TemplateReader.getLanguageById(Text.FREE_IN, [wait]);
    else line.text = '';
    const pool = view.getChild('list_recruit').getChildAt(this.position) as Pool | null;
    if (pool) refreshTimeReciutUpdate(pool);
    if (!this.m_nDefineType || !pool) return;
    pool.getChild('text_time').text = timeLeft(ActivityLogic.inst.getDataByDefineType(this.m_nDefineType));
  }

  // Showing a pool in the list

  private onRenderContentItem(index: number, item: Pool): void {
    const tab = this.pools[index];
    item.width = this.view.getChild('list_recruit').width;
    item.getChild('text_title').text = TemplateReader.getLanguageById(POOL_TITLES[tab]);
    if (!this.m_nDefineType) item.getChild('text_time').text = '';
    for (const [i, text] of guaranteeTexts(tab).entries())
      item.getChild((['text_des', 'text_des1', 'text_des2'] as const)[i]).text = text;
    refreshFeedBackCom(item);
    this.drawWishes(tab, item);
    refreshRecuitSub(item, this.m_nDefineType === 0, index === 0 && this.position === 0);
    const preview = item.getChild('btn_preview');
    preview.offAll(this);
    preview.onClick(this, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
    this.drawHero(tab, item);
  }

  /** Shows the wishes of a pool or, in a pool without wishes, its best heroes. */
  private drawWishes(tab: PubTab, item: Pool): void {
    const { inst } = PubLogic;
    const list = item.getChild('list_heroshow');
    const wishes = inst.getWishHeroNumber(tab);
    const best = wishes ? [] : bestHeroes(tab).slice(0, HEROES_SHOWN);
    list.itemRenderer = (index: number, place: UiOf<'Pub/Pub.list_recruit_item.list_heroshow_item'>) => {
      const slot = place.getChild('btn_hero');
      if (wishes) showWishSlot(slot, tab, index, inst.getWishHeroId(tab, index));
      else showUnit(slot, tab, best[index]);
      place.offAll(this);
      place.onClick(this, () => (wishes ? openWishes(tab, index) : onClickSHowHero(best[index])));
    };
    list.numItems = wishes || best.length;
    item.getChild('gp_wish').setPage('c_heroes', wishes ? 0 : 1);
    const left = wishes && !inst.m_data.isWishOpen(tab) ? PubLogic.getOpenWishNextOpenRecruitNumber() : 0;
    item.getChild('text_wish').text = left ? TemplateReader.getLanguageById(Text.WISHES_OPEN_IN, [left]) : '';
  }

  private drawHero(tab: PubTab, item: Pool): void {
    const featured = tab === PubTab.HERORECUIT ? ActivityLogic.getActivityGodRecruitHeroID() : 0;
    const id = featured || showcase(tab);
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const plate = item.getChild('gp_herorecruit');
    plate.visible = !!row;
    ComFunConfig.getzZICON(plate.getChild('lod_quality'), row?.potential ?? 2);
    plate.getChild('text_name').text = row?.name ?? '';
    const touch = item.getChild('click');
    touch.offAll(this);
    touch.onClick(this, () => onClickSHowHero(id));
    const skills = featured ? HeroData.getHeroFightingSkill(featured) : [];
    const list = item.getChild('list_skill');
    list.itemRenderer = (index: number, cell: UiOf<'Pub/Pub.list_recruit_item.list_skill_item'>) => {
      const slot = cell.getChild('comSlot');
      ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skills[index] });
      slot.getChild('text_num').visible = false;
      cell.offAll(this);
      cell.onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
          str: [ComSlot.SKILL, skills[index], HeroData.HeroSkillLv, 0, index, featured].join(':'),
        }),
      );
    };
    list.numItems = skills.length;
    const figure = this.figures.get(item);
    if (figure?.id === id) return;
    figure?.skeleton?.destroy();
    this.figures.set(item, { id, skeleton: null });
    this.showFigures();
  }

  private showFigures(): void {
    for (const [item, figure] of this.figures) {
      if (figure.skeleton) continue;
      figure.skeleton = SkeletonTemplet.inst.createSkeleton(figure.id);
      if (!figure.skeleton) continue;
      item.getChild('com_hero').getChild('gra_hero').node.addChild(figure.skeleton);
      figure.skeleton.play(0, true);
    }
  }

  // Taps on the buttons

  onClickBuy(buyType: number): void {
    pointAt(this.view, '');
    const tab = this.getTab();
    if (buyType !== 0 && !this.m_nDefineType) flashTen(this.draws);
    if (tab !== PubTab.Normal && PubLogic.isOpenPubWish(tab, true)) return;
    PubLogic.onBuyMB(tab, buyType);
  }

  private turn(by: number): void {
    pointAt(this.view, '');
    guideDone();
    const next = this.pools[this.position + by];
    if (next === undefined) return;
    if (by > 0 && !PubLogic.inst.isOpen(next)) {
      FunctionManage.inst.IsOpenAndPrompt(PubLogic.inst.getFunctionID(next));
      return;
    }
    this.position += by;
    this.showPools(true);
  }
}

/** Texts with the number of draws left until a hero of each grade is guaranteed. */
function guaranteeTexts(tab: PubTab): [string, string, string] {
  const { m_data: data } = PubLogic.inst;
  const line = (text: TextId, value: number) => TemplateReader.getLanguageById(text, [value]);
  const sssFrom = data.getMinSssRecuitLv();
  switch (tab) {
    case PubTab.Senior: {
      const best =
        data.recuitLv >= sssFrom
          ? line(Text.CERTAIN_SSS_IN, data.getInevitableHeroSSSValue())
          : sssFrom < NEVER_GUARANTEED
            ? line(Text.SSS_FROM_LEVEL, sssFrom)
            : '';
      return [
        line(Text.CERTAIN_PICK_IN, data.getInevitableHeroValue()),
        line(Text.CERTAIN_SS_IN, data.getInevitableHeroSSValue()),
        best,
      ];
    }
    case PubTab.God:
      return [line(Text.CERTAIN_SSS_IN, data.getGodInevitableHeroValue()), '', ''];
    case PubTab.HERORECUIT:
      return [
        line(Text.CERTAIN_SS_IN, data.getHerorecuitInevitableHeroValue()),
        line(Text.CERTAIN_SSS_IN, data.getHerorecuitInevitableSSSHeroValue()),
        '',
      ];
    default:
      return ['', '', ''];
  }
}

export const onClickSHowHero = (id: number) =>
  openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true, isPub: true });
const bestHeroes = (tab: PubTab) => BEST_GRADES.flatMap((grade) => PubLogic.getHeroFromKaku(POOL_KINDS[tab], grade));

/**
 * Hero whose figure the page of a pool shows. The senior pool shows a random one, who stays until the tavern is closed.
 */
function showcase(tab: PubTab): number {
  const { inst } = PubLogic;
  if (tab !== PubTab.Senior) return bestHeroes(tab)[0] ?? DEFAULT_HERO;
  if (!inst.m_randomHero) {
    const best = BEST_GRADES.map((grade) => PubLogic.getHeroFromKaku(POOL_KINDS[tab], grade)).find(
      (ids) => ids.length,
    ) ?? [DEFAULT_HERO];
    inst.m_randomHero = best[Math.floor(Math.random() * best.length)];
  }
  return inst.m_randomHero;
}

/** Shows the progress to the next recruit level. */
export function refreshFeedBackCom(item: {
  getChild(name: 'text_feedback'): { text: string };
  getChild(name: 'com_bar'): UiProgressBar<'Common/bar_gold'>;
  getChild(name: 'btn_feedback'): UiOf<'Pub/level_button'>;
}): void {
  const { m_data: data } = PubLogic.inst;
  const levels = TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK);
  const next = levels[data.recuitLv];
  item.getChild('text_feedback').text = TemplateReader.getLanguageById(Text.RECRUIT_LEVEL, [data.recuitLv]);
  const bar = item.getChild('com_bar');
  bar.max = next ? next.data : 1;
  bar.value = next ? data.recruitCount : 1;
  bar.getChild('title').text = next ? `${data.recruitCount}/${next.data}` : TemplateReader.getLanguageById(Text.MAX);
  const button = item.getChild('btn_feedback');
  const waits = PubLogic.isFreeReward();
  button.getChild('ani_circle').visible = waits;
  button.getChild('img_red').visible = waits;
  button.offClick(openLvPreview, openLvPreview);
  button.onClick(openLvPreview, openLvPreview);
}

function openLvPreview(): void {
  openPanel(PanelManageIdx.PUB_FEED_BOX);
}
