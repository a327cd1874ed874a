import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { ComponentBasis } from './ComponentBasis';

/** So long it takes to look at a window that has come, not only to notice it. */
const TO_LOOK_AT = 650;
/** By then it has been drawn, however long that took. */
const FIRST_PICTURE = 2;

/** Takes the taps on a panel that has just opened: fast ones would close it unseen. What the panel lays above its view still hears them. */
export function letSee(panel: ComponentBasis): void {
  const shield = new UiComponent();
  shield.name = 'justOpened';
  shield.opaque = true;
  shield.setSize(stage.width, stage.height);
  shield.onClick(null, () => {});
  panel.addChildAt(shield, panel.children.indexOf(panel.view) + 1);
  timer.frameOnce(FIRST_PICTURE, shield, () => timer.once(TO_LOOK_AT, shield, () => shield.dispose()));
}
