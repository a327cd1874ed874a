import { GameDataConfig } from './GameDataConfig';
import { TemplateReader } from './TemplateReader';

export interface Attribute {
  /** A share: 0.05 is five per cent. */
  Per: number;
  base: number;
  /** Whom it helps. */
  type?: string;
}

export type Attributes = Record<string, Attribute>;

/** Reads "key_per10000_flat_kind,…". A key that comes again takes its last values. */
export function parseAttributes(text: string): Attributes {
  const attributes: Attributes = {};
  for (const item of String(text).split(',')) {
    if (!item) continue;
    const [key, share, flat, kind] = item.split('_');
    const per = Number(share) / 10000 || 0;
    const base = Number(flat) || 0;
    const entry: Attribute = GameDataConfig.SPECIAL_PROPERTY.includes(key)
      ? { Per: (base / 10000) * per + base / 10000, base: 0 }
      : { Per: per, base };
    if (kind) entry.type = kind;
    attributes[key] = entry;
  }
  return attributes;
}

/** Adds up lists of attributes: for one key and kind one entry. */
export function sumAttributes(lists: readonly Attributes[]): Attributes {
  const sum: Attributes = {};
  for (const list of lists) {
    for (const [key, { Per, base, type }] of Object.entries(list)) {
      const entry = (sum[key] ??= { Per: 0, base: 0, ...(type === undefined ? {} : { type }) });
      entry.Per += Per;
      entry.base += base;
    }
  }
  return sum;
}

export function attributeLabel(key: string, entry: Attribute): string {
  return TemplateReader.getPropNameByType(entry.type) + TemplateReader.getPropertyToName(key);
}

/** "+1.5%+20"; nothing for what is 0. */
export function attributeValue({ Per, base }: Attribute): string {
  return (Per ? `${signed(percent(Per))}%` : '') + (base ? signed(base) : '');
}

/** A share in per cent with at most two decimals. Whole ten-thousandths show exactly. */
export function percent(share: number): number {
  return Math.trunc(Math.round(share * 1e8) / 1e4) / 100;
}

function signed(value: number): string {
  return value > 0 ? `+${value}` : String(value);
}
