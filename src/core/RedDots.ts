import { timer } from '../engine/Timers';
import { GameEventManager } from './GameEventManager';

interface Dot {
  rule: () => boolean;
  shown: boolean;
  stale: boolean;
  frame: number;
}

/** Which buttons, buildings, pages and tabs want attention. A rule is asked again only after one of its events, once a frame at most. */
export class RedDots {
  private static readonly dots = new Map<string, Dot>();

  static add(key: string | number, rule: () => boolean, events: readonly string[]): void {
    const dot: Dot = { rule, shown: false, stale: true, frame: -1 };
    RedDots.dots.set(String(key), dot);
    for (const type of events) GameEventManager.on(type, dot, markStale, [dot]);
  }

  static is(key: string | number): boolean {
    const dot = RedDots.dots.get(String(key));
    if (!dot) return false;
    if (dot.stale && dot.frame !== timer.frame) {
      dot.stale = false;
      dot.frame = timer.frame;
      dot.shown = dot.rule();
    }
    return dot.shown;
  }

  static remove(key: string | number): void {
    const dot = RedDots.dots.get(String(key));
    if (!dot) return;
    RedDots.dots.delete(String(key));
    GameEventManager.offAllCaller(dot);
  }

  /** At a logout nothing of the last player's answers stays. */
  static clearData(): void {
    for (const dot of RedDots.dots.values()) Object.assign(dot, { shown: false, stale: true, frame: -1 });
  }
}

function markStale(dot: Dot): void {
  dot.stale = true;
}
