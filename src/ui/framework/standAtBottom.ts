import { stage } from '../../engine/Stage';
import type { UiComponent } from '../../engine/ui/UiComponent';

/** In the middle of the lower edge. A window asks for it while it is still being made, too. */
export function standAtBottom(view: UiComponent | undefined): void {
  view?.setPivot(0.5, 1, true);
  view?.setXY(stage.width / 2, stage.height);
}
