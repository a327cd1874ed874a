import { splitList } from '../../core/splitList';

/** First slot of a research queue in the queue strip. The slots before it belong to construction. */
export const FIRST_RESEARCH_SLOT = 2;
/** In place of a technology, for a queue in which no research runs. */
export const NO_RESEARCH = -1;
const BUILDING = 1;

/** Conditions for a level of a technology, apart from its cost. */
interface TechNeeds {
  buildings: { id: number; level: number; count: number }[];
  techs: { id: number; level: number }[];
}

/**
 * Reads the conditions for a level of a technology. `unlock`: list of "kind:id:level[:count]". `pretech`: technologies
 * that must be researched first, as "id:level".
 */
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

/** Percentage of a tree's levels that the player has reached, rounded down. */
export const treePercent = (levels: number, most: number): number => (most > 0 ? Math.floor((100 * levels) / most) : 0);

/** The tree gets a star for each 20 percent. The first star comes with the first level. */
export const treeStars = (percent: number): number => (percent > 0 && percent < 20 ? 1 : Math.floor(percent / 20));
