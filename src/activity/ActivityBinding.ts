import { askWhenDue } from '../core/askWhenDue';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { ActivityInfo } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';

const HEARTBEAT = Proto.API.ProtoPlayer_PlayerHeartbeatReq;

/**
 * Sends a heartbeat after the end time of the activity, because the server reports the end only with its next reply.
 * Without the heartbeat, the view would still offer purchases.
 */
const requestEnd = () => ManageBasis.GameSocket.sendHeartbeat();

/** A window or page that shows one activity. */
export interface ActivityView {
  /** Redraws the view with the current state of the activity. */
  refresh(activity: ActivityInfo): void;
  /** Called every second while the view is open. */
  tick(activity: ActivityInfo): void;
  /** Called when the activity has ended, or is hidden because everything in it is claimed. */
  leave(): void;
}

/** Connects a view to its activity: refreshes the view after changes, and calls `leave` when the activity ends. */
export class ActivityBinding {
  m_activityId = 0;
  private isViewOpen = false;

  constructor(
    private readonly view: ActivityView,
    private readonly events: readonly string[] = [],
  ) {}

  /**
   * The activity, or null when it has ended or is hidden. Looked up each time, because a new login replaces the stored
   * objects.
   */
  get activity(): ActivityInfo | null {
    const activity = ActivityLogic.inst.getData(this.m_activityId);
    return activity && activity.isShow !== false ? activity : null;
  }

  /**
   * Draws the view, and from now on updates it after every change of the activity. Returns false if the activity has
   * ended or is hidden.
   */
  open(activityId: number): boolean {
    this.close();
    this.m_activityId = activityId;
    const { activity } = this;
    if (!activity) return false;
    this.isViewOpen = true;
    this.view.refresh(activity);
    this.view.tick(activity);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.changed);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.everySecond);
    for (const event of this.events) GameEventManager.on(event, this, this.updateSoon);
    // With a new day, the daily red dot would appear again, although the player is looking at the activity.
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.markSeen);
    this.markSeen();
    return true;
  }

  /** Hides the activity's daily red dot, because the player is looking at the activity. */
  private markSeen(): void {
    ActivityLogic.inst.openActionWnd(this.m_activityId);
  }

  close(): void {
    this.isViewOpen = false;
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  /** Refreshes the view now, or leaves it if the activity has ended. */
  refreshView(): void {
    // A view may call this before `open`. `m_activityId` may then belong to an activity that has ended, and `leave`
    // would close the view.
    if (!this.isViewOpen) return;
    const { activity } = this;
    if (activity) this.view.refresh(activity);
    else this.view.leave();
  }

  /** Several changes in the same frame cause only one refresh. */
  private updateSoon(): void {
    timer.callLater(this, this.refreshView);
  }

  private changed(change?: { activityId: number }): void {
    const changesAllActivities = !change?.activityId;
    if (changesAllActivities || change.activityId === this.m_activityId) this.updateSoon();
  }

  private everySecond(): void {
    const { activity } = this;
    if (!activity) return;
    this.view.tick(activity);
    const { endTime } = activity;
    const isOver = endTime > 0 && CharData.getCurServerTime() > endTime;
    if (isOver) askWhenDue(HEARTBEAT, requestEnd, activity.activityId);
  }
}
