import { stage } from '../../engine/Stage';
import { Timers } from '../../engine/Timers';

/** The clock of what units do on the screen. Only the battle scene moves it on; a team skill makes it stand still. */
export class BattleTimer extends Timers {
  static readonly _instance = new BattleTimer();

  override _update(elapsed = stage.lastFrameMs): void {
    super._update(elapsed);
  }
}
