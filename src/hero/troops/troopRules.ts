/** Rules of troop types that the game server keeps too. */

/** What refinement brings at the most stands in these columns. */
export const CAPS = ['patk', 'pdef', 'pmaxhp', 'phit', 'pcrit'] as const;

/** Support grows on four roots, one for each condition of the troop type: rows of six sites, climbed one by one. */
export const SUPPORT_ROOTS = [1, 2, 3, 4] as const;
const SITES_PER_ROW = 6;

/** By the quality of a troop type: what the shares count for that it gives its hero. */
export const SHARE_FACTORS: readonly number[] = [1, 1, 1, 1, 1.2, 1.4, 1.7, 2];

interface SupportRow {
  type: number;
  prop: string;
}

interface SupportSums {
  /** Flat values for the troop type itself. */
  own: Record<string, number>;
  /** Shares of ten thousand for the hero who leads it. */
  hero: Record<string, number>;
}

/** What a hero is, as far as the conditions of troop types ask. */
interface Led {
  id: number;
  job: number;
  country: number;
  sex: number;
}

export function supportSite(job: number, root: number, row: number, site: number): number {
  return 10000 * job + 1000 * root + 100 * row + site;
}

export function supportRow(site: number): number {
  return Math.floor(site / 100) % 10;
}

/** Rows that are complete, when this is the last site reached. */
export function finishedRows(site = 0): number {
  return site ? supportRow(site) + Number(site % 100 === SITES_PER_ROW) : 0;
}

/** The site after the last one reached; behind the end of a root the table has none. */
export function nextSupportSite(job: number, root: number, reached = 0): number {
  if (!reached) return supportSite(job, root, 0, 1);
  return reached % 100 === SITES_PER_ROW ? supportSite(job, root, supportRow(reached) + 1, 1) : reached + 1;
}

/** What the sites up to the last one reached on each root give. */
export function supportSums(
  job: number,
  reached: Readonly<Record<number, number | undefined>>,
  find: (site: number) => SupportRow | undefined,
): SupportSums {
  const sums: SupportSums = { own: {}, hero: {} };
  for (const root of SUPPORT_ROOTS) {
    const last = reached[root] ?? 0;
    for (let site = nextSupportSite(job, root); site <= last; site = nextSupportSite(job, root, site)) {
      const row = find(site);
      if (!row) break;
      const [name, share, flat] = row.prop.split('_');
      const [totals, value] = row.type === 1 ? [sums.own, flat] : [sums.hero, share];
      totals[name] = (totals[name] ?? 0) + Number(value);
    }
  }
  return sums;
}

/** How much a hero suits a troop type, in per cent: each condition "kind:value:percent" that he meets counts. */
export function matchOf(conditions: string, hero: Led): number {
  return conditions.split(',').reduce((sum, entry) => {
    const [kind, value, percent] = entry.split(':');
    return sum + (kind === 'all' || hero[kind as keyof Led] === Number(value) ? Number(percent) || 0 : 0);
  }, 0);
}

/** What flat values of support count for: attributes that are refined more than others. */
export function aptitude(
  attribute: string,
  { patk, pdef, pmaxhp }: Record<'patk' | 'pdef' | 'pmaxhp', number>,
): number {
  const refined: Record<string, number> = { atk: patk, def: pdef, maxhp: pmaxhp };
  return Object.hasOwn(refined, attribute) ? refined[attribute] / 100 : 1;
}

/** Each value or skill that has to stay as it is makes a refinement dearer. */
export function refinementPrice(locks: number): number {
  return locks + 1;
}
