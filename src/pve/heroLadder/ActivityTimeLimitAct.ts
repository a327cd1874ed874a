import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { timeLeft } from '../../activity/timeLeft';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import {
  canBeat,
  currentStage,
  fightStage,
  isWon,
  ladderOf,
  leaveLadder,
  SINGLE_BATTLES,
  type LadderRow,
} from './heroLadder';

enum StageState {
  LOCKED,
  CURRENT,
  WON,
}

/** Window of a ladder, an activity whose stages are fought once each, in order. Each stage has a rule for the team. */
export class ActivityTimeLimitAct extends ActivityWindow<'Activity/timelimitact'> {
  protected override readonly ignoresEarlyTaps = true;
  private activity: ActivityInfo | null = null;

  constructor() {
    super('Activity/timelimitact');
    this.view.getChild('com_place').getChild('lod_under').url = ResConfig.getDialogBg('camp');
  }

  /** Opens scrolled to the stage that was won most recently, or to the first stage when all are won. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    const activity = this.activity!;
    const firstOpenIndex = ladderOf(activity).findIndex((stage) => !isWon(activity, stage));
    this.view.getChild('lst_item').scrollToView(Math.max(firstOpenIndex - 1, 0));
    return true;
  }

  override onHide(): void {
    super.onHide();
    if (this.activity) leaveLadder(SINGLE_BATTLES, this.activity);
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_place').getChild('text_endtime').text = timeLeft(activity);
  }

  /**
   * Draws the hero of the ladder and its stages. Called when the window opens and after each change of the activity.
   */
  refresh(activity: ActivityInfo): void {
    this.activity = activity;
    // After a victory, the victory screen offers the next stage of this ladder.
    ActivityLogic.GodWillID = activity.activityId;
    const ladder = ladderOf(activity);
    const current = currentStage(activity, ladder);
    const heading = this.view.getChild('com_place');
    heading.getChild('text_title').text = activity.temActivityPlan.name;
    heading.getChild('text_desc').text = TemplateReader.getLanguageById(String(ladder[0]?.languageid));
    if (ladder[0]) ComFunConfig.createHeroSpineAni(heading.getChild('lod_hero'), null, ladder[0].heroid);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/timelimitact.lst_item_item'>) =>
      this.drawStage(item, activity, ladder[index], index + 1 === current),
    );
    list.numItems = ladder.length;
  }

  /**
   * Draws a stage with its rule for the team, its enemies' power and its rewards. Only the current one can be fought.
   */
  private drawStage(
    item: UiOf<'Activity/timelimitact.lst_item_item'>,
    activity: ActivityInfo,
    stage: LadderRow,
    isCurrent: boolean,
  ): void {
    const openState = isCurrent ? StageState.CURRENT : StageState.LOCKED;
    const state = isWon(activity, stage) ? StageState.WON : openState;
    item.name = `stage_${stage.id}`;
    item.setPage('c_tab', state);
    item.setPage('c_ban', !stage.bantxt);
    item.getChild('text_desc').text = stage.desc;
    item.getChild('text_bandesc').text = stage.bantxt;
    item.getChild('text_fightnum').text = ComFunConfig.frameValue2(stage.powershow);
    fillRewards(item.getChild('lst_reward'), stage.rewards);

    const fightButton = item.getChild('btn_challenge');
    fightButton.showRedPoint(state === StageState.CURRENT && canBeat(activity, stage));
    fightButton.offAll(this);
    fightButton.onClick(this, () => fightStage(activity, stage));
    const lockedButton = item.getChild('btn_locked');
    lockedButton.offAll(this);
    lockedButton.onClick(this, () => prompt(Text.STAGES_BEFORE_FIRST));
  }
}
