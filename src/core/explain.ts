import type { UiObject } from '../engine/ui/UiObject';
import { openPanel } from './openPanel';
import { PanelManageIdx } from './PanelManageIdx';
import type { TextId } from './texts';

/** Shows a help text: a short text beside the button, a long text in a window. */
export function explain(LgID: TextId, button: UiObject | null): void {
  openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID, button });
}
