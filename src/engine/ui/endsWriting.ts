import { stage } from '../Stage';

/** Whether a press beside a window only puts the keyboard away. The second press of a double tap would cost what was written, too. */
export function endsWriting(): boolean {
  if (stage.endsWriting) stage.input.endTap(true);
  return stage.endsWriting;
}
