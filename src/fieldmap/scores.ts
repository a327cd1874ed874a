import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ScoreInfo } from './ScoreInfo';
import { shownVariant, storeOf } from './shownMap';
import { MyFactionUid } from './sides';

// Points in the king war. In this war, factions fight against each other on several maps. A faction is a legion or, in
// a war between servers, a server. The factions on one map are a group, and the number of the map is their `groupId`.
//
// `setScoreInfo` receives the points of players in the current war whenever they change, and `setScoreHis` those of
// past wars. Both add them up for each faction. `scoreRankings.ts` ranks the factions and the players.

type Row = Messages['ProtoFactionKing.PlayerScoreInfo'];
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
  // In a season (a contest of four servers), servers without points are listed too.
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
  // In a season (a contest of four servers), servers without points are listed too.
  addServers(totals, round);
}

/** The players on the map where a faction fought. Undefined if it did not take part in the war. */
function playersOnMapOf(faction: number, playersByMap: Record<string, { scoreData: Row[] }>): Row[] | undefined {
  return Object.values(playersByMap)
    .map(({ scoreData: players }) => players)
    .find((players) => players.some(({ factionUid }) => factionUid === faction));
}

export function clearScores(): void {
  for (const store of [ScoreInfoMap, FactionScoreInfoMap]) store.clear();
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  playerScore.score = null;
}
