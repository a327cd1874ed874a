import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { parseProp } from './equipTexts';
import { itemRow } from './itemRow';

const NO_ATTRIBUTE = '-1';

/**
 * Type of the units that a random attribute applies to. Tables write "all units" in several ways, which all become 0.
 */
const unitsOf = (kind: number | string): number => Number(kind) || 0;

/** Lowest and highest value of a random attribute, per 10000, and the type of the units that it applies to. */
interface AttributeRange {
  min: number;
  max: number;
  prop: string;
  type: string;
}

/**
 * Adds the attributes that a group of random attributes can give to `ranges`, by "attribute_units". If several groups
 * can give the same attribute, its range covers all of them.
 */
export function getPropMaxAndMin(group: number | string, ranges: Record<string, AttributeRange>): void {
  for (const row of rollsOf(group)) {
    const [min, max] = row.percent.split(':').map(Number);
    const range = (ranges[`${row.property}_${unitsOf(row.range)}`] ??= {
      min,
      max,
      prop: row.property,
      type: String(row.range),
    });
    range.min = Math.min(range.min, min);
    range.max = Math.max(range.max, max);
  }
}

/** Ranges of the random attributes that a piece of equipment can have, by "attribute_units". */
export function parseRandeProp(itemId: number): Record<string, AttributeRange> {
  const ranges = {};
  // "fixed attributes;groups of random attributes"
  const groups = (itemRow(itemId)?.data ?? '').split(';')[1] ?? '';
  for (const group of new Set(parseProp(groups))) getPropMaxAndMin(group, ranges);
  return ranges;
}

/**
 * Colour of a random attribute. The closer it is to its highest value, the closer its colour is to that of the piece.
 * `text` has the form "attribute_value_0_units".
 */
export function getRandPropColor(itemId: number, text: string): string {
  const [attribute, value, , units = 0] = text.split('_');
  const range = parseRandeProp(itemId)[`${attribute}_${unitsOf(units)}`];
  if (!range) return ComFunConfig.getColorOfQuality(1);
  const pieceQuality = itemRow(itemId)?.quality ?? 1;
  const qualities = Array.from({ length: pieceQuality }, (_, i) => i + 1);
  const aboveLowest = Number(value) - range.min;
  // Each quality up to that of the piece covers an equal part of the range.
  const endOf = (quality: number) => ((range.max - range.min) * quality) / pieceQuality;
  const reachedQuality = qualities.find((quality) => aboveLowest <= endOf(quality));
  return ComFunConfig.getColorOfQuality(reachedQuality ?? 1);
}

/**
 * Random attributes for a preview of a piece, each with its highest value. `groups` lists groups of possible
 * attributes; each mention of a group adds another attribute from it.
 */
export function rendMaxProp(groups: readonly (number | string)[]): { isMax: boolean; prop: string }[] {
  const countByGroup = new Map<string, number>();
  for (const group of groups) countByGroup.set(String(group), (countByGroup.get(String(group)) ?? 0) + 1);
  return [...countByGroup].flatMap(([group, count]) =>
    ComFunConfig.randArrayValue(rollsOf(group), count).map((row) => {
      // The column `percent` has the form "lowest:highest value".
      const [, highestValue] = row.percent.split(':');
      return { isMax: true, prop: [row.property, highestValue, 0, row.range].join('_') };
    }),
  );
}

/** The attributes that a group of random attributes can give. */
function rollsOf(group: number | string) {
  return TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group).filter(
    (row) => row.property !== NO_ATTRIBUTE,
  );
}
