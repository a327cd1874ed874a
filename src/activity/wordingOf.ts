import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';

/** Some texts contain a second version behind "|", for players who pay in colour gold. */
export function wordingOf(text: unknown): string {
  const [wording = '', inColourGold = wording] = splitList(text, '|');
  return CharData.isColorGoldSwitch() ? inColourGold : wording;
}
