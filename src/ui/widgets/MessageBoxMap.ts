import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { MessageBoxData } from './MessageBoxData';

/** A visible message box. */
export interface MessageBoxMap {
  base: UiComponent;
  com: UiOf<'Common/Win_MessageBox'>;
  mask: UiComponent;
  data: MessageBoxData;
  /** Id of the window that was in front when the box opened. Questions close together with this window. */
  askerPanelId: number | undefined;
}
