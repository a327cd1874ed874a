import { getGQID, isNewTPCW, SEEN } from '../../activity/ladders';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { rowById } from '../../activity/activityRows';
import { timeLeft } from '../../activity/timeLeft';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import {
  canBeat,
  HERO_CHALLENGES,
  type LadderKind,
  type LadderRow,
  runningLadders,
  SINGLE_BATTLES,
} from './heroLadder';

/**
 * List of the running ladders of one kind (activities whose stages are won in order). If only one ladder runs, its
 * window opens instead of the list.
 */
class LadderList extends QF_Window<'HeroChallenge/herolist_main' | 'Activity/timelimitact_main'> {
  private ladders: ActivityInfo[] = [];

  constructor(
    component: 'HeroChallenge/herolist_main' | 'Activity/timelimitact_main',
    private readonly kind: LadderKind,
  ) {
    super(component);
    this.view.getChild('list_item').setRenderer(this, this.drawLadder);
  }

  /** Lists the running ladders, the newest first. A single ladder opens at once instead. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const ladders = runningLadders(this.kind).sort((a, b) => b.startTime - a.startTime);
    if (ladders.length === 1) {
      this.openLadder(ladders[0]);
      return false;
    }
    super.onDisplay(record);
    const activityType = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, this.kind.type);
    this.setTitle({ strTitle: activityType?.name ?? '' });
    this.showLadders(ladders);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    return true;
  }

  /** Stores that the player has seen these ladders: they are no longer marked as new. */
  override onHide(): void {
    super.onHide();
    ComFunConfig.SaveLocalUserData(
      SEEN[this.kind.type]!,
      runningLadders(this.kind).map(({ activityId }) => ({ activityId })),
    );
  }

  private showLadders(ladders: ActivityInfo[]): void {
    this.ladders = ladders;
    this.view.getChild('list_item').numItems = ladders.length;
    this.showTimes();
  }

  protected override belongingsChanged(): void {
    this.showLadders(this.ladders);
  }

  private openLadder({ activityId }: ActivityInfo): void {
    openPanel(this.kind.panel, { tab: activityId });
  }

  /** Draws a ladder with the hero of the player's current stage and the rewards of the whole ladder. */
  private drawLadder(index: number, item: UiOf<'HeroChallenge/ladder_row'>): void {
    const ladder = this.ladders[index];
    const currentStageId = getGQID(ladder);
    const stage = rowById(ladder, currentStageId) as LadderRow | undefined;
    // The whole ladder has a row too. Its id ends in 00, those of its stages in 01, 02 and so on.
    const ladderId = currentStageId - (currentStageId % 100);
    const ladderRow = rowById(ladder, ladderId) as LadderRow | undefined;
    fillRewards(item.getChild('list_reward'), ladderRow?.rewards ?? '');
    item.getChild('text_title').text = ladder.temActivityPlan.name;
    if (stage) ComFunConfig.createHeroSpineAni(item.getChild('com_hero').getChild('lod_hero'), null, stage.heroid);
    const isNewLadder = isNewTPCW(ladder);
    item.setPage('c_new', isNewLadder);

    const openButton = item.getChild('btn_choose');
    openButton.showRedPoint(!!stage && canBeat(ladder, stage));
    openButton.offAll(this);
    openButton.onClick(this, () => {
      this.closeInterface();
      this.openLadder(ladder);
    });
  }

  /**
   * Called every second: updates the times left, and removes ladders that have ended. When only one ladder remains, its
   * window replaces the list.
   */
  private tick(): void {
    const now = CharData.time;
    // Ladders without an end have a negative `endTime`.
    const isRunning = ({ endTime }: ActivityInfo) => endTime < 0 || endTime > now;
    if (this.ladders.every(isRunning)) {
      this.showTimes();
      return;
    }
    const stillRunning = runningLadders(this.kind).filter(isRunning);
    if (stillRunning.length > 1) {
      this.showLadders(stillRunning);
      return;
    }
    this.closeInterface();
    // Does not cover the team window, in which the player is preparing a battle.
    const isPreparingBattle = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_TEAM_WND);
    if (stillRunning.length && !isPreparingBattle) this.openLadder(stillRunning[0]);
  }

  private showTimes(): void {
    const list = this.view.getChild('list_item');
    this.ladders.forEach((ladder, i) => {
      const item: UiOf<'HeroChallenge/ladder_row'> = list.rowAt(i)!;
      item.getChild('text_endtime').text = timeLeft(ladder);
    });
  }
}

export class GodWillChallengeTotal extends LadderList {
  constructor() {
    super('HeroChallenge/herolist_main', HERO_CHALLENGES);
  }
}

export class ActivityTimeLimitActTotal extends LadderList {
  constructor() {
    super('Activity/timelimitact_main', SINGLE_BATTLES);
  }
}
