import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';

/** On a button that leads to what opens at that level. */
export function goText(level: number): string {
  return level > CharData.lv
    ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, level)
    : TemplateReader.getLanguageById(Text.GO);
}
