import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

/** A text to explain something: in a window, or beside the button that was pressed. */
export class DescriptionWindowData extends ComPublicData {
  str = '';
  LgID: TextId | string = 0;
  titleLgID: TextId | string = 0;
  /** 0 as the text's length decides, 1 a window, 2 a tip. */
  SizeType = 0;
  button: UiObject | null = null;
  /** Run once when it closes. */
  handler: Callback | null = null;
}
