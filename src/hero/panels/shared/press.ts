import type { PointerInfo } from '../../../engine/Input';
import type { UiComponent } from '../../../engine/ui/UiComponent';

/**
 * Sets the action for a tap on `child` and removes the previous one, because list rows are reused for other entries.
 */
export function press(child: UiComponent, owner: object, action: (info: PointerInfo) => void): void {
  child.offAll(owner);
  child.onClick(owner, action);
}
