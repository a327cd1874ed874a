import { Family, familyOf } from './sides';
import { DynastyLogic } from '../court/DynastyLogic';
import { FactionScoreHisArr, FactionScoreInfoMap, ScoreHisArr, ScoreInfoMap } from './scores';
import { ScoreInfo } from './ScoreInfo';
import { shownVariant } from './shownMap';

// Rankings of the king war, by the points that `scores.ts` stores. The factions (legions or servers) on one map are a
// group, and the number of the map is their `groupId`.

/** The two groups in which legions fight. */
const LEGION_GROUPS = [1, 2];

/**
 * Ranking of the factions that fight on a map of the king war, by their total points. `variant`: the map; -1 for the
 * displayed one. `round`: 0 for the current war, otherwise the number of a past war, from 1 for the oldest. `allGroups`:
 * lists the factions of all maps.
 */
export function getFactionScoreInfoArr(variant = -1, round = 0, allGroups = false): ScoreInfo[] {
  const map = variant < 0 ? shownVariant() : variant;
  const isPastWar = round !== 0;
  const totals = isPastWar ? FactionScoreHisArr[round - 1] : FactionScoreInfoMap;
  // Each group fights on the map with its number. Of a past war only the player's group is stored: list it in any case.
  const listedGroups = isPastWar ? [map, ...LEGION_GROUPS] : [map];
  const ranking = [...(totals?.values() ?? [])].filter(({ groupId }) => allGroups || listedGroups.includes(groupId));
  return ranking.sort((a, b) => b.ownScore - a.ownScore || orderWithEqualPoints(a, b, map, isPastWar));
}

/** Sorts two factions with equal points. */
function orderWithEqualPoints(a: ScoreInfo, b: ScoreInfo, map: number, isPastWar: boolean): number {
  const isFourServerWar = familyOf(map) === Family.FOUR_SERVERS;
  // The faction that has reached the points first is higher.
  if (isFourServerWar) return a.scoreTime - b.scoreTime;
  if (!isPastWar) return 0;
  // In past wars, the legion with more cities is higher, then the one with more power.
  const { aryGroup, aryLastGroup } = DynastyLogic.inst.m_data;
  const legions = aryGroup.length ? aryGroup.flat() : aryLastGroup;
  const legionOf = ({ factionUid }: ScoreInfo) => legions.find((legion) => legion.factionUid === factionUid);
  const [legionA, legionB] = [legionOf(a), legionOf(b)];
  if (!legionA || !legionB) return 0;
  return legionB.baseCity - legionA.baseCity || legionB.basePower - legionA.basePower;
}

/**
 * Points of the players in a group (the factions that fight on the same map), highest first. `round`: 0 for the current
 * war, otherwise the number of a past war, from 1 for the oldest.
 */
export function getScoreInfoArr(groupId: number, round = 0): ScoreInfo[] {
  const factions = round ? ScoreHisArr[round - 1] : ScoreInfoMap;
  return [...(factions?.values() ?? [])]
    .flatMap((players) => [...players.values()])
    .filter((row) => row.groupId === groupId)
    .sort((a, b) => b.ownScore - a.ownScore || a.scoreTime - b.scoreTime);
}
