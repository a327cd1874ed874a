import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { TimeUtil } from '../../core/TimeUtil';

/**
 * Seconds in which the reply must arrive to open the panel. After that time, the player may be doing something else.
 */
const SECONDS_TO_OPEN = 5;

/** Opens a panel only when the reply to its request has arrived. */
export class OpenOnReply {
  private requestedAt = 0;

  constructor(private readonly panel: PanelManageIdx) {}

  request(code: number, send: () => void): void {
    GameEventManager.offMsg(code, this, this.replyArrived);
    GameEventManager.onMsg(code, this, this.replyArrived);
    this.requestedAt = TimeUtil.curTimeStamp;
    send();
  }

  private replyArrived(): void {
    const isAwaited = TimeUtil.curTimeStamp - this.requestedAt < SECONDS_TO_OPEN;
    GameEventManager.offAllCaller(this);
    if (isAwaited) openPanel(this.panel, { isResp: true });
  }
}
