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
 * Adds to `ranges`, by "attribute_units", which values the attributes of a group can have. If several groups can give the
 * same attribute, its range covers all of them.
 */
export function getPropMaxAndMin(group: number | string, ranges: Record<string, AttributeRange>): void {
  for (const { property, range: units, percent } of rollsOf(group)) {
    // "lowest value:highest value"
    const [min, max] = percent.split(':').map(Number);
    const key = `${property}_${unitsOf(units)}`;
    const widestRange = (ranges[key] ??= { min, max, prop: property, type: String(units) });
    widestRange.min = Math.min(widestRange.min, min);
    widestRange.max = Math.max(widestRange.max, max);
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
  return ComFunConfig.getColorOfQuality(qualityOfValue(Number(value), range, pieceQuality));
}

/**
 * Quality of a random value. The range is divided into equal parts, one for each quality up to that of the piece: from 0
 * to 100 with quality 4, the value 30 has quality 2.
 */
function qualityOfValue(value: number, { min, max }: { min: number; max: number }, pieceQuality: number): number {
  const qualities = Array.from({ length: pieceQuality }, (_, i) => i + 1);
  const endOf = (quality: number) => ((max - min) * quality) / pieceQuality;
  return qualities.find((quality) => value - min <= endOf(quality)) ?? 1;
}

/**
 * Chooses random attributes for the preview of a piece, and gives them their highest values. `groups` lists groups of
 * possible attributes: a group that is listed twice gives two different ones.
 */
export function rendMaxProp(groups: readonly (number | string)[]): { isMax: boolean; prop: string }[] {
  const countByGroup = new Map<string, number>();
  for (const group of groups) countByGroup.set(String(group), (countByGroup.get(String(group)) ?? 0) + 1);
  const chosenRows = [...countByGroup].flatMap(([group, count]) => ComFunConfig.randArrayValue(rollsOf(group), count));
  return chosenRows.map((row) => ({ isMax: true, prop: highestRoll(row) }));
}

/** An attribute with its highest value, as "attribute_value_0_units". `percent` is "lowest value:highest value". */
function highestRoll({ property, percent, range: units }: ReturnType<typeof rollsOf>[number]): string {
  const [, highestValue] = percent.split(':');
  return [property, highestValue, 0, units].join('_');
}

/** The attributes that a group of random attributes can give. */
function rollsOf(group: number | string) {
  return TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group).filter(
    (row) => row.property !== NO_ATTRIBUTE,
  );
}
