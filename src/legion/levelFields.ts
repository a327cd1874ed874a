import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';

type Level = TableRows['FACTION_LV'];

/** Columns that change with the legion's level, and the texts for them. */
export const LEVEL_FIELDS: readonly [keyof Level, TextId][] = [
  ['lv', 601231],
  ['max', 601232],
  ['declareWar', 601236],
  ['dominate', 601555],
];

/** Draws how a value changes between two levels. Without `to`, the legion has reached the highest level. */
export function drawLevelField(index: number, item: UiOf<'Legion/level_field'>, from?: Level, to?: Level): void {
  const [field, title] = LEVEL_FIELDS[index];
  if (!from) return;
  const isHighestLevel = !to;
  item.setPage('c_max', isHighestLevel);
  item.getChild('text_title').text = TemplateReader.getLanguageById(title);
  item.getChild('text_value1').text = String(from[field]);
  item.getChild('text_value2').text = String((to ?? from)[field]);
}
