import { readProps, type Prop } from '../../core/readProps';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { SHARES } from '../../hero/heroes/attributeNames';
import { beastRow } from './beasts';

const ALL_TEXT = 106100;

/** An attribute with its present value and its value at the next tier. */
export interface AttributeLine {
  name: string;
  now: string;
  next?: string;
}

/**
 * Attributes that these beasts give together, including their common evolution, now and at the next tier. Rare
 * attributes come last.
 */
export function attributeLines(
  beastIds: readonly number[],
  presentTierProps: string,
  nextTierProps: string | undefined,
): AttributeLine[] {
  const beasts = beastIds.flatMap((id) => beastRow(id) ?? []);
  const propsOfBeasts = beasts.flatMap(({ prop }) => readProps(prop));
  const totalsAtTier = (tierProps: string) => totalsOf([...readProps(tierProps), ...propsOfBeasts]);
  const presentValues = totalsAtTier(presentTierProps);
  const nextValues = nextTierProps ? totalsAtTier(nextTierProps) : undefined;
  const allPrefix = TemplateReader.getLanguageById(ALL_TEXT);
  const lines = [...presentValues].map(([key, value]): AttributeLine => ({
    name: `${allPrefix}${TemplateReader.getPropertyToName(key)}`,
    now: valueText(key, value),
    next: nextValues && valueText(key, nextValues.get(key) ?? value),
  }));
  return [...lines, ...rareLines(beasts)];
}

/** Adds up attributes for which `keyOf` returns the same key. */
function addUp(props: readonly Prop[], keyOf: (prop: Prop) => string): Map<string, Prop> {
  const sums = new Map<string, Prop>();
  for (const prop of props) {
    const key = keyOf(prop);
    const sum = sums.get(key);
    sums.set(key, sum ? { ...sum, share: sum.share + prop.share, flat: sum.flat + prop.flat } : { ...prop });
  }
  return sums;
}

/** Total value of each attribute. Its share, in hundredths of a percent, increases its flat value. */
const totalsOf = (props: readonly Prop[]): Map<string, number> =>
  new Map(
    [...addUp(props, ({ key }) => key)].map(([key, { share, flat }]) => [
      key,
      Math.ceil(flat + (flat * share) / 10000),
    ]),
  );

/** Writes the value of an attribute. The value of a percentage is in hundredths of a percent. */
function valueText(key: string, value: number): string {
  const isPercentage = !!SHARES[key];
  return isPercentage ? `+${value / 100}%` : `+${value}`;
}

/** Lines for the rare attributes of beasts, which apply only to some kinds of troops. */
function rareLines(beasts: readonly RowOf<'Horse'>[]): AttributeLine[] {
  const rareProps = beasts.flatMap(({ rareprop }) => readProps(rareprop));
  return [...addUp(rareProps, ({ key, kind }) => `${key}_${kind}`).values()].map(({ key, kind, share, flat }) => ({
    name: TemplateReader.getPropNameByType(kind) + TemplateReader.getPropertyToName(key),
    now: (share ? `+${share / 100}%` : '') + (flat ? `+${flat}` : ''),
  }));
}
