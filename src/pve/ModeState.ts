import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';

interface Options {
  functionId: FunctionManageIdx;
  ask(): void;
  /** So long after each login it asks for the first time; modes without it stand in the login's own list. */
  delay?: number;
  /** The day's turn changes it, and the server does not say so by itself. */
  daily?: boolean;
}

/** When a mode asks the server how the player stands: after the login, at the level that opens it, as the day turns. */
export class ModeState {
  constructor(private readonly options: Options) {}

  receiveLogin(): void {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.attributeChanged);
    if (this.options.daily) GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.ask);
    if (this.options.delay) GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.askSoon);
  }

  clearData(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  /** Nothing while the function is closed or the line is down. */
  ask(): void {
    timer.clear(this, this.ask);
    if (ManageBasis.GameSocket.canSend() && FunctionManage.inst.IsOpen(this.options.functionId)) this.options.ask();
  }

  /** A screen of the mode opens: what waits for its time after the login goes out now. */
  askNow(): void {
    if (timer.isPending(this, this.ask)) this.ask();
  }

  private askSoon(): void {
    timer.once(this.options.delay!, this, this.ask);
  }

  private attributeChanged({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    if (resID !== SysGameConfig.PLAYER_ATTR_LV) return;
    const opensAt = FunctionManage.inst.getOpenLV(this.options.functionId);
    if (lastValue < opensAt && value >= opensAt) this.ask();
  }
}
