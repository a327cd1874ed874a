import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

/** A text that explains something, in a window or in a tip beside the tapped button. */
export class DescriptionWindowData extends ComPublicData {
  str = '';
  LgID: TextId | string = 0;
  titleLgID: TextId | string = 0;
  /** 0 decides by the length of the text, 1 window, 2 tip. */
  SizeType = 0;
  button: UiObject | null = null;
  /** Runs once when the text is closed. */
  handler: Callback | null = null;
}
