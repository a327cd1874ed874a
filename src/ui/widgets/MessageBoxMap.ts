import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { MessageBoxData } from './MessageBoxData';

/** A message box on the screen. */
export interface MessageBoxMap {
  base: UiComponent;
  com: UiOf<'Common/Win_MessageBox'>;
  mask: UiComponent;
  data: MessageBoxData;
  /** The window that the player looked at when it came. */
  asker: number | undefined;
}
