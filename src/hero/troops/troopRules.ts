/** Rules of troop types that client and game server share. */

/**
 * Columns in the table of troop types with the highest values that refinement (new random values for a troop type) can
 * reach.
 */
export const CAPS = ['patk', 'pdef', 'pmaxhp', 'phit', 'pcrit'] as const;

/**
 * Numbers of a troop type's four supports (upgrades), which are called roots. Each belongs to one condition of the
 * troop type and has rows of six sites (steps), which the player activates one after another.
 */
export const SUPPORT_ROOTS = [1, 2, 3, 4] as const;
const SITES_PER_ROW = 6;

/** Factors for the attribute shares that troops give their hero, by the quality of the troop type. */
export const SHARE_FACTORS: readonly number[] = [1, 1, 1, 1, 1.2, 1.4, 1.7, 2];

/** Value of `SupportRow.type`. */
const RAISES_TROOP = 1;

/** Table row of a support step. */
interface SupportRow {
  /** `RAISES_TROOP` if the step raises an attribute of the troop type, otherwise one of the hero who leads it. */
  type: number;
  /** "attribute_share_flat" */
  prop: string;
}

interface SupportSums {
  /** Flat attribute values for the troop type itself. */
  own: Record<string, number>;
  /** Attribute shares in ten-thousandths for the hero who leads the troops. */
  hero: Record<string, number>;
}

/** The data of a hero that the conditions of troop types check. */
interface MatchedHero {
  id: number;
  job: number;
  country: number;
  sex: number;
}

/** Id of a support step (`site`). For instance, 21304 is step 4 in row 3 of support 1, for troops of job 2. */
export function supportSite(job: number, root: number, row: number, site: number): number {
  return 10000 * job + 1000 * root + 100 * row + site;
}

/** Row of a support step, counted from 0. */
export function supportRow(site: number): number {
  return Math.floor(site / 100) % 10;
}

/** Number of complete rows in a support whose last activated site has the id `site`. */
export function finishedRows(site = 0): number {
  return site ? supportRow(site) + Number(site % 100 === SITES_PER_ROW) : 0;
}

/**
 * Id of the support site (upgrade step) that follows the site `reached` in the same support (`root`). After the last
 * site of a support, the table has no row with the returned id.
 */
export function nextSupportSite(job: number, root: number, reached = 0): number {
  if (!reached) return supportSite(job, root, 0, 1);
  return reached % 100 === SITES_PER_ROW ? supportSite(job, root, supportRow(reached) + 1, 1) : reached + 1;
}

/** Ids of the sites (steps) that the player has activated in a support, one after another, up to `lastSite`. */
function* activeSites(job: number, support: number, lastSite: number): Generator<number> {
  for (let site = nextSupportSite(job, support); site <= lastSite; site = nextSupportSite(job, support, site))
    yield site;
}

/**
 * Sums up what the supports (upgrades) of a troop type give. `lastSites` has the last active site (step) of each
 * support.
 */
export function supportSums(
  job: number,
  lastSites: Readonly<Record<number, number | undefined>>,
  findRow: (site: number) => SupportRow | undefined,
): SupportSums {
  const sums: SupportSums = { own: {}, hero: {} };
  const add = (totals: Record<string, number>, attribute: string, value: string) => {
    totals[attribute] = (totals[attribute] ?? 0) + Number(value);
  };
  for (const support of SUPPORT_ROOTS) {
    for (const site of activeSites(job, support, lastSites[support] ?? 0)) {
      const row = findRow(site);
      if (!row) break;
      // "maxhp_0_8": a hero gets the first number as a share, a troop type the second one as a flat value.
      const [attribute, share, flatValue] = row.prop.split('_');
      if (row.type === RAISES_TROOP) add(sums.own, attribute, flatValue);
      else add(sums.hero, attribute, share);
    }
  }
  return sums;
}

/**
 * How well a hero suits a troop type, in percent. `conditions` has entries "kind:value:percent"; the percentages of
 * those that he meets are added up.
 */
export function matchOf(conditions: string, hero: MatchedHero): number {
  return conditions.split(',').reduce((sum, condition) => {
    const [kind, value, percent] = condition.split(':');
    const isMet = kind === 'all' || hero[kind as keyof MatchedHero] === Number(value);
    return isMet ? sum + (Number(percent) || 0) : sum;
  }, 0);
}

/**
 * Factor for the flat values that supports add to an attribute: a hundredth of the attribute's refined value, or 1 if
 * the attribute cannot be refined.
 */
export function aptitude(
  attribute: string,
  { patk, pdef, pmaxhp }: Record<'patk' | 'pdef' | 'pmaxhp', number>,
): number {
  const refined: Record<string, number> = { atk: patk, def: pdef, maxhp: pmaxhp };
  return Object.hasOwn(refined, attribute) ? refined[attribute] / 100 : 1;
}

/** Number of items that a refinement costs. Each locked value or skill costs one more. */
export function refinementPrice(locks: number): number {
  return locks + 1;
}
