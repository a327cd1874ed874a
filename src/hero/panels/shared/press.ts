import type { PointerInfo } from '../../../engine/Input';
import type { UiComponent } from '../../../engine/ui/UiComponent';

/** What a press does from now on: rows are drawn again for other things. */
export function press(child: UiComponent, owner: object, action: (info: PointerInfo) => void): void {
  child.offAll(owner);
  child.onClick(owner, action);
}
