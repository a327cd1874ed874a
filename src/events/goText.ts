import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';

/** Text of a button that opens a game feature. While the feature is locked, the text names the required level. */
export function goText(level: number): string {
  return level > CharData.lv
    ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, level)
    : TemplateReader.getLanguageById(Text.GO);
}
