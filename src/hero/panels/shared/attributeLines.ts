import { propName } from '../../../core/attr';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { EquipData } from '../../../items/EquipData';
import type { ParsedAttribute } from '../../../items/equipTexts';

export interface AttributeLine {
  title: string;
  value: string;
}

/**
 * Adds up attributes and returns one line for each, such as "Attack" and "+40+3%". Each of `texts` is a list
 * "name_share_value,…" from a table or from the server, with the share in ten-thousandths.
 */
export function attributeLines(texts: readonly unknown[]): AttributeLine[] {
  const sums: Record<string, ParsedAttribute> = {};
  for (const attribute of texts.flatMap((text) => splitList(text)))
    EquipData.inst.updateProp(EquipData.StringParAttributes(attribute), sums);
  const idOf = ({ prop }: ParsedAttribute) => Number(TemplateReader.getPropertyOfId(prop));
  const sortedSums = Object.values(sums).sort((a, b) => idOf(a) - idOf(b));
  return sortedSums.map((sum) => ({ title: propName(sum.prop, sum.type), value: bonusText(sum) }));
}

/** Formats a sum as a text for `attributeLines`: "name_share_value_type", with the share in ten-thousandths. */
export const attributeText = ({
  name,
  Per,
  base,
  type = '',
}: {
  name: string;
  Per: number;
  base: number;
  type?: string;
}) => `${name}_${Math.round(Per * 1e4)}_${base}_${type}`;

export function showAttributes(list: UiList, lines: readonly AttributeLine[]): void {
  list.itemRenderer = (index: number, row: UiOf<'Hero3/phantom_prop'>) => {
    row.getChild('title').text = lines[index].title;
    row.getChild('text_num').text = lines[index].value;
  };
  list.numItems = lines.length;
}

/** Text such as "+40+3%": the fixed value and the percentage of an attribute. Leaves out a value that is 0. */
function bonusText({ Per: share, base: fixedValue }: ParsedAttribute): string {
  const percent = Math.round(share * 1e4) / 100;
  const percentText = percent ? `+${Number.isInteger(percent) ? percent : percent.toFixed(2)}%` : '';
  // If both values are 0, the text is "+0".
  const flatText = fixedValue || !percent ? `+${ComFunConfig.frameValue2(fixedValue)}` : '';
  return flatText + percentText;
}
