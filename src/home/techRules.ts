import { splitList } from '../core/splitList';

const BUILDING = 1;

/** What a level of a technology asks for besides its cost. */
interface TechNeeds {
  buildings: { id: number; level: number; count: number }[];
  techs: { id: number; level: number }[];
}

/** "kind:id:level[:count],…" of the level, and what the technology itself follows on. */
export function techNeeds(unlock: string, pretech = ''): TechNeeds {
  const needs: TechNeeds = { buildings: [], techs: [] };
  for (const [kind, id, level, count = 1] of splitList(unlock).map((entry) => entry.split(':').map(Number)))
    if (kind === BUILDING) needs.buildings.push({ id, level, count });
    else needs.techs.push({ id, level });
  for (const [id, level] of splitList(pretech).map((entry) => entry.split(':').map(Number)))
    needs.techs.push({ id, level });
  return needs;
}

export const rootOf = (techID: number): number => Math.floor(techID / 10000);

/** Whole per cent of a tree's levels that are reached. */
export const treePercent = (levels: number, most: number): number => (most > 0 ? Math.floor((100 * levels) / most) : 0);

/** One star a fifth; the first comes with the first level. */
export const treeStars = (percent: number): number => (percent > 0 && percent < 20 ? 1 : Math.floor(percent / 20));
