import { stage } from '../../engine/Stage';
import type { UiComponent } from '../../engine/ui/UiComponent';

/**
 * Places the view in the middle of the lower edge. The view is undefined when a window calls this from its base
 * constructor.
 */
export function placeAtBottom(view: UiComponent | undefined): void {
  view?.setPivot(0.5, 1, true);
  view?.setXY(stage.width / 2, stage.height);
}
