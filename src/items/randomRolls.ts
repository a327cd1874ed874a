import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { parseProp } from './equipTexts';
import { itemRow } from './itemRow';

const NO_ATTRIBUTE = '-1';

/**
 * Type of the units that a random attribute applies to. Tables write "all units" in several ways, which all become 0.
 */
const kindOf = (kind: number | string): number => Number(kind) || 0;

export function getPropMaxAndMin(
  group: number | string,
  ranges: Record<string, { min: number; max: number; prop: string; type: string }>,
): void {
  for (const row of rollsOf(group)) {
    const [min, max] = row.percent.split(':').map(Number);
    const range = (ranges[`${row.property}_${kindOf(row.range)}`] ??= {
      min,
      max,
      prop: row.property,
      type: String(row.range),
    });
    range.min = Math.min(range.min, min);
    range.max = Math.max(range.max, max);
  }
}

export function parseRandeProp(
  itemId: number,
): Record<string, { min: number; max: number; prop: string; type: string }> {
  const ranges = {};
  const groups = (itemRow(itemId)?.data ?? '').split(';')[1] ?? '';
  for (const group of new Set(parseProp(groups))) getPropMaxAndMin(group, ranges);
  return ranges;
}

/**
 * Colour of a random attribute. The closer it is to its highest value, the closer its colour is to that of the piece.
 */
export function getRandPropColor(itemId: number, text: string): string {
  const [prop, per, , type = 0] = text.split('_');
  const range = parseRandeProp(itemId)[`${prop}_${kindOf(type)}`];
  const quality = itemRow(itemId)?.quality ?? 1;
  const steps = range ? Array.from({ length: quality }, (_, i) => i + 1) : [];
  const step = steps.find((k) => Number(per) - range.min <= ((range.max - range.min) * k) / quality);
  return ComFunConfig.getColorOfQuality(step ?? 1);
}

/**
 * Random attributes for a preview, each with its highest value. `groups` lists groups of possible attributes; each
 * mention of a group adds another attribute from it.
 */
export function rendMaxProp(groups: readonly (number | string)[]): { isMax: boolean; prop: string }[] {
  const counts = new Map<string, number>();
  for (const group of groups) counts.set(String(group), (counts.get(String(group)) ?? 0) + 1);
  return [...counts].flatMap(([group, count]) =>
    ComFunConfig.randArrayValue(rollsOf(group), count).map((row) => ({
      isMax: true,
      prop: [row.property, row.percent.split(':')[1], 0, row.range].join('_'),
    })),
  );
}

/** The attributes that a group of random attributes can give. */
function rollsOf(group: number | string) {
  return TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group).filter(
    (row) => row.property !== NO_ATTRIBUTE,
  );
}
