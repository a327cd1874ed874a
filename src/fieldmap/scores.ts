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

type Row = Messages['ProtoFactionKing.PlayerScoreInfo'];
type ByPlayer = Map<number, ScoreInfo>;

/** Points of players in the current king war, by faction and player uid. */
export const ScoreInfoMap = new Map<number, ByPlayer>();
/** Total points in the current king war, by faction. */
export const FactionScoreInfoMap = new Map<number, ScoreInfo>();
/** Points of players in past king wars, the oldest war first. Wars without the player's faction are missing. */
export const ScoreHisArr: Map<number, ByPlayer>[] = [];
/** Total points of factions in past king wars, the oldest war first. */
export const FactionScoreHisArr: Map<number, ScoreInfo>[] = [];
/** Points of this player in the current war. */
export const playerScore = { score: null as ScoreInfo | null };

const GROUP_IDS = [1, 2];

/** The total of a faction. It is created at the first access. */
export const factionScore = (factionUid: number, totals = FactionScoreInfoMap): ScoreInfo =>
  storeOf(totals, factionUid, () => Object.assign(new ScoreInfo(), { factionUid }));

function sumUp(factionUid: number, players: ByPlayer, totals: Map<number, ScoreInfo>): void {
  const total = factionScore(factionUid, totals);
  total.clearData();
  for (const row of players.values()) total.add(row);
}

/**
 * Adds the servers that have no points yet, because in a season (a contest of four servers) the ranking lists them too.
 */
function addServers(totals: Map<number, ScoreInfo>, groupId = 0): void {
  if (!CrossServerLogic.inst.isCrossService()) return;
  for (const server of Object.keys(CrossServerLogic.inst.mapServerInfo).map(Number))
    if (!totals.has(server)) factionScore(server, totals).groupId = groupId;
}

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

/**
 * Stores the points in past wars. Of each war only the player's group is kept: the factions that fought on the same map
 * as his faction.
 */
export function setScoreHis(
  { scoreData }: Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>,
  variant = shownVariant(),
): void {
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  const ownFaction = MyFactionUid(variant);
  for (const [round, { groupData }] of Object.entries(scoreData)) {
    const ownGroup = Object.values(groupData).find((group) =>
      group.scoreData.some(({ factionUid }) => factionUid === ownFaction),
    );
    if (ownGroup) storePastWar(Number(round), ownGroup.scoreData);
  }
  GameEventManager.event(GameEventType.DYNASTY_HISSCORE_UPDATE);
}

/** Stores the points of players in a past war, and the totals of their factions. `round`: 1 for the oldest war. */
function storePastWar(round: number, records: readonly Row[]): void {
  const playersByFaction = new Map<number, ByPlayer>();
  for (const record of records) {
    const players = storeOf(playersByFaction, record.factionUid, () => new Map());
    players.set(Number(record.playerUid), new ScoreInfo(record));
  }
  const totals = new Map<number, ScoreInfo>();
  for (const [faction, players] of playersByFaction) if (faction > 0) sumUp(faction, players, totals);
  ScoreHisArr[round - 1] = playersByFaction;
  FactionScoreHisArr[round - 1] = totals;
  addServers(totals, round);
}

/**
 * Total points of factions, highest first. `round`: 0 for the current war, otherwise the number of a past war, from 1
 * for the oldest.
 */
export function getFactionScoreInfoArr(variant = -1, round = 0, allGroups = false): ScoreInfo[] {
  const map = variant < 0 ? shownVariant() : variant;
  const totals = round ? FactionScoreHisArr[round - 1] : FactionScoreInfoMap;
  // Past wars only contain the player's own group, whose number can differ from that of the current map.
  const isListed = ({ groupId }: ScoreInfo) =>
    allGroups || groupId === map || (round > 0 && GROUP_IDS.includes(groupId));
  const listed = [...(totals?.values() ?? [])].filter(isListed);
  const isFourServerWar = familyOf(map) === Family.FOUR_SERVERS;
  const orderWithEqualPoints = (a: ScoreInfo, b: ScoreInfo) => {
    // The faction that has reached the points first is higher.
    if (isFourServerWar) return a.scoreTime - b.scoreTime;
    // In past wars, the stronger legion is higher.
    return round ? byStrength(a, b) : 0;
  };
  return listed.sort((a, b) => b.ownScore - a.ownScore || orderWithEqualPoints(a, b));
}

/** Sorts legions with equal points in a past war: first by their cities, then by their power. */
function byStrength(a: ScoreInfo, b: ScoreInfo): number {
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
