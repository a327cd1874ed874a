import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { ComChooseBatchParam } from './ComChooseBatchParam';
import { FBInteriorLogic } from './council/FBInteriorLogic';
import { InstanceYXSLLogic } from './trials/InstanceYXSLLogic';
import { FBInteriorID } from './council/interiorRules';
import { isMissingTroop, missingStandards, troopOf } from './standards';
import { chapterOf, MOST_STARS, stageOf, stagesOf } from './trials/trialRules';
import type { TrialRecord } from './trials/YXSLLogicData';

const { SCDB } = FBInteriorID;
const SELECTABLE = 0;
const SELECTED = 1;
const TOO_FEW_STARS = 2;

/**
 * Window in which the player chooses the battle (stage) of the hero trials that the war council sweeps: it is won again
 * without being fought.
 */
export class ComChooseBatch extends QF_Window<'ImperialHouse/win_choose'> {
  private chapters: number[] = [];
  private chapter = 0;
  private stages: TrialRecord[] = [];

  constructor() {
    super('ImperialHouse/win_choose');
    this.view.setPage('c_state', 1);
    this.view.getChild('lst_fun').setRenderer(this, this.drawChapter);
    this.view.getChild('lis_item').setRenderer(this, this.drawStage);
  }

  override onDisplay(record: ComChooseBatchParam): boolean {
    if (record.fbId !== FunctionManageIdx.INSTANCE_HERO_CHAPTER) return false;
    super.onDisplay(record);
    this.chapters = InstanceYXSLLogic.data.getAllPassLevel().aryChapter;
    const list = this.view.getChild('lst_fun');
    list.numItems = this.chapters.length;
    const before = record.isBack() ? this.chapter : 0;
    this.openChapter(before || chapterOf(FBInteriorLogic.stageOf(SCDB)) || this.chapters[0]);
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

  /** Shows the stages (battles) of a chapter, scrolled to the chosen stage or else to the first. */
  private openChapter(chapter: number): void {
    this.chapter = chapter;
    const { mapLevel } = InstanceYXSLLogic.data.getAllPassLevel();
    this.stages = stagesOf(chapter).flatMap((id) => mapLevel[chapter]?.[id] ?? []);
    this.view.getChild('lst_fun').selectedIndex = this.chapters.indexOf(chapter);
    const list = this.view.getChild('lis_item');
    list.numItems = this.stages.length;
    const place = this.stages.findIndex(({ id }) => id === FBInteriorLogic.stageOf(SCDB));
    if (this.stages.length) list.scrollToView(Math.max(0, place));
    this.showStandards();
  }

  private showStandards(): void {
    const standard = standardOf(this.chapter);
    this.view.getChild('text_desc1').text = standard ? missingStandards(standard) : '';
  }

  private drawChapter(index: number, item: UiOf<'ImperialHouse/win_choose.lst_fun_item'>): void {
    const chapter = this.chapters[index];
    const standard = standardOf(chapter);
    item.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, chapter)?.name ?? '';
    item.setPage('c_had', standard && isMissingTroop(troopOf(standard)) ? 1 : 0);
    item.offAll(this);
    item.onClick(this, this.openChapter, [chapter]);
  }

  private drawStage(index: number, item: UiOf<'ImperialHouse/win_choose.lis_item_item'>): void {
    const { id, star } = this.stages[index];
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, id);
    item.name = `stage_${id}`;
    item.setPage('c_show', 0);
    item.setPage(
      'c_choose',
      id === FBInteriorLogic.stageOf(SCDB) ? SELECTED : star >= MOST_STARS ? SELECTABLE : TOO_FEW_STARS,
    );
    item.getChild('text_title').text = row?.name ?? '';
    fillRewards(item.getChild('list_rewards'), row?.rewards_show);
    const choose = item.getChild('btn_choose');
    choose.offAll(this);
    choose.onClick(this, () => {
      FBInteriorLogic.setField(SCDB, 0, id);
      this.view.getChild('lis_item').numItems = this.stages.length;
    });
    const goTo = item.getChild('btn_go');
    goTo.offAll(this);
    goTo.onClick(this, () => openPanel(PanelManageIdx.INSTANCE_YXSL, { levelId: id }));
  }
}

/** The standard (item that unlocks or upgrades a troop) that the battles of a chapter give. */
const standardOf = (chapter: number): string | undefined =>
  splitList(TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, stageOf(chapter, 1))?.rewards_show).find(
    (reward) => troopOf(reward),
  );
