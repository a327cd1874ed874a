import { explain } from '../../core/explain';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { playClound } from '../cloudCover';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { type WestStage } from './InstanceZSXYData';
import { chapterOf } from '../trials/trialRules';
import { onClickSetHero, listProps, showGuard } from './westGuards';
import { MOST_GUARDS, numberInChapter } from './westRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';

const { API } = Proto;
const HELP_TEXT = 9900192;
const BEST_TEXT = 920005;
const NOW_TEXT = 920006;
const COMPLETE_TEXT = 920013;
const ATTEMPTS_TEXT = 920010;
const GARRISON_TEXT = 920011;
const RANKING_PAGE = 5;
const COLUMNS = [Text.RANK, Text.NAME, 920002, 105215] as const;
const RANKING_SIZE = 100;
const DEFAULT_RANKING_ROWS = 20;

/** Geometry of the path, in pixels. It goes right, alternately up and down. */
const FIRST_STAGE_X = 166;
const STAGE_DISTANCE = 318;
const UPPER_Y = 510;
const LOWER_Y = 550;
const isUpperStage = (stage: number) => numberInChapter(stage) % 2 === 1;
const positionOf = (stage: number) => ({
  x: FIRST_STAGE_X + STAGE_DISTANCE * (numberInChapter(stage) - 1),
  y: isUpperStage(stage) ? UPPER_Y : LOWER_Y,
});

/** Pages of `c_state` for a stage. */
enum StagePage {
  PASSED = 0,
  NEXT = 1,
  NOT_REACHED = 3,
}

/** Pages of `c_noClear`: the player can place guards when he has passed the first chapter. */
enum GuardsPage {
  NOTHING_TO_GUARD,
  BUTTON_FOR_GUARDS,
}

const WALK_MS = 800;
const MS_BETWEEN_CHAPTERS = 800;
const FIGURE_SCALE = 1.1;
const STAR_NAMES = ['com_star1', 'com_star2', 'com_star3'] as const;

const { DIR_RIGHT, DIR_BOTTOM_LEFT, DIR_BOTTOM_RIGHT, DIR_UP_RIGHT } = BattleConfig;
const { UNIT_BEHAVIOR_STAND, UNIT_BEHAVIOR_RUN, UNIT_BEHAVIOR_DEAD } = BattleConfig;

type StageItem = UiOf<'FuBen/west_stage'>;

const chapterRow = (chapter: number) => TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, chapter);

/**
 * Main window of the western campaign: the path through a chapter, with the player at his current stage (battle). A tap
 * on that stage opens the choice of bosses (`onClickItem`). When the player returns from a victory, `showVictory` lets
 * the boss fall and the player walk to the next stage. `updateChapter` draws a chapter, `updateInfo` everything around
 * the path.
 */
export class InstanceZSXY extends QF_Dialog<'FuBen/West'> {
  private m_curSelChapterIdx = 1;
  private m_curChapter: readonly WestStage[] = [];
  /** Figures of the player and of the bosses, by the component that contains them. */
  private readonly aryHeroAni = new Map<UiObject, GameAniBase>();
  /**
   * Id of the stage whose victory is about to be shown. `drawBoss` still draws its boss standing, so that the animation
   * can show his fall.
   */
  private standingBoss = 0;

