import { stage } from '../../engine/Stage';
import { Timers } from '../../engine/Timers';

/**
 * Timer for the animation of units. The battle scene updates it, and connect skills (reactions to a buff on an enemy)
 * pause it.
 */
export class BattleTimer extends Timers {
  static readonly _instance = new BattleTimer();

  override _update(elapsed = stage.lastFrameMs): void {
    super._update(elapsed);
  }
}
