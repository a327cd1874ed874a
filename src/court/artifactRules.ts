import { splitList } from '../core/splitList';

/**
 * Artifacts have the ids 100 to 900. The id of a site (a place for a god stone) is the artifact's id plus its number, 1
 * to 6.
 */
export const ARTIFACTS = [100, 200, 300, 400, 500, 600, 700, 800, 900];
export const SITES = [1, 2, 3, 4, 5, 6];
export const MAX_STONE_LEVEL = 9;
/** Kinds of god stones that teach the artifact's skill, one for each country. All other kinds add attributes. */
const SKILL_KINDS = [4, 5, 6];

export const artifactOf = (site: number): number => Math.floor(site / 100) * 100;
export const isSkillStone = (kind: number): boolean => SKILL_KINDS.includes(kind);
export const acceptsKind = (accepted: unknown, kind: number): boolean => splitList(accepted).map(Number).includes(kind);

/** How much each attribute grows when an artifact is refined once. */
export const REFINE_GAIN = 10;

/** How often refining still has an effect before all attributes reach the maximum of the star. */
export function refiningsLeft(
  rows: readonly { property: string; max: number }[],
  props: Readonly<Record<string, number>>,
): number {
  return Math.max(0, ...rows.map(({ property, max }) => Math.ceil((max - (props[property] ?? 0)) / REFINE_GAIN)));
}

interface Sum {
  per: number;
  base: number;
}
/** Sums of attributes, with keys such as "atk:11": the attribute, and the kind of heroes and troops that it helps. */
export type Sums = Map<string, Sum>;

/** The key in `Sums` of an attribute text such as "atk_100_20_11". `kind` replaces the last part. */
function sumKey(text: string, kind?: unknown): string {
  const [key, , , ownKind] = text.split('_');
  return `${key}:${kind ?? ownKind ?? ''}`;
}

/**
 * Adds an attribute text such as "atk_100_20_11" to the sums. `kind` replaces the last part, the kind of heroes and
 * troops that the attribute helps.
 */
export function addProp(sums: Sums, text: string, kind?: unknown): void {
  const name = sumKey(text, kind);
  const [, per, base] = text.split('_');
  const sum = sums.get(name) ?? { per: 0, base: 0 };
  sums.set(name, { per: sum.per + (Number(per) || 0), base: sum.base + (Number(base) || 0) });
}

/**
 * Sums up the attributes of an artifact and of the stones in it. Stones with attributes help only heroes and troops of
 * the artifact's country.
 */
export function artifactSums(
  { prop: attributes, data: country }: { prop: unknown; data: unknown },
  stones: readonly { kind: number; data: unknown }[],
): Sums {
  const sums: Sums = new Map();
  for (const attribute of splitList(attributes)) {
    // If the artifact lists an attribute twice, only the last entry counts.
    sums.delete(sumKey(attribute));
    addProp(sums, attribute);
  }
  const attributeStones = stones.filter(({ kind }) => !isSkillStone(kind));
  for (const { data: attribute } of attributeStones) addProp(sums, String(attribute), country);
  return sums;
}

/** The sums as text in the form of the tables, such as "atk_100_20_11,…". */
export const propText = (sums: Sums): string =>
  [...sums].map(([name, { per, base }]) => `${name.replace(':', `_${per}_${base}_`)}`).join(',');