  constructor() {
    super('FuBen/West');
    const { view, area } = this;
    for (const name of ['lod_bg1', 'lod_bg2'] as const) area.getChild(name).url = ResConfig.getBg('bg_roma');
    area.getChild('lst_city').setRenderer(this, this.drawStage);
    area.scrollPane!.on('scroll', this, this.updateTime);
    view.getChild('lst_hero').setRenderer(this, this.drawGuard);
    view.getChild('btn_left').onClick(this, this.turnChapter, [-1]);
    view.getChild('btn_right').onClick(this, this.turnChapter, [1]);
    for (const name of ['btn_backLeft', 'btn_backRight'] as const) view.getChild(name).onClick(this, this.goBack);
    view.getChild('btn_add').onClick(this, () => InstanceZSXYLogic.onClickAdd());
    view.getChild('btn_reset').onClick(this, this.onClickReset);
    view.getChild('btn_tiaozhan').onClick(this, () => InstanceZSXYLogic.sendSweepAway());
    view.getChild('btn_mall').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_ZSXY_MALL));
    view.getChild('btn_garrison').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_ZSXY_HERO));
    view.getChild('btn_paihang').onClick(this, () => InstanceZSXYLogic.sendGetRank(RANKING_SIZE));
    view.getChild('btn_changeHero').onClick(this, () => onClickSetHero(this.m_curSelChapterIdx));
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_ZSXY }));
  }

  /** Shows how far today's run has come. A player who returns from a victory sees it first. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const wonStage = this.run.takeWon();
    const returnsFromBattle = record?.isSceneBack;
    if (wonStage && returnsFromBattle) this.showVictory(wonStage);
    else this.eventUpdateUI();

    GameEventManager.on(GameEventType.INSTANCE_ZSXY_UPDATE, this, this.eventUpdateUI);
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_RED_UPDATE, this, this.updateInfo);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.updateInfo, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBuyFbWestBuffReq, this, this.updateInfo, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignSetFbWestTeamsReq, this, this.updateChapter, [{ scrolls: false }]);
    // The ranking that the player has asked for opens when it arrives.
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_RANK_UPDATE, this, this.onClickMoreRank);
    return true;
  }

  private endWalk(): void {
    Tween.clearAll(this.area.getChild('com_model'));
    Tween.clearAll(this.area.scrollPane);
  }

  // Showing a chapter

  /** Shows the chapter of today's run with the player at his next stage, and the buffs that he can buy there. */
  private eventUpdateUI(): void {
    this.endWalk();
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    this.updateChapter({ scrolls: true });
    this.showBuffPanel();
  }

  private showBuffPanel(): void {
    if (this.run.checkBuffCanBuyTimes()) openPanel(PanelManageIdx.INSTANCE_ZSXY_BUFF);
  }

  /** Shows the selected chapter. `scrolls`: to the player's figure, or to the beginning of a chapter without him. */
  private updateChapter({ scrolls }: { scrolls: boolean }): void {
    const { view, area, m_curSelChapterIdx: chapter, m_CurMaxChapterIdx: runChapter } = this;
    this.m_curChapter = TemplateReader.getTemplateArray(TemplateReader.FB_WEST).filter(({ pid }) => pid === chapter);
    area.getChild('lst_city').numItems = this.m_curChapter.length;
    area.scrollPane!.updateContentSize();
    view.getChild('text_cityName').text = chapterRow(chapter)?.name ?? '';
    view.getChild('btn_left').visible = chapter > 1;
    view.getChild('btn_right').visible = chapter < runChapter;

    // The player's figure stands at the next stage of his run, if that stage is in this chapter.
    const isPlayerHere = chapter === runChapter;
    area.getChild('com_model').visible = isPlayerHere;
    if (isPlayerHere) this.standAt(this.run.getCurCanBattle(), { scrolls });
    else if (scrolls) area.scrollPane!.posX = 0;

    // The heroes who guard the chapter. Only chapters that today's run has passed show them.
    const isPassed = chapter < chapterOf(this.run.nextStage);
    view.setPage('c_clear', isPassed);
    if (isPassed) view.getChild('lst_hero').numItems = MOST_GUARDS;

    // The buttons lead back to the player's figure, so they show his portrait.
    for (const name of ['btn_backLeft', 'btn_backRight'] as const)
      PlayerHeadFrameLogic.updateHead(view.getChild(name).getChild('com_hero'));
    this.updateTime();
    this.updateInfo();
  }

  private drawGuard(index: number, cell: UiOf<'FuBen/West.lst_hero_item'>): void {
    showGuard(cell.getChild('com_slot'), this.run.teams[this.m_curSelChapterIdx]?.aryValidHeroID[index]);
  }

  protected override belongingsChanged(): void {
    this.updateInfo();
  }

  /** Updates everything around the path: texts, attributes and buttons. */
  private updateInfo(): void {
    this.showProgress();
    listProps(this.view.getChild('lst_buff'), this.run.getMyBuffPropArr(), { areEnemies: false });
    listProps(this.view.getChild('lst_buffEnemy'), this.run.getBuffEnemyArr(), { areEnemies: true });
    this.showButtons();
  }

  /** Texts with the strength of the chapter's guards, the run, the player's record, his stars and his attempts. */
  private showProgress(): void {
    const { view, run, m_curSelChapterIdx: chapter } = this;
    const format = TemplateReader.getLanguageById2;
    const neededStrength = chapterRow(chapter)?.power ?? 0;
    const guardStrength = ComFunConfig.frameColorCurrAndNeed(run.strengthOf(chapter), neededStrength);
    // `getArrOrStrByNum` returns a text such as "2-5".
    const nextStage = run.isAllPass()
      ? TemplateReader.getLanguageById(COMPLETE_TEXT)
      : run.getArrOrStrByNum(run.getCurCanBattle());
    const bestStage = run.maxPass ? run.getArrOrStrByNum(run.maxPass) : '--';
    view.getChild('text_power').text = format(GARRISON_TEXT, guardStrength);
    view.getChild('text_now').text = format(NOW_TEXT, nextStage);
    view.getChild('text_max').text = format(BEST_TEXT, bestStage);
    view.getChild('text_starNum').text = format(Text.STARS_WON, run.getStarNum());
    view.getChild('text_times').text = format(ATTEMPTS_TEXT, InstanceZSXYLogic.attemptsLeft);
  }

  /** Enables the buttons that the player can use now, and marks those with something to do. */
  private showButtons(): void {
    const { view, run } = this;
    const hasPassedChapter = run.reached > 1;
    view.setPage('c_noClear', hasPassedChapter ? GuardsPage.BUTTON_FOR_GUARDS : GuardsPage.NOTHING_TO_GUARD);
    for (const [button, isPossible] of [
      [view.getChild('btn_reset'), InstanceZSXYLogic.checkResetTimes()],
      [view.getChild('btn_tiaozhan'), InstanceZSXYLogic.checkSweepAwayTimes()],
    ] as const) {
      button.enabled = isPossible;
      button.showRedPoint(isPossible);
    }
    view.getChild('btn_mall').showRedPoint(InstanceZSXYLogic.checkGetMallReward());
    view.getChild('btn_garrison').showRedPoint(InstanceZSXYLogic.checkCanSetZsTeam());
  }

  // Figures of the player and of the bosses

  /** The animated figure in a component. Created when it is first needed. */
  private figureAt(holder: UiObject): GameAniBase {
    let figure = this.aryHeroAni.get(holder);
    if (!figure) {
      figure = holder.node.addChild(new GameAniBase());
      figure.scale.set(FIGURE_SCALE);
      this.aryHeroAni.set(holder, figure);
    }
    return figure;
  }

  /** Draws a stage of the path with its strongest boss, and the stars that the player has won there in this run. */
  private drawStage(index: number, item: StageItem): void {
    const { run } = this;
    const stage = this.m_curChapter[index];
    const isNext = stage.id === run.nextStage;
    const stars = run.fbStarInfo[stage.id] ?? 0;
    const chapterLevel = chapterRow(this.m_curSelChapterIdx)?.fblv ?? 0;
    const isChapterLocked = chapterLevel > CharData.lv;
    const hasBuffOffer = !!stage.buff;
    item.name = `stage_${stage.id}`;
    // Every second stage lies lower on the path.
    item.setPage('c_position', index % 2);
    item.setPage('c_buff', hasBuffOffer);
    item.setPage('c_lv', isChapterLocked);
    item.getChild('text_lv').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, chapterLevel);
    item.setPage('c_state', stagePage(isNext, stars));
    item.getChild('text_name').text = isNext ? stage.name : '';
    this.drawBoss(item, stage);
    STAR_NAMES.forEach((name, i) => {
      item.getChild(name).visible = stars > 0;
      item.getChild(name).setPage('c_type', i < stars);
    });
    const touchArea = item.getChild('area');
    touchArea.offAll(this);
    touchArea.onClick(this, this.onClickItem, [stage]);
  }

  /** Draws the boss of a stage. Bosses whom the player has beaten in this run lie on the ground. */
  private drawBoss(item: StageItem, { id, hid: hero }: WestStage): void {
    const isBeaten = id < this.run.nextStage;
    const isFallen = isBeaten && id !== this.standingBoss;
    const boss = this.figureAt(item.getChild('lod_boss'));
    boss.setData(hero, DIR_BOTTOM_LEFT, isFallen ? UNIT_BEHAVIOR_DEAD : UNIT_BEHAVIOR_STAND);
    // Shows only the last frame of the fall.
    boss.playEndFrame = isFallen;
  }

  /** Opens the choice of bosses if the stage is the next one. Otherwise tells the player what he has to do first. */
  private onClickItem({ id }: WestStage): void {
    const { run } = this;
    const chapter = chapterRow(chapterOf(id));
    const lacksLevel = !!chapter && chapter.fblv > CharData.lv;
    if (lacksLevel) {
      // Shows where the player can get experience.
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: SysGameConfig.PLAYER_ATTR_EXP,
        memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, chapter.fblv, chapter.name),
      });
      return;
    }
    const isPassed = !!run.fbStarInfo[id];
    if (isPassed) return;
    if (id === run.nextStage) openPanel(PanelManageIdx.INSTANCE_ZSXY_BATTLE, { tempId: id });
    else prompt(Text.STAGE_BEFORE_FIRST);
  }

  /** Scroll position at which a point of the path is in the middle of the screen, as far as the path reaches. */
  private scrollPositionFor(x: number): number {
    const pane = this.area.scrollPane!;
    return clamp(x - pane.viewWidth / 2, 0, pane.maxX);
  }

  /** Puts the player's figure beside a stage; with `scrolls`, also moves the stage to the middle of the screen. */
  private standAt(stage: number, { scrolls }: { scrolls: boolean }): void {
    const { area } = this;
    const { x, y } = positionOf(stage);
    const model = area.getChild('com_model');
    model.setXY(x, y);
    model.getChild('text_name').text = CharData.charName;
    const { getHeadId: portraitHero } = CharData;
    if (portraitHero)
      this.figureAt(model.getChild('lod_headTitle')).setData(portraitHero, DIR_RIGHT, UNIT_BEHAVIOR_STAND);
    if (scrolls) area.scrollPane!.posX = this.scrollPositionFor(x);
  }

  /** After a victory: the boss falls and the player walks to the next stage. A new chapter appears behind clouds. */
  private showVictory(wonStage: number): void {
    const { nextStage } = this.run;
    const chapter = chapterOf(wonStage);
    const isChapterWon = chapterOf(nextStage) !== chapter;
    if (isChapterWon) {
      this.eventUpdateUI();
      playClound(this);
      return;
    }
    this.m_curSelChapterIdx = chapter;

    // The beaten boss is first drawn standing. Then he falls.
    this.standingBoss = wonStage;
    this.updateChapter({ scrolls: true });
    this.standingBoss = 0;
    this.standAt(wonStage, { scrolls: true });
    const { area } = this;
    const indexInChapter = numberInChapter(wonStage) - 1;
    const item = area.getChild('lst_city').rowAt(indexInChapter) as StageItem | null;
    if (item) this.figureAt(item.getChild('lod_boss')).playAni(UNIT_BEHAVIOR_DEAD, DIR_BOTTOM_LEFT);

    // The player's figure runs to the next stage, and the map scrolls with it. At the end, the window is updated.
    const model = area.getChild('com_model');
    const { x, y } = positionOf(nextStage);
    const direction = isUpperStage(nextStage) ? DIR_UP_RIGHT : DIR_BOTTOM_RIGHT;
    this.aryHeroAni.get(model.getChild('lod_headTitle'))?.playAni(UNIT_BEHAVIOR_RUN, direction, null, false, true);
    Tween.to(area.scrollPane, { posX: this.scrollPositionFor(x) }, WALK_MS);
    Tween.to(model, { x, y }, WALK_MS, undefined, Callback.of(this, this.eventUpdateUI));
  }

  // Buttons that return to the player's position or show other chapters

  /**
   * Shows a button that returns to the player's figure while it is outside the screen. `btn_backLeft` means that the
   * screen shows a part of the path to the left of the figure.
   */
  private updateTime(): void {
    const { area, m_curSelChapterIdx: chapter, m_CurMaxChapterIdx: runChapter, view } = this;
    const { posX: leftEdge, viewWidth } = area.scrollPane!;
    const { x: figureX } = area.getChild('com_model');
    const isPlayerHere = chapter === runChapter;
    view.getChild('btn_backLeft').visible = isPlayerHere ? leftEdge + viewWidth < figureX : chapter < runChapter;
    view.getChild('btn_backRight').visible = isPlayerHere ? leftEdge > figureX : chapter > runChapter;
  }

  private goBack(): void {
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    playClound(this, () => this.updateChapter({ scrolls: true }));
  }

  /** Shows the next (1) or previous (-1) chapter behind clouds. Ignores taps while the clouds gather. */
  private turnChapter(by: number): void {
    if (timer.isPending(this, this.allowArrows)) return;
    timer.once(MS_BETWEEN_CHAPTERS, this, this.allowArrows);
    this.m_curSelChapterIdx = clamp(this.m_curSelChapterIdx + by, 1, this.m_CurMaxChapterIdx);
    playClound(this, () => this.updateChapter({ scrolls: true }));
  }

  /** Does nothing: `turnChapter` only checks whether this timer is still running. */
  private allowArrows(): void {}

  // Buttons

  /** Starts today's run again from the first stage. If there is a reason not to do so, the player has to confirm it. */
  private onClickReset(): void {
    const reset = () => playClound(this, () => InstanceZSXYLogic.sendReset());
    const question = this.questionBeforeReset();
    if (!question) reset();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(question),
        okHandler: Callback.of(null, reset),
      });
  }

  /**
   * The question before a reset: whether the player wants to start again although he could go on, or because the next
   * stage is too strong for him. Null if a reset needs no question.
   */
  private questionBeforeReset(): TextId | null {
    const { run } = this;
    const nextStage = TemplateReader.getTemplateById(TemplateReader.FB_WEST, run.nextStage);
    const weakestBossPower = Number(splitPlaces(nextStage?.power_show)[0] ?? 0);
    if (weakestBossPower > CharData.getTotalPower()) return Text.NEXT_STAGE_TOO_STRONG;
    const { battleFlag: hasLastVictoryGainedNothing } = run;
    const canGoOn = InstanceZSXYLogic.attemptsLeft > 0 && !run.isAllPass();
    const isWorthGoingOn = canGoOn && !hasLastVictoryGainedNothing;
    return isWorthGoingOn ? Text.COULD_GO_ON : null;
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Opens the ranking when the server has sent it. Ranks that nobody holds yet are listed with their rewards. */
  private onClickMoreRank(): void {
    const { aryRank, ownRank, ownRankInfo } = this.run;
    const ranks = numberSetting(Setting.WEST_RANKS) || DEFAULT_RANKING_ROWS;
    const ownStars = ownRankInfo ? String(ownRankInfo.maxPass) : '';
    openPanel(PanelManageIdx.COMMON_RANKING, {
      nType: RANKING_PAGE,
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: Array.from({ length: ranks }, (_, i) => {
        const { name = '', strLegionFlagName = '', maxPass: stars = '' } = aryRank[i] ?? {};
        return rankingRow(i + 1, name, strLegionFlagName, String(stars));
      }),
      nOwnRank: ownRank,
      pOwnItem: rankingRow(ownRank, CharData.charName, LegionData.inst.legionFlagName, ownStars),
    });
  }

  override onHide(): void {
    super.onHide();
    this.endWalk();
    for (const figure of this.aryHeroAni.values()) figure.destroy();
    this.aryHeroAni.clear();
  }

  private get area() {
    return this.view.getChild('com_battleArea');
  }

  private get run() {
    return InstanceZSXYLogic.data;
  }

  /** The chapter that contains the next stage of today's run. */
  private get m_CurMaxChapterIdx(): number {
    return chapterOf(this.run.getCurCanBattle());
  }
}

function stagePage(isNext: boolean, stars: number): StagePage {
  if (isNext) return StagePage.NEXT;
  return stars ? StagePage.PASSED : StagePage.NOT_REACHED;
}

const rankingRow = (rank: number, name: string, legionFlag: string, stars: string) => ({
  aryParam: [
    name && `${name},${legionFlag}`,
    stars,
    TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_40, rank),
  ],
});
