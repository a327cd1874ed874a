import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';

/** Name of an activity. `name2` is for players who pay in colour gold, a resource that replaces money. */
export function nameOf({ name, name2 }: { name: string; name2?: string }): string {
  return (CharData.isColorGoldSwitch() && name2) || name;
}

/** Some texts contain a second version behind "|", for players who pay in colour gold. */
export function wordingOf(text: unknown): string {
  const [wording = '', inColourGold = wording] = splitList(text, '|');
  return CharData.isColorGoldSwitch() ? inColourGold : wording;
}
