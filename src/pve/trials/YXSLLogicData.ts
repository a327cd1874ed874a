import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { numberSetting } from '../../core/numberSetting';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { MOST_STARS } from '../../core/stageStars';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import {
  chapterOf,
  isChapterOpen,
  isStageOpen,
  stageOf,
  stagesOf,
  STAGES,
  type Stars,
  starsOf,
  waitingBoxes,
} from './trialRules';

/** Table rows of a chapter and of a stage (battle). */
export type TrialChapter = RowOf<typeof TemplateReader.FB_HEROCHAPTER>;
export type TrialStage = RowOf<typeof TemplateReader.FB_HEROCINST>;
export interface TrialRecord {
  id: number;
  star: number;
}

/** Setting: a stage (battle) gets a red dot if the player's power exceeds its power by this percentage. */
const POWER_MARGIN_SETTING = 901003;

const chapters = () => TemplateReader.getTemplateArray(TemplateReader.FB_HEROCHAPTER);

/** The player's progress in the hero trials. */
export class YXSLLogicData {
  /**
   * Claimed chests by chapter. A chest is identified by the number of stars that it needs; the numbers are separated by
   * commas.
   */
  starRewards: Record<number, string> = {};
  /** Id of the stage that the player fought last, and whether it was his first attempt there. */
  curLevel = 0;
  isNewLevel = false;
  private trials: Record<number, TrialRecord> = {};

  init({ starRewards, trialsInfo }: Reply<'ProtoCampaign_CampaignGetHeroTrialsInfoReq'>): void {
    this.starRewards = starRewards;
    this.trials = trialsInfo;
  }

  getTrialsInfo(): Record<number, TrialRecord> {
    return this.trials;
  }

  private get stars(): Stars {
    return Object.fromEntries(Object.values(this.trials).map(({ id, star }) => [id, star]));
  }

  starsOf(chapter: number): number {
    return starsOf(chapter, this.stars);
  }

  claimed(chapter: number): number[] {
    return splitList(this.starRewards[chapter]).map(Number);
  }

  waitingBoxes({ id, starReward }: TrialChapter) {
    return waitingBoxes(starReward, this.starsOf(id), this.claimed(id));
  }

  getIsUnLockChapter(row: TrialChapter): boolean {
    return isChapterOpen(row, CharData.lv, this.stars);
  }

  getIsUnLockLevel(stage: number): boolean {
    const chapter = TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, chapterOf(stage));
    return isStageOpen(stage, chapter, CharData.lv, this.stars);
  }

  get maxUnlockChapter(): number {
    return chapters().findLast((row) => this.getIsUnLockChapter(row))?.id ?? 0;
  }

  /** Ids of chapters with a chest that can be claimed. */
  get aryBoxCanGet(): number[] {
    return chapters().flatMap((row) => (this.waitingBoxes(row).length ? row.id : []));
  }

  isShowRedPoint(chapter: number): boolean {
    return this.aryBoxCanGet.includes(chapter);
  }

  /** Whether a stage gets a red dot: unlocked, never won, and the player is clearly stronger. */
  isWinnable(stage: number): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, stage);
    if (!row || this.trials[stage] || !this.getIsUnLockLevel(stage)) return false;
    const margin = (numberSetting(POWER_MARGIN_SETTING) / 100) * row.power_show;
    return CharData.TotalPower - row.power_show > margin;
  }

  isShowRedPointList(): boolean {
    return (
      this.aryBoxCanGet.length > 0 ||
      stagesOf(this.maxUnlockChapter).some((stage) => this.isWinnable(stage)) ||
      ChallengeTaskData.inst.isShowRedP(FunctionManageIdx.INSTANCE_HERO_CHAPTER)
    );
  }

  /** The stage that follows the stage of the last battle, if it is unlocked and was never won; otherwise 0. */
  get nextLevel(): number {
    const { curLevel } = this;
    const isLastOfChapter = curLevel % 100 === STAGES;
    const next = isLastOfChapter ? stageOf(chapterOf(curLevel) + 1, 1) : curLevel + 1;
    return !this.trials[next] && this.getIsUnLockLevel(next) ? next : 0;
  }

  getCanChallengeMore(): boolean {
    return this.nextLevel > 0;
  }

  /** The stages (battles) that the player has won: the ids of their chapters, and the records by chapter and stage. */
  getAllPassLevel(): { aryChapter: number[]; mapLevel: Record<number, Record<number, TrialRecord>> } {
    const mapLevel: Record<number, Record<number, TrialRecord>> = {};
    for (const record of Object.values(this.trials)) (mapLevel[chapterOf(record.id)] ??= {})[record.id] = record;
    return { aryChapter: Object.keys(mapLevel).map(Number), mapLevel };
  }

  /** The highest stage that can be swept (won again without a battle), because the player has all its stars. */
  getMaxCanBatchLevel(): TrialRecord | undefined {
    const [highest] = Object.values(this.trials)
      .filter(({ star }) => star === MOST_STARS)
      .sort((a, b) => b.id - a.id);
    return highest;
  }
}
