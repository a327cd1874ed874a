import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { playClound } from '../cloudCover';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { chapterRow } from './InstanceZSXYData';
import { chapterOf } from '../trials/trialRules';
import { onClickSetHero, listProps, showGuard } from './westGuards';
import { WestPath } from './WestPath';
import { openWestRanking } from './westRanking';
import { MOST_GUARDS } from './westRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';

const { API } = Proto;
const HELP_TEXT = 9900192;
const BEST_TEXT = 920005;
const NOW_TEXT = 920006;
const COMPLETE_TEXT = 920013;
const ATTEMPTS_TEXT = 920010;
const GARRISON_TEXT = 920011;
const RANKING_SIZE = 100;

/** Pages of `c_noClear`: the player can place guards when he has passed the first chapter. */
enum GuardsPage {
  NOTHING_TO_GUARD,
  BUTTON_FOR_GUARDS,
}

const MS_BETWEEN_CHAPTERS = 800;

/**
 * Main window of the western campaign: the path through the selected chapter (`WestPath`), the heroes who guard the
 * chapter, the player's progress and the buttons of the mode. It opens at the chapter of today's run.
 *
 * `eventUpdateUI` returns to the chapter of the run after each change of the run. `updateChapter` draws the selected
 * chapter and all the rest, `updateInfo` only the texts and buttons, `updateTime` only the buttons that lead back.
 */
export class InstanceZSXY extends QF_Dialog<'FuBen/West'> {
  /** The selected chapter, which the window shows. */
  private m_curSelChapterIdx = 1;
  /** Time from which the player can turn to another chapter again. */
  private nextTurnAt = 0;
  private readonly path: WestPath;

  constructor() {
    super('FuBen/West');
    const { view, area } = this;
    this.path = new WestPath(area);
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

  /**
   * After a victory: the boss falls and the player's figure runs to the next stage. A new chapter appears behind
   * clouds.
   */
  private showVictory(wonStage: number): void {
    const isChapterWon = chapterOf(this.run.nextStage) !== chapterOf(wonStage);
    if (isChapterWon) {
      this.eventUpdateUI();
      playClound(this);
      return;
    }
    this.m_curSelChapterIdx = chapterOf(wonStage);
    this.updateChapter({ scrolls: true });
    this.path.runOn(wonStage, Callback.of(this, this.eventUpdateUI));
  }

  // Showing a chapter

  /** Shows the chapter of today's run with the player at his next stage, and the buffs that he can buy there. */
  private eventUpdateUI(): void {
    this.path.stop();
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    this.updateChapter({ scrolls: true });
    this.showBuffPanel();
  }

  private showBuffPanel(): void {
    if (this.run.checkBuffCanBuyTimes()) openPanel(PanelManageIdx.INSTANCE_ZSXY_BUFF);
  }

  /** Shows the selected chapter. `scrolls`: to the player's figure, or to the beginning of a chapter without him. */
  private updateChapter({ scrolls }: { scrolls: boolean }): void {
    const { view, m_curSelChapterIdx: chapter } = this;
    this.path.show(chapter, { scrolls });
    view.getChild('text_cityName').text = chapterRow(chapter)?.name ?? '';
    view.getChild('btn_left').visible = chapter > 1;
    view.getChild('btn_right').visible = chapter < this.m_CurMaxChapterIdx;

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
    listProps(view.getChild('lst_buff'), run.getMyBuffPropArr(), { areEnemies: false });
    listProps(view.getChild('lst_buffEnemy'), run.getBuffEnemyArr(), { areEnemies: true });

    // Enables the buttons that the player can use now, and marks those with something to do.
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

  // Buttons that return to the player's position or show other chapters

  /**
   * Called when the player has scrolled the path or turned to another chapter. While his figure is outside the screen,
   * shows a button that leads back to it. Each button is named after the side on which the screen is, seen from the
   * figure.
   */
  private updateTime(): void {
    const { m_curSelChapterIdx: chapter, m_CurMaxChapterIdx: runChapter, view } = this;
    // Positive if the figure is further on than what the screen shows.
    const figureSide = chapter === runChapter ? this.path.sideOfPlayer : runChapter - chapter;
    const isScreenLeftOfFigure = figureSide > 0;
    const isScreenRightOfFigure = figureSide < 0;
    view.getChild('btn_backLeft').visible = isScreenLeftOfFigure;
    view.getChild('btn_backRight').visible = isScreenRightOfFigure;
  }

  private goBack(): void {
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    playClound(this, () => this.updateChapter({ scrolls: true }));
  }

  /** Shows the next (1) or previous (-1) chapter behind clouds. Ignores taps while the clouds gather. */
  private turnChapter(by: number): void {
    if (timer.now < this.nextTurnAt) return;
    this.nextTurnAt = timer.now + MS_BETWEEN_CHAPTERS;
    this.m_curSelChapterIdx = clamp(this.m_curSelChapterIdx + by, 1, this.m_CurMaxChapterIdx);
    playClound(this, () => this.updateChapter({ scrolls: true }));
  }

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

  private onClickMoreRank(): void {
    openWestRanking(this.run);
  }

  override onHide(): void {
    super.onHide();
    this.path.stop();
    this.path.removeFigures();
  }

  private get area() {
    return this.view.getChild('com_battleArea');
  }

  private get run() {
    return InstanceZSXYLogic.data;
  }

  /** The chapter of today's run, where the player's figure stands. The player can turn only to earlier chapters. */
  private get m_CurMaxChapterIdx(): number {
    return chapterOf(this.run.getCurCanBattle());
  }
}
