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
import { canBeat, currentStage, fightStage, isWon, ladderOf, leaveLadder, SINGLE_BATTLES } from './heroLadder';

const LOCKED = 0;
const CURRENT = 1;
const WON = 2;

/** Window of a ladder, an activity whose stages are fought once each, in order. Each stage has a rule for the team. */
export class ActivityTimeLimitAct extends ActivityWindow<'Activity/timelimitact'> {
  protected override readonly ignoresEarlyTaps = true;
  private activity: ActivityInfo | null = null;

  constructor() {
    super('Activity/timelimitact');
    this.view.getChild('com_place').getChild('lod_under').url = ResConfig.getDialogBg('camp');
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    const activity = this.activity!;
    const open = ladderOf(activity).findIndex((row) => !isWon(activity, row));
    // Scrolls to the stage that was won most recently, or to the first stage when all are won.
    this.view.getChild('lst_item').scrollToView(Math.max(open - 1, 0));
    return true;
  }

  override onHide(): void {
    super.onHide();
    if (this.activity) leaveLadder(SINGLE_BATTLES, this.activity);
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_place').getChild('text_endtime').text = timeLeft(activity);
  }

  refresh(activity: ActivityInfo): void {
    this.activity = activity;
    ActivityLogic.GodWillID = activity.activityId;
    const ladder = ladderOf(activity);
    const current = currentStage(activity, ladder);
    const place = this.view.getChild('com_place');
    place.getChild('text_title').text = activity.temActivityPlan.name;
    place.getChild('text_desc').text = TemplateReader.getLanguageById(String(ladder[0]?.languageid));
    if (ladder[0]) ComFunConfig.createHeroSpineAni(place.getChild('lod_hero'), null, ladder[0].heroid);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/timelimitact.lst_item_item'>) => {
      const row = ladder[index];
      const state = isWon(activity, row) ? WON : index + 1 === current ? CURRENT : LOCKED;
      item.name = `stage_${row.id}`;
      item.setPage('c_tab', state);
      item.setPage('c_ban', row.bantxt ? 0 : 1);
      item.getChild('text_desc').text = row.desc;
      item.getChild('text_bandesc').text = row.bantxt;
      item.getChild('text_fightnum').text = ComFunConfig.frameValue2(row.powershow);
      fillRewards(item.getChild('lst_reward'), row.rewards);
      const fight = item.getChild('btn_challenge');
      fight.showRedPoint(state === CURRENT && canBeat(activity, row));
      fight.offAll(this);
      fight.onClick(this, () => fightStage(activity, row));
      const locked = item.getChild('btn_locked');
      locked.offAll(this);
      locked.onClick(this, () => prompt(Text.STAGES_BEFORE_FIRST));
    });
    list.numItems = ladder.length;
  }
}
