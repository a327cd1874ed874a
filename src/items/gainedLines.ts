import { propName } from '../core/attr';
import { TemplateReader } from '../core/TemplateReader';
import type { FloatLine } from '../ui/widgets/CommonLabelControllerParam';
import { changeText } from '../player/props';
import { EquipData } from './EquipData';
import type { ParsedAttribute } from './equipTexts';

const GAIN = 0;

function sum(texts: readonly string[]): Record<string, ParsedAttribute> {
  const sums: Record<string, ParsedAttribute> = {};
  for (const text of texts) EquipData.inst.updateProp(EquipData.StringParAttributes(text), sums);
  return sums;
}

/**
 * Floating texts for the attributes that differ between two lists of attribute texts, for example "Attack +20+1.50%".
 */
export function gainedLines(before: readonly string[], after: readonly string[]): FloatLine[] {
  const previous = sum(before);
  return Object.entries(sum(after)).flatMap(([key, { prop, type, Per, base }]) => {
    const flat = base - (previous[key]?.base ?? 0);
    const share = Math.round((Per - (previous[key]?.Per ?? 0)) * 1e4) / 100;
    if (!flat && !share) return [];
    const name = propName(prop, type);
    const percent = share && `${Number.isInteger(share) ? share : share.toFixed(2)}%`;
    return [
      {
        des: changeText(name, [flat, percent].filter(Boolean).join('+')),
        moveType: GAIN,
        propertyID: TemplateReader.getPropertyID(prop),
      },
    ];
  });
}
