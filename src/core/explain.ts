import type { UiObject } from '../engine/ui/UiObject';
import { openPanel } from './openPanel';
import { PanelManageIdx } from './PanelManageIdx';
import type { TextId } from './texts';

/** Tells what the help text says; a short one beside the button that was pressed. */
export function explain(LgID: TextId, button: UiObject | null): void {
  openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID, button });
}
