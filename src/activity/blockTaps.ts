import { ManageBasis } from '../core/ManageBasis';
import { timer } from '../engine/Timers';
import type { ActivityPage } from './ActivityPage';

/**
 * A page that opened automatically accepts taps after this many checks (ten per second) without a window of prizes.
 * Before that, the player may still be tapping to claim earlier rewards.
 */
const CHECKS_BEFORE_TAPS = 10;
const MS_BETWEEN_CHECKS = 100;

/** Blocks taps on a page until one second has passed without a window of prizes. `owner` owns the timer. */
export function blockTaps(owner: object, page: ActivityPage): void {
  page.touchable = false;
  let checksWithoutPrizes = 0;
  const allowTapsWhenCalm = () => {
    checksWithoutPrizes = ManageBasis.PanelManage.isShowingPrizes ? 0 : checksWithoutPrizes + 1;
    if (checksWithoutPrizes < CHECKS_BEFORE_TAPS) return;
    timer.clear(owner, allowTapsWhenCalm);
    page.touchable = true;
  };
  timer.loop(MS_BETWEEN_CHECKS, owner, allowTapsWhenCalm);
}
