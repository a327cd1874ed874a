import { splitList, splitPlaces } from '../core/splitList';

interface Beast {
  prop: unknown;
  force: number;
  inte: number;
  cmd: number;
}
interface StarRow {
  count: unknown;
  prop: unknown;
}

const LOWEST_QUALITY = 2;

/** The column of a beast (force, intelligence or command) that scales each attribute. */
const SCALING_COLUMN: Record<string, 'force' | 'inte' | 'cmd'> = { atk: 'force', def: 'inte', maxhp: 'cmd' };

/** A beast with 120 force gives 120 % of the attack in the tables. Attributes without a column are not scaled. */
function scaleOf(beast: Beast, attribute: string): number {
  const column = SCALING_COLUMN[attribute];
  return column ? beast[column] / 100 : 1;
}

interface BeastProp {
  key: string;
  /** Percentage bonus in ten-thousandths. */
  share: number;
  flat: number;
}

/**
 * Attributes of a beast with `star` stars: (basic value + bonus of the star) × the beast's force, intelligence or
 * command. The tables list basic values and bonuses as "attribute_share_flat,…", in the same order.
 */
export function beastPropList(beast: Beast, stars: readonly StarRow[], star: number): BeastProp[] {
  const starBonuses = splitPlaces(stars[star]?.prop);
  return splitList(beast.prop).map((basicAttribute, i) => {
    const [key, share, flat] = basicAttribute.split('_');
    const [, starShare = 0, starFlat = 0] = (starBonuses[i] ?? '').split('_');
    const scale = scaleOf(beast, key);
    return {
      key,
      share: scale * (Number(share) + Number(starShare)),
      flat: scale * (Number(flat) + Number(starFlat)),
    };
  });
}

export const beastProps = (beast: Beast, stars: readonly StarRow[], star: number): string =>
  beastPropList(beast, stars, star)
    .map(({ key, share, flat }) => `${key}_${Math.round(share)}_${Math.round(flat)}`)
    .join(',');

/** Number of star items that a beast of this quality needs for a star; `Infinity` when it cannot have that star. */
export const starItemsNeeded = (star: StarRow | undefined, quality: number): number =>
  Number(splitPlaces(star?.count)[quality - LOWEST_QUALITY] || Infinity);
