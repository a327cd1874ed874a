import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { DynastyLogic } from '../court/DynastyLogic';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { ScoreInfo } from './ScoreInfo';
import { shownVariant, storeOf } from './shownMap';
import { Family, familyOf, MyFactionUid } from './sides';

// Points in the king war. In this war, factions fight against each other on several maps. A faction is a legion or, in
// a war between servers, a server. The factions on one map are a group, and the number of the map is their `groupId`.
//
// `setScoreInfo` receives the points of players in the current war whenever they change, and `setScoreHis` those of
// past wars. Both add them up for each faction. `getFactionScoreInfoArr` ranks the factions, `getScoreInfoArr` the
// players.

type Row = Messages['ProtoFactionKing.PlayerScoreInfo'];
// A faction is a side in the king war: a legion, or in a season (a contest of four servers) a server.
/** Points of the players of one faction, by player uid. */
type ByPlayer = Map<number, ScoreInfo>;
/** Points of all players in one war, by faction. */
type PlayersOfWar = Map<number, ByPlayer>;
/** Total points of the factions in one war, by faction. */
type TotalsOfWar = Map<number, ScoreInfo>;

/** Points of players in the current king war. */
export const ScoreInfoMap: PlayersOfWar = new Map();
/** Total points of factions in the current king war. */
export const FactionScoreInfoMap: TotalsOfWar = new Map();
/** Points of players in past king wars, the oldest war first. Wars without the player's faction are missing. */
export const ScoreHisArr: PlayersOfWar[] = [];
/** Total points of factions in past king wars, the oldest war first. */
export const FactionScoreHisArr: TotalsOfWar[] = [];
/** Points of this player in the current war. */
export const playerScore = { score: null as ScoreInfo | null };

/** The two groups in which legions fight. */
const LEGION_GROUPS = [1, 2];

/** Stores the points of players in the current war, and updates the totals of their factions. */
export function setScoreInfo({ playerScoreInfo }: { playerScoreInfo: readonly Row[] }): void {
  const changedFactions = new Set<number>();
  for (const record of playerScoreInfo) {
    const score = new ScoreInfo(record);
    const { factionUid, playerUid } = score;
    storeOf(ScoreInfoMap, factionUid, () => new Map()).set(playerUid, score);
    // Players without a faction have no total.
    if (factionUid > 0) changedFactions.add(factionUid);
    if (playerUid === CharData.playerUid) playerScore.score = score;
  }
  for (const faction of changedFactions) sumUp(faction, ScoreInfoMap.get(faction)!, FactionScoreInfoMap);
  addServers(FactionScoreInfoMap);
}

/** The total of a faction. It is created at the first access. */
export const factionScore = (factionUid: number, totals = FactionScoreInfoMap): ScoreInfo =>
  storeOf(totals, factionUid, () => Object.assign(new ScoreInfo(), { factionUid }));

/** Calculates the total of a faction from the points of its players. */
function sumUp(factionUid: number, players: ByPlayer, totals: TotalsOfWar): void {
  const total = factionScore(factionUid, totals);
  total.clearData();
  for (const row of players.values()) total.add(row);
}

/**
 * Adds the servers that have no points yet, because in a season (a contest of four servers) the ranking lists them too.
 */
function addServers(totals: TotalsOfWar, groupId = 0): void {
  const isSeason = CrossServerLogic.inst.isCrossService();
  if (!isSeason) return;
  for (const server of Object.keys(CrossServerLogic.inst.mapServerInfo).map(Number))
    if (!totals.has(server)) factionScore(server, totals).groupId = groupId;
}

/**
 * Stores the points of past wars: those of the players who fought on the same map as the player's faction. `variant`: a
 * map of this kind of war, which decides whether his faction is his legion or his server.
 */
export function setScoreHis(
  { scoreData: wars }: Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>,
  variant = shownVariant(),
): void {
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  const ownFaction = MyFactionUid(variant);
  for (const [round, { groupData: playersByMap }] of Object.entries(wars)) {
    const players = playersOnMapOf(ownFaction, playersByMap);
    if (players) storePastWar(Number(round), players);
  }
  GameEventManager.event(GameEventType.DYNASTY_HISSCORE_UPDATE);
}

/** Stores the points of players in a past war, and the totals of their factions. `round`: 1 for the oldest war. */
function storePastWar(round: number, records: readonly Row[]): void {
  const playersByFaction: PlayersOfWar = new Map();
  for (const record of records) {
    const players = storeOf(playersByFaction, record.factionUid, () => new Map());
    players.set(Number(record.playerUid), new ScoreInfo(record));
  }
  const totals: TotalsOfWar = new Map();
  // Players without a faction have no total.
  for (const [faction, players] of playersByFaction) if (faction > 0) sumUp(faction, players, totals);
  ScoreHisArr[round - 1] = playersByFaction;
  FactionScoreHisArr[round - 1] = totals;
  addServers(totals, round);
}

/** The players on the map where a faction fought. Undefined if it did not take part in the war. */
function playersOnMapOf(faction: number, playersByMap: Record<string, { scoreData: Row[] }>): Row[] | undefined {
  return Object.values(playersByMap)
    .map(({ scoreData: players }) => players)
    .find((players) => players.some(({ factionUid }) => factionUid === faction));
}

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

export function clearScores(): void {
  for (const store of [ScoreInfoMap, FactionScoreInfoMap]) store.clear();
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  playerScore.score = null;
}
