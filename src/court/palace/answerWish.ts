import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { TimeUtil } from '../../core/TimeUtil';

/** Seconds. A later reply opens nothing, because the player may be doing something else by then. */
const WITHIN = 5;

/** Opens a panel only when the reply to its request has arrived. */
export class AnswerWish {
  private askedAt = 0;

  constructor(private readonly panel: PanelManageIdx) {}

  ask(code: number, send: () => void): void {
    GameEventManager.offMsg(code, this, this.answered);
    GameEventManager.onMsg(code, this, this.answered);
    this.askedAt = TimeUtil.curTimeStamp;
    send();
  }

  private answered(): void {
    const isAwaited = TimeUtil.curTimeStamp - this.askedAt < WITHIN;
    GameEventManager.offAllCaller(this);
    if (isAwaited) openPanel(this.panel, { isResp: true });
  }
}
