import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { Callback } from '../engine/Callback';
import { showDrawCost } from './drawCosts';
import { PubLogic } from './PubLogic';
import type { PubTab } from './PubTab';

// What the pages of all pools have in common: two buttons that draw, each with its cost.

export interface DrawControls {
  one: UiOf<'Pub/draw_one'>;
  ten: UiOf<'Pub/draw_ten'>;
  /** For one draw and for ten. */
  costs: readonly [UiOf<'Pub/draw_cost'>, UiOf<'Pub/draw_cost'>];
}

export function showDrawCosts({ costs }: DrawControls, tab: PubTab): void {
  for (const [buyType, label] of costs.entries()) showDrawCost(label, tab, buyType);
}

export function showDrawDots({ one, ten }: DrawControls, tab: PubTab): void {
  one.setPage('c_ani', PubLogic.isShowRedDot(tab, 0) ? 1 : 0);
  ten.setPage('c_ani', PubLogic.isShowRedDot(tab, 1) ? 2 : 0);
}

/** The button for ten draws flashes once. */
export function flashTen({ ten }: DrawControls): void {
  const clip = ten.getChild('n10');
  clip.visible = true;
  clip.setPlaySettings(
    0,
    -1,
    1,
    -1,
    Callback.of(null, () => (clip.visible = false)),
  );
}

const BURST = 200;

/** Several changes at once refresh a page one time. */
export function refreshSoon(page: object, refresh: () => void): void {
  timer.once(BURST, page, refresh);
}
