import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';

interface Options {
  functionId: FunctionManageIdx;
  request(): void;
  /** Milliseconds from a login to the first request. Without `delay`, `loginWaves` sends the first request. */
  delay?: number;
  /** Whether to request the data when a new day begins. Needed if the server does not push the change. */
  daily?: boolean;
}

/**
 * Requests a mode's data from the server: after the login, when the player reaches the mode's level, and when a new day
 * begins.
 */
export class ModeState {
  constructor(private readonly options: Options) {}

  receiveLogin(): void {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.attributeChanged);
    if (this.options.daily) GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.request);
    if (this.options.delay) GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.requestAfterDelay);
  }

  clearData(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  /** Sends the request, unless the player has not unlocked the mode yet or the connection is lost. */
  request(): void {
    timer.clear(this, this.request);
    if (ManageBasis.GameSocket.canSend() && FunctionManage.inst.IsOpen(this.options.functionId)) this.options.request();
  }

  /**
   * If the request is still delayed after the login, sends it now. Called when a window of the mode opens and needs the
   * data.
   */
  requestPending(): void {
    if (timer.isPending(this, this.request)) this.request();
  }

  private requestAfterDelay(): void {
    timer.once(this.options.delay!, this, this.request);
  }

  /** Requests the mode's data when the player reaches the level that unlocks the mode. */
  private attributeChanged({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    if (resID !== SysGameConfig.PLAYER_ATTR_LV) return;
    const neededLevel = FunctionManage.inst.getOpenLV(this.options.functionId);
    const isJustUnlocked = lastValue < neededLevel && value >= neededLevel;
    if (isJustUnlocked) this.request();
  }
}
