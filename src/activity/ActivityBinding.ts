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

/** The server tells of it with its next answer. Until then the view would sell, or ask to recharge, for what is over. */
const hearOfEnd = () => ManageBasis.GameSocket.sendHeartbeat();

/** A window or page that shows one activity. */
export interface ActivityView {
  /** Shows the activity as it is now. */
  refresh(activity: ActivityInfo): void;
  /** Runs every second. */
  tick(activity: ActivityInfo): void;
  /** The activity has ended, or hides because all of it is claimed. */
  leave(): void;
}

/** Ties a view to its activity: it does not open without one, follows its changes, and leaves when it ends. */
export class ActivityBinding {
  m_activityId = 0;
  private isOpen = false;

  constructor(
    private readonly view: ActivityView,
    private readonly events: readonly string[] = [],
  ) {}

  /** Looked up anew each time: after a new login the store holds other objects. Nothing when it is gone or hidden. */
  get activity(): ActivityInfo | null {
    const activity = ActivityLogic.inst.getData(this.m_activityId);
    return activity && activity.isShow !== false ? activity : null;
  }

  open(activityId: number): boolean {
    this.close();
    this.m_activityId = activityId;
    const { activity } = this;
    if (!activity) return false;
    this.isOpen = true;
    this.view.refresh(activity);
    this.view.tick(activity);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.changed);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.second);
    for (const event of this.events) GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.markSeen);
    this.markSeen();
    return true;
  }

  /** Its dot of the day is for those who have not looked. */
  private markSeen(): void {
    ActivityLogic.inst.openActionWnd(this.m_activityId);
  }

  close(): void {
    this.isOpen = false;
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  update(): void {
    // A view that turns its pages before it opens still knows the activity of last time, which may be over.
    if (!this.isOpen) return;
    const { activity } = this;
    if (activity) this.view.refresh(activity);
    else this.view.leave();
  }

  /** Many changes in a row are drawn once. */
  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  private changed(change?: { activityId: number }): void {
    if (!change?.activityId || change.activityId === this.m_activityId) this.updateSoon();
  }

  private second(): void {
    const { activity } = this;
    if (!activity) return;
    this.view.tick(activity);
    const { endTime } = activity;
    if (endTime > 0 && CharData.getCurServerTime() > endTime) askWhenDue(HEARTBEAT, hearOfEnd, activity.activityId);
  }
}
