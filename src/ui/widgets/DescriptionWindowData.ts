import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

export enum ExplanationForm {
  /** A tip for a short text beside a button, otherwise a window. */
  AUTO,
  WINDOW,
  TIP,
}

/** A text that explains something, in a window or in a tip beside the tapped button. */
export class DescriptionWindowData extends ComPublicData {
  str = '';
  LgID: TextId | string = 0;
  titleLgID: TextId | string = 0;
  SizeType = ExplanationForm.AUTO;
  button: UiObject | null = null;
  /** Runs once when the text is closed. */
  handler: Callback | null = null;
}
