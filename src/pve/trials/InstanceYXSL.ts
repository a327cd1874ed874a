import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CampData } from '../../hero/troops/CampData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComBoxAnimation } from '../../ui/widgets/ComBoxAnimation';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import type { InstanceYXSLData } from './InstanceYXSLData';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { StarChests, STARS_PER_CHAPTER } from './StarChests';
import { TrialDetail } from './TrialDetail';
import { chapterOf, stagesOf } from './trialRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import type { TrialChapter, TrialStage } from './YXSLLogicData';

const { API } = Proto;
const TROOPS_READY_TEXT = 901049;
const ANY_JOB = 0;
const READY_TO_UNLOCK = 2;
const TROOPS = 1;
/** Milliseconds after a battle until the player is asked about new troops. */
const ASK_AFTER_MS = 100;

/**
 * Main window of the hero trials: the chapters, the stages of the selected one, its chests (`StarChests`), and the
 * selected stage with its conditions and rewards (`TrialDetail`). A stage is one battle; some names call it "level" or
 * "instance".
 *
 * `select` is the only function that selects a chapter. `showNewest` calls it for the next stage to win: when the window
 * opens, and after a victory. Other changes call `updateChapter`, which draws the same selection again.
 */
export class InstanceYXSL extends QF_Dialog<'FuBen/ChapterHero'> {
  private m_aryChapter: TrialChapter[] = [];
  /** Index of the selected chapter. */
  private m_curSelChapterIdx = 0;
  /** Stages of the selected chapter. */
  private m_aryLevel: TrialStage[] = [];
  /** Index of the selected stage among them. */
  private m_curSelInstanceIdx = 0;
  private readonly detail: TrialDetail;
  private readonly chests: StarChests;

