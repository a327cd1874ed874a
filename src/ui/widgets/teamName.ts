import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';

const NAMES: TextId[] = [912059, 912060, 912061, 920024, 920025];

/** Name of a team in battles with several teams. `index` starts at 0. */
export function teamName(index: number): string {
  return TemplateReader.getLanguageById(NAMES[index] ?? NAMES[0]);
}
