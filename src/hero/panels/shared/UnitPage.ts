import type { UiObject } from '../../../engine/ui/UiObject';
import type { Page } from '../../../ui/framework/Page';

/** What a page may ask of the window around it. */
export interface PageHost {
  /** Covers the window while talents rise; a tap on it skips. */
  readonly talentMask: UiObject;
}

/** A page of the hero and troop window, fed again whenever something it shows has changed. The tutorial finds it by its `name`. */
export interface UnitPage<Unit> extends Page {
  /** `mode` tells what has happened; none when the player has just come here, false when he is still here and all that he has chosen stays. */
  setData(unit?: Unit, mode?: number | boolean): void;
  // Money, items or heroes have changed: together they draw all that depends on these.
  refreshItem?(): void;
  UpdataSilver?(): void;
  /** Every second. */
  cutDown?(): void;
}
