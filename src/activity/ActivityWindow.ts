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

const MASK_WAITS = 100132;

/** A window that belongs to one activity. */
export abstract class ActivityWindow<out K extends ComponentName = AnyComponent>
  extends QF_Window<K>
  implements ActivityView
{
  protected readonly binding: ActivityBinding;
  /** A tap beside it does not close it at once: whoever still taps around would not see it. */
  protected readonly staysAWhile: boolean = false;
  /** It flies back into its button on the main interface when it closes. */
  protected readonly fliesHome: boolean = false;
  /** It closes when its time is over, also where the server says nothing of that. */
  protected readonly closesAtEnd: boolean = false;

  /** Events that refresh it, besides changes of the activity. */
  constructor(component: K, events: readonly string[] = []) {
    super(component);
    this.binding = new ActivityBinding(this, events);
    this.view.findChild('btn_close')?.onClick(this, this.closeInterfaceAndRestore);
  }

  abstract refresh(activity: ActivityInfo): void;

  /** The record's tab names the activity; without one the window's own is meant. */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    const own = () => ActivityLogic.inst.getDataByPanelID(this.panelID)?.activityId ?? 0;
    if (!this.binding.open(Number(record?.tab) > 0 ? record!.tab : own())) return false;
    if (this.staysAWhile) {
      this.setMaskClick(false);
      timer.once(numberSetting(MASK_WAITS), this, this.setMaskClick, [true]);
    }
    return true;
  }

  /** Bound to its activity it may still find nothing to show, and must not go on following it. */
  override undoDisplay(): void {
    super.undoDisplay();
    this.binding.close();
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }

  protected override belongingsChanged(): void {
    this.binding.update();
  }

  tick(activity: ActivityInfo): void {
    showTimeLeft(this.view, activity);
    const isOver = activity.endTime > 0 && CharData.getCurServerTime() >= activity.endTime;
    // Not over what the player has just claimed, or is looking at.
    if (this.closesAtEnd && isOver && !Requests.isWaiting && !ManageBasis.PanelManage.isShowingPrizes)
      timer.callLater(this, this.leave);
  }

  leave(): void {
    this.closeWithPopups();
  }

  override closeInterfaceAndRestore(): void {
    const { activity } = this.binding;
    const icon = this.fliesHome && activity && ManageBasis.classes.FunctionIcon._inst?.getActivityBtn(activity);
    if (icon) this.playHideAnim2(0, icon);
    else super.closeInterfaceAndRestore();
  }
}
