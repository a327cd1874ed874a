/*
 * Formats attribute values as text and fills a list with one row for each entry of
 * `HeroData.getNewProp`, in that order.
 */
import { ComFunConfig } from '../../../core/ComFunConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { HeroData } from '../../heroes/HeroData';

const EMPTY_HEIGHT = 95;

export function attributeValue(key: string, value = 0): string {
  if (!HeroData.newPropByPercent[key]) return ComFunConfig.frameValue(value);
  // Percentages are stored in hundredths of a percent: 1250 gives "12.5%". Zero gets no decimal
  // place.
  return value ? `${(value / 100).toFixed(1)}%` : '0%';
}

/** Lists every attribute, including those with the value 0. The list becomes as high as its rows. */
export function showAttributes(list: UiList, attributes: Record<string, number>): void {
  const rows = HeroData.getNewProp();
  list.itemRenderer = (index: number, row: UiOf<'Hero3/detail_prop'>) => {
    const [key, language] = rows[index];
    row.getChild('text_name').text = TemplateReader.getLanguageById(language);
    // A key that `attributes` lacks gives undefined, which the default parameter of
    // `attributeValue` turns into 0.
    row.getChild('text_prop').text = attributeValue(key, attributes[key]);
  };
  list.numItems = rows.length;
  if (rows.length) list.resizeToFit();
  else list.height = EMPTY_HEIGHT;
}
