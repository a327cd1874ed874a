import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { timer } from '../../engine/Timers';
import type { ComponentBasis } from './ComponentBasis';

interface Options {
  ms?: number;
  /** Request code. The lock also ends when this request is refused or gets no reply. */
  code?: number;
}

/** Blocks all input of a panel while a request or an animation runs, at most for `ms` milliseconds. */
export class InputLock {
  /** The locked panels, each with the code of the request for whose reply it waits. */
  private static readonly locked = new Map<ComponentBasis, number | undefined>();

  static lock(panel: ComponentBasis, { ms = 4000, code }: Options = {}): void {
    InputLock.locked.set(panel, code);
    panel.touchable = false;
    timer.once(ms, panel, InputLock.release, [panel]);
    GameEventManager.on(GameEventType.REQUEST_FAILED, InputLock, InputLock.onRequestFailed);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, InputLock, InputLock.unlock);
  }

  static unlock(panel: ComponentBasis): void {
    if (!InputLock.locked.delete(panel)) return;
    timer.clear(panel, InputLock.release);
    panel.touchable = true;
    if (!InputLock.locked.size) GameEventManager.offAllCaller(InputLock);
  }

  private static release(this: void, panel: ComponentBasis): void {
    InputLock.unlock(panel);
  }

  private static onRequestFailed(failedCode: number): void {
    for (const [panel, code] of InputLock.locked) if (code === failedCode) InputLock.unlock(panel);
  }
}
