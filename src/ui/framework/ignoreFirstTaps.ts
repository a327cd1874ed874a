import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { ComponentBasis } from './ComponentBasis';

/** Milliseconds that a player needs to look at a new window. */
const IGNORED_MS = 650;
/** Frames until the window has been drawn for the first time. */
const FRAMES_UNTIL_DRAWN = 2;

/**
 * Ignores taps on the content (`view`) of a panel that has just opened. Fast taps would close the panel before the
 * player has seen it. Children in front of the content still receive taps.
 */
export function ignoreFirstTaps(panel: ComponentBasis): void {
  const shield = new UiComponent();
  shield.name = 'justOpened';
  shield.opaque = true;
  shield.setSize(stage.width, stage.height);
  shield.onClick(null, () => {});
  panel.addChildAt(shield, panel.children.indexOf(panel.view) + 1);
  timer.frameOnce(FRAMES_UNTIL_DRAWN, shield, () => timer.once(IGNORED_MS, shield, () => shield.dispose()));
}
