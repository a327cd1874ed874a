import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { PanelManage } from '../ui/framework/PanelManage';

/**
 * Id of the setting with the seconds between two `EVENT_PUBLIC_TIMER_PERCENTACTUPDATE` events. At each event,
 * `FunctionIcon` chooses a random activity to offer.
 */
const OFFER_INTERVAL_SETTING = 930002;
/** Number of frames whose durations are kept to compute the frame rate. */
const MAX_FRAMES = 600;
/**
 * Frames of this many milliseconds or more do not count for the frame rate: the page was hidden or the device slept.
 */
const LONGEST_FRAME_MS = 500;

/** Raises the events of each second, each hour and each frame, on which windows and features rely. */
export class GameTimers {
  /** Seconds since the last `EVENT_PUBLIC_TIMER_PERCENTACTUPDATE`. */
  m_percentActIdx = 0;
  /** Number of the current hour of the server's clock; 0 while it is not known. */
  private hour = 0;

  clearPercentTime(): void {
    this.m_percentActIdx = 0;
  }

  /** Called every second: raises the timer events on which windows and features rely. */
  onTime(): void {
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    this.countToOffer();
    this.checkHour();
  }

  /** Lets the main screen offer a random activity from time to time. `m_percentActIdx` counts the seconds in between. */
  private countToOffer(): void {
    this.m_percentActIdx++;
    const secondsBetweenOffers = TemplateReader.getTemplateById(
      TemplateReader.GAMECONFIG,
      OFFER_INTERVAL_SETTING,
    )?.data;
    // Never true if the setting is missing.
    const isOfferDue = this.m_percentActIdx >= Number(secondsBetweenOffers);
    if (!isOfferDue) return;
    this.m_percentActIdx = 0;
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_PERCENTACTUPDATE);
  }

  /**
   * Raises `EVENT_PUBLIC_TIMER_INTEGRAL_HOUR` when a new hour of the server's clock has begun. If several hours were
   * skipped, the event is raised once.
   */
  private checkHour(): void {
    const time = ManageBasis.CharData?.time;
    if (!time) {
      this.hour = 0;
      return;
    }
    const hour = Math.floor(time / 3600 + GameConfig.serverZone);
    // At the first call after a login, the previous hour is not known.
    const hasHourBegun = this.hour > 0 && hour > this.hour;
    // The server may set the clock back a little: the same hour must not begin twice.
    this.hour = Math.max(this.hour, hour);
    if (hasHourBegun) GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR);
  }

  /** Called at each frame: raises the frame event and measures how fast the game runs. */
  onTimeFrame(): void {
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1FRAME);
    const frameDurations = SysGameConfig.FRAME_PER_SEC;
    if (frameDurations.length >= MAX_FRAMES) frameDurations.shift();
    const { lastFrameMs } = stage;
    // Frames during a change of the scene are slow on every device.
    const isChangingScene = PanelManage.inst.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
    if (lastFrameMs < LONGEST_FRAME_MS && !isChangingScene) frameDurations.push(lastFrameMs);
  }
}
