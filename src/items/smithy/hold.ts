import type { QF_Window } from '../../ui/framework/QF_Window';

/** While something is made, its window neither listens nor closes. */
export function hold(window: QF_Window, held: boolean): void {
  window.view.touchable = !held;
  window.setMaskClick(!held);
}
