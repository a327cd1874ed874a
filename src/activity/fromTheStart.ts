import { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';

/** What was scrolled in the last visit stands at its beginning again. */
export function fromTheStart(view: UiObject): void {
  if (!(view instanceof UiComponent)) return;
  view.scrollPane?.scrollTo(0, 0);
  view.children.forEach(fromTheStart);
}
