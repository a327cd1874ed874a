import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { activityOfPanel, type ChannelActivity, findActivity, markOpened } from './channelActivity';

interface ActivityPanel {
  panelID: number;
  closeInterface(): void;
  /** Shows the activity as it is now. */
  refresh(activity: ChannelActivity): void;
}

/** Ties a window to its activity: it does not open without one, follows its changes, and closes when it ends. */
export class ActivityBinding {
  activityId = 0;

  constructor(
    private readonly panel: ActivityPanel,
    private readonly events: readonly string[] = [],
  ) {}

  /** The record's tab names the activity; without one the window's own is meant. */
  open(record: ComPublicData | null | undefined, byPanel = true): boolean {
    const tab = Number(record?.tab);
    this.activityId = tab > 0 ? tab : byPanel ? activityOfPanel(this.panel.panelID) : 0;
    const activity = findActivity(this.activityId);
    if (!activity) return false;
    this.panel.refresh(activity);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.changed);
    for (const event of this.events) GameEventManager.on(event, this, this.update);
    markOpened(this.activityId);
    return true;
  }

  close(): void {
    GameEventManager.offAllCaller(this);
  }

  update(): void {
    const activity = findActivity(this.activityId);
    if (activity) this.panel.refresh(activity);
    else this.panel.closeInterface();
  }

  private changed(change?: { activityId?: number }): void {
    if (!change?.activityId || change.activityId === this.activityId) this.update();
  }
}
