import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { MOST_STARS } from '../core/stageStars';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { ComChooseBatchParam } from './ComChooseBatchParam';
import { FBInteriorLogic } from './council/FBInteriorLogic';
import { InstanceYXSLLogic } from './trials/InstanceYXSLLogic';
import { FBInteriorID } from './council/interiorRules';
import { isMissingTroop, missingStandards, troopOf } from './standards';
import { chapterOf, stageOf, stagesOf } from './trials/trialRules';
import type { TrialRecord } from './trials/YXSLLogicData';

const { SCDB: HERO_TRIALS } = FBInteriorID;
/** Display state (controller page) of a stage without the price of a sweep. */
const SHOWS_NO_PRICE = 0;
/** Display state (controller page) of the window with the list of chapters. */
const WITH_CHAPTERS = 1;
/** What a stage (battle) shows: the button that chooses it, or why it has none. */
enum StageState {
  SELECTABLE,
  SELECTED,
  TOO_FEW_STARS,
}

/**
 * Window in which the player chooses the battle (stage) of the hero trials that the war council sweeps: it is won again
 * without being fought. The list at the side has the chapters. `openChapter` lists the battles of one of them, and a
 * tap on a battle stores the choice at once (`chooseStage`). The war council is redrawn when the window closes.
 */
export class ComChooseBatch extends QF_Window<'ImperialHouse/win_choose'> {
  private chapters: number[] = [];
  private chapter = 0;
  private stages: TrialRecord[] = [];

  constructor() {
    super('ImperialHouse/win_choose');
    this.view.setPage('c_state', WITH_CHAPTERS);
    this.view.getChild('lst_fun').setRenderer(this, this.drawChapter);
    this.view.getChild('lis_item').setRenderer(this, this.drawStage);
  }

  /**
   * Shows the chapters in which the player has won a battle, and opens the chapter of the battle that the war council
   * sweeps now. When the player returns to the window, it keeps his chapter.
   */
  override onDisplay(record: ComChooseBatchParam): boolean {
    // Only the battles of the hero trials are chosen here.
    if (record.fbId !== FunctionManageIdx.INSTANCE_HERO_CHAPTER) return false;
    super.onDisplay(record);
    this.chapters = InstanceYXSLLogic.data.getAllPassLevel().aryChapter;
    const list = this.view.getChild('lst_fun');
    list.numItems = this.chapters.length;

    const viewedBefore = record.isBack() ? this.chapter : 0;
    const chapterOfChosenStage = chapterOf(chosenStage());
    this.openChapter(viewedBefore || chapterOfChosenStage || this.chapters[0]);
    list.scrollToView(Math.max(0, this.chapters.indexOf(this.chapter)));
    return true;
  }

  protected override belongingsChanged(): void {
    this.showStandards();
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
  }

  /**
   * Shows the stages (battles) that the player has won in a chapter, scrolled to the chosen one or else to the first.
   */
  private openChapter(chapter: number): void {
    this.chapter = chapter;
    const { mapLevel: wonStages } = InstanceYXSLLogic.data.getAllPassLevel();
    this.stages = stagesOf(chapter).flatMap((id) => wonStages[chapter]?.[id] ?? []);
    this.view.getChild('lst_fun').selectedIndex = this.chapters.indexOf(chapter);

    const list = this.view.getChild('lis_item');
    list.numItems = this.stages.length;
    const chosenIndex = this.stages.findIndex(({ id }) => id === chosenStage());
    if (this.stages.length) list.scrollToView(Math.max(0, chosenIndex));
    this.showStandards();
  }

  /** Says how many more standards (items that the chapter gives) the player needs for the troop that they upgrade. */
  private showStandards(): void {
    const standard = standardOf(this.chapter);
    this.view.getChild('text_desc1').text = standard ? missingStandards(standard) : '';
  }

  /** Draws a chapter's tab. A flag marks a chapter whose battles help to unlock a troop that the player lacks. */
  private drawChapter(index: number, tab: UiOf<'ImperialHouse/win_choose.lst_fun_item'>): void {
    const chapter = this.chapters[index];
    const standard = standardOf(chapter);
    const unlocksTroop = !!standard && isMissingTroop(troopOf(standard));
    tab.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, chapter)?.name ?? '';
    tab.setPage('c_had', unlocksTroop);
    tab.offAll(this);
    tab.onClick(this, this.openChapter, [chapter]);
  }

  /**
   * Draws a stage (battle) with its rewards, a button that chooses it for the sweep, and a button that leads to it in
   * the hero trials.
   */
  private drawStage(index: number, item: UiOf<'ImperialHouse/win_choose.lis_item_item'>): void {
    const stage = this.stages[index];
    const { id } = stage;
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, id);
    item.name = `stage_${id}`;
    item.setPage('c_show', SHOWS_NO_PRICE);
    // A stage can be swept if the player has won it with all stars.
    const unchosenState = stage.star >= MOST_STARS ? StageState.SELECTABLE : StageState.TOO_FEW_STARS;
    item.setPage('c_choose', id === chosenStage() ? StageState.SELECTED : unchosenState);
    item.getChild('text_title').text = row?.name ?? '';
    fillRewards(item.getChild('list_rewards'), row?.rewards_show);

    const chooseButton = item.getChild('btn_choose');
    chooseButton.offAll(this);
    chooseButton.onClick(this, this.chooseStage, [id]);
    const goToTrials = item.getChild('btn_go');
    goToTrials.offAll(this);
    goToTrials.onClick(this, () => openPanel(PanelManageIdx.INSTANCE_YXSL, { levelId: id }));
  }

  private chooseStage(id: number): void {
    FBInteriorLogic.setSetting(HERO_TRIALS, 0, id);
    // Redraws all stages, because the mark moves from the old choice to the new one.
    this.view.getChild('lis_item').numItems = this.stages.length;
  }
}

/** The stage (battle) that the war council sweeps now. */
const chosenStage = () => FBInteriorLogic.sweptStage(HERO_TRIALS);

/** The standard (item that unlocks or upgrades a troop) that the battles of a chapter give. */
const standardOf = (chapter: number): string | undefined =>
  splitList(TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, stageOf(chapter, 1))?.rewards_show).find(
    (reward) => troopOf(reward),
  );