  constructor() {
    super('FuBen/ChapterHero');
    const { view } = this;
    const chapters = view.getChild('lst_chapter');
    chapters.setVirtual();
    chapters.setRenderer(this, this.drawChapter);
    view.getChild('lst_level').setRenderer(this, this.drawStage);
    this.detail = new TrialDetail(view);
    this.chests = new StarChests(view);
    view.getChild('btn_prev').onClick(this, () => this.openChapter(this.m_curSelChapterIdx - 1));
    view.getChild('btn_next').onClick(this, () => this.openChapter(this.m_curSelChapterIdx + 1));
    view.getChild('btn_soldier').onClick(this, () => {
      this.closeInterface();
      openPanel(PanelManageIdx.PUB_DLG, { param: 'tab_1' });
    });
    view
      .getChild('btn_shop')
      .onClick(this, () =>
        openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_YXSL }, thenGuideDone()),
      );
  }

  /** Selects a stage. If the player returns from a battle, offers to unlock troops whose items he has won. */
  override onDisplay(record: InstanceYXSLData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryChapter = TemplateReader.getTemplateArray(TemplateReader.FB_HEROCHAPTER);

    // Selects the next stage to win, or the one that a link names. A player who returns to the window keeps his
    // selection, unless he has just fought in a stage that he had never won.
    const isReturn = !!record?.isBack();
    const { isNewLevel: hasFoughtInNewStage } = this.trials;
    this.trials.isNewLevel = false;
    if (!isReturn || hasFoughtInNewStage) this.showNewest();
    else this.updateChapter();
    this.detail.updateCount();
    if (record?.levelId && !isReturn) this.turnTo(Number(record.levelId));

    if (record?.isSceneBack) timer.once(ASK_AFTER_MS, this, this.checkCanActivity);
    this.view.getChild('btn_soldier').visible = !!FunctionManage.inst.IsOpen(FunctionManageIdx.PUB_ARMY_SENIOR);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_HERO_CHAPTER);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignGetHeroTrialsInfoReq, this, this.onData);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, () => this.detail.updateCount());
    GameEventManager.on(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE, this, this.checkCanActivity);
    GameEventManager.on(GameEventType.TURNOVER_ONHIDE, this, this.checkCanActivity);
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateInstance();
  }

  /**
   * Called when the server has sent the player's progress. If he has won a new stage without leaving the window, selects
   * the next one.
   */
  private onData(): void {
    const { isNewLevel: hasFoughtInNewStage, curLevel: foughtStage } = this.trials;
    const hasWonNewStage = hasFoughtInNewStage && !!this.trials.getTrialsInfo()[foughtStage];
    if (hasWonNewStage) {
      this.trials.isNewLevel = false;
      this.showNewest();
    } else this.updateChapter();
  }

  // Selecting a chapter and a stage

  /** Selects the last unlocked chapter, and in it the next stage to win. */
  private showNewest(): void {
    const lastUnlocked = this.m_aryChapter.findLastIndex((row) => this.trials.getIsUnLockChapter(row));
    const chapter = Math.max(0, lastUnlocked);
    this.select(chapter, this.nextStageIn(chapter), { isAnimated: false });
  }

  /** Called for a tap on a chapter or on an arrow. */
  private openChapter(index: number): void {
    if (this.m_aryChapter[index]) this.select(index, this.nextStageIn(index), { isAnimated: true });
  }

  /** Selects the stage with this id, and its chapter. */
  turnTo(stage: number): void {
    const chapterIndex = this.m_aryChapter.findIndex(({ id }) => id === chapterOf(stage));
    const stageIndex = stagesOf(chapterOf(stage)).indexOf(stage);
    if (chapterIndex < 0 || stageIndex < 0) report(`关卡信息未找到, levelId:${stage}`);
    else this.select(chapterIndex, stageIndex, { isAnimated: true });
  }

  /** Selects a chapter and one of its stages by their indexes. `isAnimated`: the list of chapters scrolls visibly. */
  private select(chapter: number, stage: number, { isAnimated }: { isAnimated: boolean }): void {
    this.m_curSelChapterIdx = chapter;
    this.m_curSelInstanceIdx = stage;
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, chapter - 1), isAnimated);
  }

  /** Index of the next stage to win in a chapter; 0 if all unlocked stages are won. */
  private nextStageIn(chapterIndex: number): number {
    const stages = stagesOf(this.m_aryChapter[chapterIndex]?.id ?? 1);
    const lastUnlocked = stages.findLastIndex((stage) => this.trials.getIsUnLockLevel(stage));
    const isWon = !!this.trials.getTrialsInfo()[stages[lastUnlocked]];
    return lastUnlocked < 0 || isWon ? 0 : lastUnlocked;
  }

  // Drawing

  /** Draws the selected chapter and its selected stage. */
  private updateChapter(): void {
    const { view } = this;
    const chapter = this.m_aryChapter[this.m_curSelChapterIdx];
    if (!chapter) return;
    const list = view.getChild('lst_chapter');
    list.numItems = this.m_aryChapter.length;
    list.selectedIndex = this.m_curSelChapterIdx;

    // Red dots at the arrows lead to a chest to open. The chapters beside the selected one are visible and have their
    // own.
    const chaptersWithBox = this.trials.aryBoxCanGet;
    const [previous, next] = [chapter.id - 1, chapter.id + 1];
    view.getChild('btn_prev').showRedPoint(chaptersWithBox.some((other) => other < previous));
    view.getChild('btn_next').showRedPoint(chaptersWithBox.some((other) => other > next));

    this.m_aryLevel = stagesOf(chapter.id).flatMap(
      (id) => TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, id) ?? [],
    );
    const stages = view.getChild('lst_level');
    stages.numItems = this.m_aryLevel.length;
    stages.selectedIndex = this.m_curSelInstanceIdx;
    this.chests.upStar(chapter);
    this.updateInstance();
  }

  /** Draws a chapter with the player's stars, or with the level that unlocks it. */
  private drawChapter(index: number, card: UiOf<'FuBen/ChapterHero.lst_chapter_item'>): void {
    const chapter = this.m_aryChapter[index];
    card.name = `chapter_${chapter.id}`;
    card.setPage('c_status', !this.trials.getIsUnLockChapter(chapter));
    card.getChild('com_hero').getChild('lod_hero').url = ResConfig.getArmyAllBodyUrl(chapter.Img);
    card.getChild('text_name').text = chapter.name;
    const stars = card.getChild('text_star');
    stars.title = `${this.trials.starsOf(chapter.id)}/${STARS_PER_CHAPTER}`;
    stars.icon = 'ui://Common/img_star_yellow';
    const condition = card.getChild('text_openlv');
    condition.visible = CharData.lv < chapter.userLv;
    condition.text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, chapter.userLv);
    card.getChild('img_redpoint').visible = this.trials.isShowRedPoint(chapter.id);
    card.offAll(this);
    card.onClick(this, this.openChapter, [index]);
  }

  /** Draws a stage of the chapter with the player's stars. A tap selects it. */
  private drawStage(index: number, cell: UiOf<'FuBen/ChapterHero.lst_level_item'>): void {
    const { id, name } = this.m_aryLevel[index];
    cell.name = `stage_${id}`;
    cell.getChild('text_name').text = name;
    cell.setPage('c_status', this.trials.getIsUnLockLevel(id));
    cell.getChild('com_star').setPage('c_star', this.trials.getTrialsInfo()[id]?.star ?? 0);
    cell.offAll(this);
    cell.onClick(this, () => {
      this.m_curSelInstanceIdx = index;
      this.updateInstance();
    });
  }

  /** The selected stage. */
  private get m_curInstance(): TrialStage | undefined {
    return this.m_aryLevel[this.m_curSelInstanceIdx];
  }

  /** Draws the details of the selected stage. */
  private updateInstance(): void {
    if (this.m_curInstance) this.detail.show(this.m_curInstance);
  }

  /**
   * If the player has enough standards (items) to unlock a troop, offers to open the window with the troops. Waits
   * until the animation of a chest has ended.
   */
  private checkCanActivity(): void {
    const isOpeningChest =
      ComBoxAnimation.WAIT_TO_SHOW || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_BOXANIMATION);
    if (isOpeningChest) return;
    const troopsToUnlock = CampData.inst.getCampByType(ANY_JOB, READY_TO_UNLOCK);
    if (!troopsToUnlock.length) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      popupID: MessageBoxID.TURNOVER_ACTIVITY_CAMP,
      content: TemplateReader.getLanguageById(TROOPS_READY_TEXT),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: TROOPS })),
    });
  }

  private get trials() {
    return InstanceYXSLLogic.data;
  }
}
