import type { PointerInfo } from '../../../engine/Input';
import type { UiComponent } from '../../../engine/ui/UiComponent';

/** Sets what a tap does and removes the former action. List rows are reused for other entries. */
export function press(child: UiComponent, owner: object, action: (info: PointerInfo) => void): void {
  child.offAll(owner);
  child.onClick(owner, action);
}
