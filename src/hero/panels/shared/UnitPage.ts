import type { UiObject } from '../../../engine/ui/UiObject';
import type { Page } from '../../../ui/framework/Page';

/** Parts of the window that its pages use. */
export interface PageHost {
  /** Covers the window while new talents light up. A tap on it skips the animation. */
  readonly talentMask: UiObject;
}

/**
 * A page of the hero and troop window. `setData` is called again whenever its data has changed. The tutorial finds a
 * page by its `name`.
 */
export interface UnitPage<Unit> extends Page {
  /**
   * `mode` says what has changed; its values differ from page to page. Undefined: the page has just been opened.
   * `false`: the data has been sent again, so the player's selection must stay.
   */
  setData(unit?: Unit, mode?: number | boolean): void;
  // Called when money, items or heroes have changed. `refreshItem` and `UpdataSilver` together redraw what depends on
  // these.
  refreshItem?(): void;
  UpdataSilver?(): void;
  /** Called every second while the page is open, to count down waiting times. */
  cutDown?(): void;
}
