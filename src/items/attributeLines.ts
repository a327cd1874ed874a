import type { UiList } from '../engine/ui/UiList';
import type { UiOf } from '../engine/ui/UiComponent';
import { EquipData } from './EquipData';

/**
 * Draws attribute texts, one line each: name, percentage and flat value. `none` is shown in place of a missing flat
 * value.
 */
export function drawAttributes(list: UiList, texts: readonly string[], none = ''): void {
  list.itemRenderer = (index: number, line: UiOf<'Common/attribute_line'>) => {
    const { name, Per, base } = EquipData.StringToAttributes(texts[index]);
    line.getChild('text_prop').text = name;
    line.getChild('text_valuePercent').text = Per;
    line.getChild('text_value').text = base || none;
  };
  list.numItems = texts.length;
}
