import type { ComPublicData } from '../core/ComPublicData';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { Requests } from '../core/Requests';
import { timer } from '../engine/Timers';
import type { AnyComponent, ComponentName } from '../engine/ui/UiShapes';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ActivityBinding, type ActivityView } from './ActivityBinding';
import type { ActivityInfo } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';
import { showTimeLeft } from './timeLeft';

const MASK_DELAY_SETTING = 100132;

/** A window that shows one activity. */
export abstract class ActivityWindow<out K extends ComponentName = AnyComponent>
  extends QF_Window<K>
  implements ActivityView
{
  protected readonly binding: ActivityBinding;
  /**
   * Ignores taps beside the window for a moment after it has opened: a player who is still tapping would close it
   * without seeing it.
   */
  protected readonly ignoresEarlyTaps: boolean = false;
  /** When the window closes, it shrinks into its button in the main interface. */
  protected readonly closesIntoButton: boolean = false;
  /** Closes the window at the end time of the activity, even if the server does not report the end. */
  protected readonly closesAtEnd: boolean = false;

  /** `events`: events that refresh the window, besides changes of the activity. */
  constructor(component: K, events: readonly string[] = []) {
    super(component);
    this.binding = new ActivityBinding(this, events);
    this.view.findChild('btn_close')?.onClick(this, this.closeInterfaceAndRestore);
  }

  abstract refresh(activity: ActivityInfo): void;

  /**
   * `record.tab` is the activity id. Without it, the activity that belongs to this panel is shown. Does not open if the
   * activity has ended.
   */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    const hasActivityId = Number(record?.tab) > 0;
    const activityOfPanel = () => ActivityLogic.inst.getDataByPanelID(this.panelID)?.activityId ?? 0;
    const isRunning = this.binding.open(hasActivityId ? record!.tab : activityOfPanel());
    if (!isRunning) return false;
    if (this.ignoresEarlyTaps) {
      // For a moment, a tap beside the window does not close it.
      this.setMaskClick(false);
      timer.once(numberSetting(MASK_DELAY_SETTING), this, this.setMaskClick, [true]);
    }
    return true;
  }

  /**
   * Called when `onDisplay` returned false. A subclass may return false after the activity was bound, so the binding is
   * closed here.
   */
  override undoDisplay(): void {
    super.undoDisplay();
    this.binding.close();
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }

  protected override belongingsChanged(): void {
    this.binding.refreshView();
  }

  /** Called every second. */
  tick(activity: ActivityInfo): void {
    showTimeLeft(this.view, activity);
    const isOver = activity.endTime > 0 && CharData.getCurServerTime() >= activity.endTime;
    // Stay open while a request is pending or prizes are shown.
    if (this.closesAtEnd && isOver && !Requests.isWaiting && !ManageBasis.PanelManage.isShowingPrizes)
      timer.callLater(this, this.leave);
  }

  leave(): void {
    this.closeWithPopups();
  }

  /** Called when the player closes the window. */
  override closeInterfaceAndRestore(): void {
    const { activity } = this.binding;
    const icon = this.closesIntoButton && activity && ManageBasis.classes.FunctionIcon._inst?.getActivityBtn(activity);
    if (icon) this.playHideAnim2(0, icon);
    else super.closeInterfaceAndRestore();
  }
}
