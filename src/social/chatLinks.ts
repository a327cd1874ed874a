import { TemplateReader } from '../core/TemplateReader';

type Read = (value: string) => number[] | null;

const isCount = (value: number) => Number.isSafeInteger(value) && value >= 0;

/**
 * Creates a function that reads a link value of `needed` whole numbers and up to `optional` more, divided by
 * `separator`. Further fields are ignored. If `known` is set, the third number must be an id in the table `known`.
 */
function numbers(separator: string, needed: number, known?: 'Hero' | 'Army' | 'Item', optional = 0): Read {
  return (value) => {
    const fields = value
      .split(separator)
      .slice(0, needed + optional)
      .map((field, i) => (/^\d+$/.test(field) || (!field && i >= needed) ? Number(field) : Number.NaN));
    if (fields.length < needed || !fields.every(isCount)) return null;
    return known && !TemplateReader.getTemplateById(known, fields[2]) ? null : fields;
  };
}

const cell = numbers(',', 2, undefined, 1);
const uid = numbers(':', 1);

/** Reads an exchange offer such as "77,3:20301:5,3:10001:50,1760000000": uid, offered item, wanted item, end time. */
const exchange: Read = (value) => {
  const [offer, given = '', asked = '', end, more] = value.split(',');
  const items = [given, asked].map((item) => numbers(':', 3)(item));
  const all = [offer, end].map(Number);
  if (
    more !== undefined ||
    !all.every(isCount) ||
    items.some((item) => !item || item.length !== 3 || !TemplateReader.getTemplateById('Item', item[1]))
  )
    return null;
  return [all[0], ...items.flatMap((item) => item!), all[1]];
};

export const HERO_CARD = 4;
export const TROOP_CARD = 5;
export const EQUIPMENT_CARD = 6;
export const EXCHANGE = 96;

const READERS: Record<number, Read> = {
  1: uid,
  2: cell,
  100: cell,
  11: cell,
  [HERO_CARD]: numbers(':', 6, 'Hero', 1),
  [TROOP_CARD]: numbers(':', 6, 'Army'),
  [EQUIPMENT_CARD]: numbers(':', 3, 'Item'),
  7: uid,
  67: numbers(':', 3),
  68: numbers(':', 3),
  71: numbers(':', 3),
  12: numbers(':', 2),
  70: numbers(':', 2),
  13: uid,
  15: uid,
  27: uid,
  28: uid,
  104: uid,
  105: uid,
  [EXCHANGE]: exchange,
};

/**
 * Parses the value of a link into numbers. Returns null if the value is invalid, and an empty list if `READERS` has no
 * entry for the link.
 */
export function readLinkValue(linkId: number, value: string): number[] | null {
  const read = READERS[linkId];
  return read ? read(value) : [];
}

export const isCard = (linkId: number): boolean =>
  linkId === HERO_CARD || linkId === TROOP_CARD || linkId === EQUIPMENT_CARD;
