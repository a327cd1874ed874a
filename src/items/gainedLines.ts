import { propName } from '../core/attr';
import { TemplateReader } from '../core/TemplateReader';
import type { FloatLine } from '../ui/widgets/CommonLabelControllerParam';
import { changeText } from '../player/props';
import { EquipData } from './EquipData';
import type { ParsedAttribute } from './equipTexts';

/** Value of `moveType` for texts that report a gain. */
const GAIN = 0;

function sum(texts: readonly string[]): Record<string, ParsedAttribute> {
  const sums: Record<string, ParsedAttribute> = {};
  for (const text of texts) EquipData.inst.updateProp(EquipData.StringParAttributes(text), sums);
  return sums;
}

const formatPercent = (percent: number) => `${Number.isInteger(percent) ? percent : percent.toFixed(2)}%`;

/**
 * Floating texts for the attributes that differ between two lists of attribute texts, for example "Attack +20+1.50%".
 */
export function gainedLines(before: readonly string[], after: readonly string[]): FloatLine[] {
  const previous = sum(before);
  return Object.entries(sum(after)).flatMap(([key, { prop, type, Per, base }]) => {
    const gainedValue = base - (previous[key]?.base ?? 0);
    // `Per` is a fraction: 0.015 is 1.5 percent.
    const gainedPercent = Math.round((Per - (previous[key]?.Per ?? 0)) * 1e4) / 100;
    if (!gainedValue && !gainedPercent) return [];
    const gains = [gainedValue, gainedPercent && formatPercent(gainedPercent)].filter(Boolean);
    return [
      {
        des: changeText(propName(prop, type), gains.join('+')),
        moveType: GAIN,
        propertyID: TemplateReader.getPropertyID(prop),
      },
    ];
  });
}
