import { prompt } from '../core/prompt';
import { Text } from '../core/texts';

/** Whether the text of a message contains more than spaces. If not, a notice asks the player to write something. */
export function needText(text: string): boolean {
  const isBlank = !text.trim();
  if (isBlank) prompt(Text.WRITE_SOMETHING);
  return !isBlank;
}
