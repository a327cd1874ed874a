import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { levelsOf, powerRow } from './powers';

// The attributes that the powers of the posts at court give to the player, and their texts in the windows. The columns
// `prop1` to `prop3` of a power level list them, one column for each of the three levels in `levelsOf`.

/**
 * An attribute that the powers of the posts at court raise, in three parts: by the player's own level (`Per`, `base`),
 * by the holder's level for all players (`nPer`, `nbase`), and by the holder's level for the holder only (`oPer`,
 * `obase`).
 */
export interface PowerSum {
  atr: string;
  type: string;
  Per: number;
  base: number;
  nPer: number;
  nbase: number;
  oPer: number;
  obase: number;
}

/** The fields of a `PowerSum` that each of the levels of `levelsOf` raises: share and flat value. */
const FIELDS = { own: ['Per', 'base'], holder: ['nPer', 'nbase'], holderOnly: ['oPer', 'obase'] } as const;

const SPECIAL_GROUP = 6;

/**
 * Attributes that the power of a post at court gives the player: now, or after `steps` more levels. If the player holds
 * the post, the holder's levels rise as well.
 */
export function attributesOfPost(post: number, steps = 0): Map<string, PowerSum> {
  const { own, holder, holderOnly, isHolder } = levelsOf(post);
  const holderSteps = isHolder ? steps : 0;
  const sums = new Map<string, PowerSum>();
  addGains(sums, powerRow(own + steps)?.prop1, 'own');
  addGains(sums, powerRow(holder + holderSteps)?.prop2, 'holder');
  addGains(sums, powerRow(holderOnly + holderSteps)?.prop3, 'holderOnly');
  return sums;
}

/** Adds the attributes that the player gets from the power of a post at court. */
export function sumPost(sums: Map<string, PowerSum>, post: number): void {
  const { own, holder, holderOnly } = levelsOf(post);
  addGains(sums, powerRow(own)?.prop1, 'own');
  addGains(sums, powerRow(holder)?.prop2, 'holder');
  addGains(sums, powerRow(holderOnly)?.prop3, 'holderOnly');
}

/**
 * Adds attributes to the sums. `text` is "key_share_flat_type,…": "atk_500_20_11" is 5 % and 20 more attack for heroes
 * and troops of type 11. A sum has separate fields for each `source`, the level that gives the attributes.
 */
function addGains(sums: Map<string, PowerSum>, text: string | undefined, source: keyof typeof FIELDS): void {
  const [shareField, flatField] = FIELDS[source];
  for (const attribute of splitList(text)) {
    const [atr, share, flat, type = ''] = attribute.split('_');
    const sum = sumOf(sums, atr, type);
    sum[shareField] += Number(share) / 10_000;
    sum[flatField] += Number(flat);
  }
}

/** The sum of an attribute for a type of troops. Created on first use. */
function sumOf(sums: Map<string, PowerSum>, atr: string, type: string): PowerSum {
  const key = atr + type;
  const sum = sums.get(key) ?? { atr, type, Per: 0, base: 0, nPer: 0, nbase: 0, oPer: 0, obase: 0 };
  sums.set(key, sum);
  return sum;
}

/** Separates ordinary attributes from special ones (`SPECIAL_GROUP`), which windows list separately or last. */
export function ordinaryAndSpecial(sums: Map<string, PowerSum>): [PowerSum[], PowerSum[]] {
  const allSums = [...sums.values()];
  return [allSums.filter((sum) => !isSpecial(sum)), allSums.filter(isSpecial)];
}

export const sumName = ({ type, atr }: PowerSum): string =>
  (Number(type) ? TemplateReader.getPropNameByType(type) : '') + TemplateReader.getPropertyToName(atr);

/**
 * Texts for the three parts of a sum. If any part is a flat value, all texts are flat values such as "+20", otherwise
 * percentages such as "+5%". Empty when all parts are 0.
 */
export function valueTexts(sum: PowerSum): string[] {
  const flat = [sum.base, sum.nbase, sum.obase].map(Math.round);
  if (flat.some(Boolean)) return flat.map((value) => `+${value}`);
  const shares = [sum.Per, sum.nPer, sum.oPer];
  return shares.some(Boolean) ? shares.map((value) => `+${Math.round(100 * value)}%`) : [];
}

export const NO_GAIN_TEXT = '+0';

/** Text with the total of the three parts. If there is a flat value, the percentage is not shown. */
export function totalText(sum: PowerSum | undefined): string {
  if (!sum) return NO_GAIN_TEXT;
  const { Per, base, nPer, nbase, oPer, obase } = sum;
  const percentage = [Per, nPer, oPer].reduce((all, value) => all + Math.round(100 * value), 0);
  const flat = [base, nbase, obase].reduce((all, value) => all + Math.round(value), 0);
  return flat > 0 ? `+${flat}` : percentage > 0 ? `+${percentage}%` : NO_GAIN_TEXT;
}

/** The thousands digit of `type` is the group of the attribute. */
const isSpecial = ({ type }: PowerSum) => Math.floor(Number(type) / 1000) % 10 === SPECIAL_GROUP;
