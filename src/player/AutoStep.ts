import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { timer } from '../engine/Timers';

const MS_BETWEEN_STEPS = 500;

/**
 * Repeats an action (`step`, such as paying for an upgrade) at an interval, until `step` returns false, the server
 * refuses a request, or a window opens over the page.
 */
export class AutoStep {
  running = false;
  private lastPanelAtStart = 0;

  /** `code` is the request that `step` sends. `step` returns false when nothing more can be done. */
  constructor(
    private readonly code: number,
    private readonly step: () => boolean,
    private readonly every = MS_BETWEEN_STEPS,
  ) {}

  /** Runs the first step at once, then the next one after each interval. */
  start(): void {
    if (this.running) return;
    this.running = true;
    this.lastPanelAtStart = ManageBasis.PanelManage.lastOpened;
    timer.loop(this.every, this, this.tick);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.stopIfRefused);
    this.tick();
  }

  stop(): void {
    this.running = false;
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
  }

  private tick(): void {
    const isCovered = ManageBasis.PanelManage.hasWindowSince(this.lastPanelAtStart);
    if (isCovered || !this.step()) this.stop();
  }

  private stopIfRefused(code: number): void {
    if (code === this.code) this.stop();
  }
}
