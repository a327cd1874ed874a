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

export function setScoreInfo({ playerScoreInfo }: { playerScoreInfo: readonly Row[] }): void {
  const changedFactions = new Set<number>();
  for (const wire of playerScoreInfo) {
    const row = new ScoreInfo(wire);
    storeOf(ScoreInfoMap, row.factionUid, () => new Map()).set(row.playerUid, row);
    if (row.factionUid > 0) changedFactions.add(row.factionUid);
    if (row.playerUid === CharData.playerUid) playerScore.score = row;
  }
  for (const faction of changedFactions) sumUp(faction, ScoreInfoMap.get(faction)!, FactionScoreInfoMap);
  addServers(FactionScoreInfoMap);
}

export function setScoreHis(
  { scoreData }: Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>,
  variant = shownVariant(),
): void {
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  const ownFaction = MyFactionUid(variant);
  for (const [round, { groupData }] of Object.entries(scoreData)) {
    const group = Object.values(groupData).find(({ scoreData: rows }) =>
      rows.some(({ factionUid }) => factionUid === ownFaction),
    );
    if (!group) continue;
    const players = new Map<number, ByPlayer>();
    const totals = new Map<number, ScoreInfo>();
    for (const wire of group.scoreData)
      storeOf(players, wire.factionUid, () => new Map()).set(Number(wire.playerUid), new ScoreInfo(wire));
    for (const [faction, rows] of players) if (faction > 0) sumUp(faction, rows, totals);
    const place = Number(round) - 1;
    ScoreHisArr[place] = players;
    FactionScoreHisArr[place] = totals;
    addServers(totals, Number(round));
  }
  GameEventManager.event(GameEventType.DYNASTY_HISSCORE_UPDATE);
}

/**
 * Total points of factions, highest first. `round`: 0 for the current war, otherwise the number of a past war, from 1
 * for the oldest.
 */
export function getFactionScoreInfoArr(variant = -1, round = 0, allGroups = false): ScoreInfo[] {
  const map = variant < 0 ? shownVariant() : variant;
  const totals = round ? FactionScoreHisArr[round - 1] : FactionScoreInfoMap;
  const listed = [...(totals?.values() ?? [])].filter(
    ({ groupId }) => allGroups || groupId === map || (round > 0 && GROUP_IDS.includes(groupId)),
  );
  const byScore = (a: ScoreInfo, b: ScoreInfo) => b.ownScore - a.ownScore;
  if (familyOf(map) === Family.FOUR_SERVERS) return listed.sort((a, b) => byScore(a, b) || a.scoreTime - b.scoreTime);
  return listed.sort((a, b) => byScore(a, b) || (round ? byStrength(a, b) : 0));
}

function byStrength(a: ScoreInfo, b: ScoreInfo): number {
  const { aryGroup, aryLastGroup } = DynastyLogic.inst.m_data;
  const legions = aryGroup.length ? aryGroup.flat() : aryLastGroup;
  const [first, other] = [a, b].map(({ factionUid }) => legions.find((legion) => legion.factionUid === factionUid));
  if (!first || !other) return 0;
  return other.baseCity - first.baseCity || other.basePower - first.basePower;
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
