import { GameDataConfig } from './GameDataConfig';
import { readProps } from './readProps';
import { TemplateReader } from './TemplateReader';

interface Attribute {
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
  for (const { key, share, flat, kind } of readProps(text)) {
    const entry: Attribute = GameDataConfig.SPECIAL_PROPERTY.includes(key)
      ? { Per: (flat / 10000) * (share / 10000) + flat / 10000, base: 0 }
      : { Per: share / 10000, base: flat };
    if (kind) entry.type = kind;
    attributes[key] = entry;
  }
  return attributes;
}

/** What the player reads as the name of an attribute: whom it helps, and what it raises. */
export function propName(key: string, kind?: string): string {
  return TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key);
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
