import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';

/** Behind a bar, some texts have a second wording for whoever pays in colour gold. */
export function wordingOf(text: unknown): string {
  const [wording = '', inColourGold = wording] = splitList(text, '|');
  return CharData.isColorGoldSwitch() ? inColourGold : wording;
}
