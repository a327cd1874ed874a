import { stage } from '../Stage';

/**
 * Whether a press beside a window only closes the keyboard. The second tap of a double tap is ignored too, because
 * closing the window would lose the typed text.
 */
export function closesKeyboardOnly(): boolean {
  if (stage.endsWriting) stage.input.ignoreDoubleTap(true);
  return stage.endsWriting;
}
