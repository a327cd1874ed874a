import { type ParsedAttribute, StringParAttributes } from './equipTexts';
import { TemplateReader } from '../core/TemplateReader';
import { ceilSafe } from '../core/num';

// Adds up the attributes that equipment gives. Texts such as "atk_50_0_0" describe them in the tables.

/** Attributes added up over several sources, by "attribute_type of units". */
export type Sums = Record<string, ParsedAttribute>;

/** An attribute added up over several sources. */
export interface SummedAttribute extends Omit<ParsedAttribute, 'prop'> {
  name: string;
  value: number;
  id: number | string;
}

/** Adds an attribute to the sums, which are kept by attribute and type of units. */
export function updateProp(attribute: ParsedAttribute, sums: Sums): void {
  const key = `${attribute.prop}_${attribute.type}`;
  const existing = sums[key];
  if (!existing) sums[key] = { ...attribute };
  else {
    existing.Per += attribute.Per;
    existing.base += attribute.base;
  }
}

export function addTexts(texts: readonly string[], sums: Sums): void {
  for (const text of texts) updateProp(StringParAttributes(text), sums);
}

/** The summed attributes as a list, sorted by their id in the attribute table. */
export function sortedList(sums: Sums): SummedAttribute[] {
  return Object.values(sums)
    .map(({ prop, Per, base, type }) => ({
      name: prop,
      base,
      Per,
      type,
      // `Per` is a fraction: a value of 200 with 0.05 is 210.
      value: ceilSafe(base * (1 + Per)),
      id: TemplateReader.getPropertyOfId(prop),
    }))
    .sort((a, b) => Number(a.id) - Number(b.id));
}
