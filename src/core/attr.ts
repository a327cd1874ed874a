import { GameDataConfig } from './GameDataConfig';
import { readProps } from './readProps';
import { TemplateReader } from './TemplateReader';

interface Attribute {
  /** Relative bonus as a fraction: 0.05 means five per cent. */
  Per: number;
  base: number;
  /** The heroes or troops that the attribute helps, see `attributeScope`. */
  type?: string;
}

export type Attributes = Record<string, Attribute>;

/** Reads attributes from a text "key_per10000_flat_kind,…". If a key occurs twice, its last entry counts. */
export function parseAttributes(text: string): Attributes {
  const attributes: Attributes = {};
  for (const { key, share, flat, kind } of readProps(text)) {
    // "atk_200_500" is 2 % more attack and 500 attack points. Attributes such as "dmgadd" have no points: their flat
    // value 500 is 5 %.
    const isPercentage = GameDataConfig.SPECIAL_PROPERTY.includes(key);
    const attribute = isPercentage ? percentageAttribute(share, flat) : { Per: share / 10000, base: flat };
    if (kind) attribute.type = kind;
    attributes[key] = attribute;
  }
  return attributes;
}

/**
 * An attribute that is a percentage itself: `flat` 500 means 5 %. A `share` of 2000 raises it by a fifth, to 6 %.
 */
function percentageAttribute(share: number, flat: number): Attribute {
  const value = flat / 10000;
  const raise = value * (share / 10000);
  return { Per: raise + value, base: 0 };
}

/** The name of an attribute as the player reads it, after the heroes or troops that it helps. */
export function propName(key: string, kind?: string): string {
  return TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key);
}

/** Writes the bonus of an attribute, for example "+1.5%+20". A value of 0 is left out. */
export function attributeValue({ Per, base }: Attribute): string {
  return (Per ? `${signed(percent(Per))}%` : '') + (base ? signed(base) : '');
}

/** Converts a share to per cent with at most two decimals. Whole ten-thousandths are converted exactly. */
export function percent(share: number): number {
  return Math.trunc(Math.round(share * 1e8) / 1e4) / 100;
}

function signed(value: number): string {
  return value > 0 ? `+${value}` : String(value);
}
