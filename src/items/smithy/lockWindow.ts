import type { QF_Window } from '../../ui/framework/QF_Window';

/** Locks a window while an item is made in it: the window ignores taps and cannot be closed. */
export function lockWindow(window: QF_Window, isLocked: boolean): void {
  window.view.touchable = !isLocked;
  window.setMaskClick(!isLocked);
}
