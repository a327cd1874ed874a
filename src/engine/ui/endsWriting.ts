import { stage } from '../Stage';

/**
 * Whether a press beside a window only closes the keyboard. Also ignores the second tap of a double tap, which would
 * close the window and lose the typed text.
 */
export function closesKeyboardOnly(): boolean {
  if (stage.endsWriting) stage.input.ignoreDoubleTap(true);
  return stage.endsWriting;
}
