import { sendGetActivityUpdateResultInfo, isNotice, isStart } from '../runningActivities';
import { askWhenDue } from '../../core/askWhenDue';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { ComponentName } from '../../engine/ui/UiShapes';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { type ActivityRow, rowsOf } from '../activityRows';
import { getDataByDefineID } from '../heldActivities';
import { timeLeft } from '../timeLeft';
import type { BattlefieldCollectionParam } from './BattlefieldCollectionParam';

/** Value of `endTime` for an event without an end. */
const NO_END = -1;

/** Pages of the controller `c_State`. */
enum Contents {
  PROGRESS,
  RESULTS,
}

/**
 * Page of an event in a series of battlefield events. Shows the progress of the event while it runs, and its results
 * afterwards.
 *
 * Two activities are involved: `binding.activity` is the whole series, and `runningEvent` the event of this page.
 */
export abstract class BattlefieldPage<out K extends ComponentName> extends ActivityPage<K> {
  /** Id of the event in the table `ActivityDefine`. */
  protected actDefineID = 0;

  constructor(component: K) {
    super(component, [GameEventType.ACTIVITY_UPDATE, GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
  }

  override onDisplay(record: BattlefieldCollectionParam): boolean {
    this.actDefineID = record.actDefineID;
    return super.onDisplay(record);
  }

  /** The event of this page while it runs; null before and after. */
  protected get runningEvent(): ActivityInfo | null {
    const event = getDataByDefineID(this.actDefineID);
    const isOver = event && event.endTime !== NO_END && CharData.getCurServerTime() >= event.endTime;
    return event && !isOver && isStart(event.activityId) ? event : null;
  }

  /** Rewards of the event. */
  protected get rows(): ActivityRow[] {
    const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, this.actDefineID);
    return define ? rowsOf(define.template) : [];
  }

  /** Whether the server has sent all results of an event that is over. Until then, `tick` requests them. */
  protected isSettled(_activity: ActivityInfo): boolean {
    return !getDataByDefineID(this.actDefineID);
  }

  protected abstract showTime(text: string): void;

  /**
   * Called every second. Shows the time left. When the event ends, changes to its results, and requests them until the
   * server has sent them.
   */
  override tick(activity: ActivityInfo): void {
    const { runningEvent } = this;
    const wereResultsShown = this.view.findController('c_State')?.selectedIndex === Contents.RESULTS;
    this.view.setPage('c_State', runningEvent ? Contents.PROGRESS : Contents.RESULTS);
    const isOver = !runningEvent && !isNotice(activity.activityId);
    this.showTime(isOver ? TemplateReader.getLanguageById(Text.IS_OVER) : timeLeft(runningEvent ?? activity));
    if (!runningEvent && !wereResultsShown) this.refresh(activity);
    if (isOver && !this.isSettled(activity)) this.requestResults(activity);
  }

  private requestResults({ activityId }: ActivityInfo): void {
    askWhenDue(
      Proto.API.ProtoActivity_ActivityGetResultInfoReq,
      () => sendGetActivityUpdateResultInfo(activityId),
      activityId,
    );
  }

  override leave(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_BATTLEFIELD_COLLECTION);
  }
}
