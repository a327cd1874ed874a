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

/** Points of players by faction and uid, and the totals of factions. */
export const ScoreInfoMap = new Map<number, ByPlayer>();
export const FactionScoreInfoMap = new Map<number, ScoreInfo>();
/** The same of earlier wars, by round from 0. Rounds without the player's faction are left out. */
export const ScoreHisArr: Map<number, ByPlayer>[] = [];
export const FactionScoreHisArr: Map<number, ScoreInfo>[] = [];
export const own = { score: null as ScoreInfo | null };

const GROUPS = [1, 2];

export const factionScore = (factionUid: number, totals = FactionScoreInfoMap): ScoreInfo =>
  storeOf(totals, factionUid, () => Object.assign(new ScoreInfo(), { factionUid }));

function sumUp(factionUid: number, players: ByPlayer, totals: Map<number, ScoreInfo>): void {
  const total = factionScore(factionUid, totals);
  total.clearData();
  for (const row of players.values()) total.add(row);
}

/** In a season also servers without any points are listed. */
function addServers(totals: Map<number, ScoreInfo>, groupId = 0): void {
  if (!CrossServerLogic.inst.isCrossService()) return;
  for (const server of Object.keys(CrossServerLogic.inst.mapServerInfo).map(Number))
    if (!totals.has(server)) factionScore(server, totals).groupId = groupId;
}

export function setScoreInfo({ playerScoreInfo }: { playerScoreInfo: readonly Row[] }): void {
  const named = new Set<number>();
  for (const wire of playerScoreInfo) {
    const row = new ScoreInfo(wire);
    storeOf(ScoreInfoMap, row.factionUid, () => new Map()).set(row.playerUid, row);
    if (row.factionUid > 0) named.add(row.factionUid);
    if (row.playerUid === CharData.playerUid) own.score = row;
  }
  for (const faction of named) sumUp(faction, ScoreInfoMap.get(faction)!, FactionScoreInfoMap);
  addServers(FactionScoreInfoMap);
}

export function setScoreHis(
  { scoreData }: Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>,
  variant = shownVariant(),
): void {
  ScoreHisArr.length = FactionScoreHisArr.length = 0;
  const mine = MyFactionUid(variant);
  for (const [round, { groupData }] of Object.entries(scoreData)) {
    const group = Object.values(groupData).find(({ scoreData: rows }) =>
      rows.some(({ factionUid }) => factionUid === mine),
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

/** Totals by rank: of now, or of an earlier round. */
export function getFactionScoreInfoArr(variant = -1, round = 0, all = false): ScoreInfo[] {
  const map = variant < 0 ? shownVariant() : variant;
  const totals = round ? FactionScoreHisArr[round - 1] : FactionScoreInfoMap;
  const listed = [...(totals?.values() ?? [])].filter(
    ({ groupId }) => all || groupId === map || (round > 0 && GROUPS.includes(groupId)),
  );
  const byScore = (a: ScoreInfo, b: ScoreInfo) => b.ownScore - a.ownScore;
  if (familyOf(map) === Family.FOUR_SERVERS) return listed.sort((a, b) => byScore(a, b) || a.scoreTime - b.scoreTime);
  return listed.sort((a, b) => byScore(a, b) || (round ? byStrength(a, b) : 0));
}

function byStrength(a: ScoreInfo, b: ScoreInfo): number {
  const { aryGroup, aryLastGroup } = DynastyLogic.inst.m_data;
  const legions = aryGroup.length ? aryGroup.flat() : aryLastGroup;
  const [one, other] = [a, b].map(({ factionUid }) => legions.find((legion) => legion.factionUid === factionUid));
  if (!one || !other) return 0;
  return other.baseCity - one.baseCity || other.basePower - one.basePower;
}

/** Players of one group by rank, of now or of an earlier round. */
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
  own.score = null;
}
