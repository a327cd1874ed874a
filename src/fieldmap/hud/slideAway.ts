import type { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';

/**
 * Slides a part of the interface off the screen, or back (`show`). The animation starts at `offset` seconds. A part
 * that is off the screen cannot be pressed.
 */
export function slideAway(view: UiComponent, name: string, show: boolean, offset: number, done?: Callback): void {
  const transition = view.findTransition(name);
  if (!transition) return;
  view.touchable = show;
  if (show) transition.playReverse(done, 1, 0, offset);
  else transition.play(done, 1, 0, offset);
}
