import { rootOf } from '../../src/home/tech/techRules';
import type { Player } from '../core/Player';
import { table } from '../core/tables';
import { Effect, effects, cityTotals, sumsOf, secondsToBuild, secondsToResearch } from './cityEffects';
import { landsOf, researchOf, buildingLevel, techLevel } from './city';

// The city's totals, its technologies and the times for construction, as clients receive them.

/** The technologies that `isWanted` selects, with their levels and effects, for the client. */
export function techSums(player: Player, isWanted: (id: number) => boolean = () => true) {
  const totals = cityTotals(player);
  const research = researchOf(player);
  // The table also has a row for each tree of technologies.
  const technologies = [...table('TECH_TREE').values()].filter(({ root: isTree, id }) => !isTree && isWanted(id));
  return technologies.map(({ id }) => {
    const level = research[id]?.level ?? 0;
    const techAttr = sumsOf(
      [Effect.CITY, Effect.HEROES].flatMap((kind) => effects(techLevel(id, level)?.techParam, kind)),
    );
    const nextLevel = techLevel(id, level + 1);
    // The client finds the seconds for the next level among the effects.
    if (nextLevel) techAttr.conrt = secondsToResearch(player, nextLevel.costTime, totals);
    return { techId: id, techTreeId: rootOf(id), techLv: level, techAttr: toBigInts(techAttr) };
  });
}

const toBigInts = (sums: Record<string, number>) =>
  Object.fromEntries(Object.entries(sums).map(([key, value]) => [key, BigInt(Math.round(value))]));

/** The city's totals and technologies, and how long it takes to raise each building or to put up a new one. */
export function citySums(player: Player) {
  const totals = cityTotals(player);
  // `conbt` has the seconds for the construction. Buildings of the highest level have none.
  const timeForLevel = (building: number, level: number) => {
    const levelRow = buildingLevel(building, level);
    return levelRow ? { conbt: BigInt(secondsToBuild(player, levelRow.time, totals)) } : {};
  };
  const builtLands = Object.entries(landsOf(player));
  return {
    totalAttr: totals,
    techAttr: techSums(player),
    buildAttr: builtLands.map(([id, { build: building, level }]) => ({
      manorId: Number(id),
      buildAttr: timeForLevel(building, level + 1),
    })),
    createBuildAttr: [...table('BUILD').values()].map(({ id }) => ({ buildId: id, buildAttr: timeForLevel(id, 1) })),
  };
}
