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
 * Main window of the hero trials: the chapters, the stages (battles) of the selected one, its chests (`StarChests`),
 * and the selected stage with its conditions and rewards (`TrialDetail`).
 *
 * `showNewest` selects the next stage to win: when the window opens, and after a victory. Each other change calls
 * `updateChapter`, which keeps the player's selection.
 */
export class InstanceYXSL extends QF_Dialog<'FuBen/ChapterHero'> {
  private m_aryChapter: TrialChapter[] = [];
  private m_curSelChapterIdx = 0;
  /** Stages (battles) of the selected chapter. */
  private m_aryLevel: TrialStage[] = [];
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

  /** Opens at a battle. If the player returns from one, offers to unlock troops whose items he has won. */
  override onDisplay(record: InstanceYXSLData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryChapter = TemplateReader.getTemplateArray(TemplateReader.FB_HEROCHAPTER);

    // Selects the next battle to win, or the one that a link names. A player who returns to the window keeps his
    // selection, unless he has just fought a battle for the first time.
    const isReturn = !!record?.isBack();
    const hasFoughtNewBattle = this.trials.isNewLevel;
    if (!isReturn || hasFoughtNewBattle) this.showNewest();
    else this.updateChapter();
    this.trials.isNewLevel = false;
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
   * If the player has won a new stage (battle) without leaving the window, shows the next one. Other updates keep his
   * selection.
   */
  private onData(): void {
    const { isNewLevel, curLevel } = this.trials;
    if (isNewLevel && this.trials.getTrialsInfo()[curLevel]) {
      this.trials.isNewLevel = false;
      this.showNewest();
    } else this.updateChapter();
  }

  /** Selects the last unlocked chapter, and in it the next stage (battle) to win. */
  private showNewest(): void {
    this.m_curSelChapterIdx = Math.max(
      0,
      this.m_aryChapter.findLastIndex((row) => this.trials.getIsUnLockChapter(row)),
    );
    this.chooseStage();
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, this.m_curSelChapterIdx - 1));
  }

  /** Selects the next battle to win in the shown chapter, or the first one if all unlocked battles are won. */
  private chooseStage(): void {
    const stages = stagesOf(this.m_aryChapter[this.m_curSelChapterIdx]?.id ?? 1);
    const lastUnlocked = stages.findLastIndex((stage) => this.trials.getIsUnLockLevel(stage));
    const isWon = !!this.trials.getTrialsInfo()[stages[lastUnlocked]];
    this.m_curSelInstanceIdx = lastUnlocked < 0 || isWon ? 0 : lastUnlocked;
  }

  private openChapter(index: number): void {
    if (!this.m_aryChapter[index]) return;
    this.m_curSelChapterIdx = index;
    this.chooseStage();
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, index - 1), true);
  }

  /** Opens the chapter of a stage (battle) and selects the stage. */
  turnTo(stage: number): void {
    const chapterIndex = this.m_aryChapter.findIndex(({ id }) => id === chapterOf(stage));
    const stageIndex = stagesOf(chapterOf(stage)).indexOf(stage);
    if (chapterIndex < 0 || stageIndex < 0) {
      report(`关卡信息未找到, levelId:${stage}`);
      return;
    }
    // Selects the next stage to win there, which is then replaced by the wanted one.
    this.openChapter(chapterIndex);
    this.m_curSelInstanceIdx = stageIndex;
    this.updateChapter();
  }

  /** Shows the selected chapter. */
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

  /** Draws a battle of the chapter with the player's stars. */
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

  private get m_curInstance(): TrialStage | undefined {
    return this.m_aryLevel[this.m_curSelInstanceIdx];
  }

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
