import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { clearAmbushAreas } from '../ambushAreas';
import { FloatingText } from '../FloatingText';
import type { MarchRecord } from './MarchingClass';
import { REQUEST_CODES, sendForFamily } from '../requests';
import { ResouMapData } from '../ResouMapData';
import { BOSS_KEY, FIGHT_WON, FightKind, MarchStatus } from '../rules';
import { field, shownVariant } from '../shownMap';
import { Family, shownFamily } from '../sides';
import { resumeAfterBattle } from './resumeAfterBattle';

// Messages about marches, the teams of heroes on the field maps. The map first requests the list of all marches. After
// that, the server pushes each change, which `recvReturnMarchRouteStatus` receives: it stores the marches, and shows
// what they have won and the results of their battles. Pushes that arrive before the list wait in
// `ResouMapLogic.MRInfoArr`, because the list would overwrite them.

const { API } = Proto;
/** `ResouMapLogic` imports this file, so this file cannot import the class. */
const logic = () => ManageBasis.classes.ResouMapLogic;

export type ChangedMarches = Pick<
  Reply<'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq'>,
  'marchRouteInfos' | 'factionKingAreaIndex'
>;

/** Requests all marches on the displayed map. */
export function sendGetAllMarchRouteInfo(): void {
  const family = shownFamily();
  // Only the war of four servers needs the number of the map. In the king war, the server knows on which map the player's
  // side fights.
  const factionKingAreaIndex = family === Family.FOUR_SERVERS ? shownVariant() : 1;
  const body = family === Family.TREASURE ? null : { factionKingAreaIndex };
  const isSent = sendForFamily(REQUEST_CODES.marches, body, { context: { variant: shownVariant() } });
  // Until the reply arrives, changes of marches must wait.
  logic().IsGetAllMRInfo = logic().IsGetAllInfo = isSent;
}

/** Replaces all known marches of a map, and follows the march that the player has asked for meanwhile. */
export function recvGetAllMarchRouteInfo(reply: { marchRouteInfos: readonly MarchRecord[] }): void {
  // `setMarchingData` adds the areas of all ambushes again.
  clearAmbushAreas();
  // The player may have left the map for which the list was requested.
  const request = Requests.answered as { variant: number } | undefined;
  const variant = request?.variant ?? shownVariant();
  // While the map is still creating the figures of the marches, it does not draw them again.
  const mustDraw = !ResouMapData.IsCreateMatchingLoop;
  const areAllMarches = true;
  ResouMapData.setMarchingData(reply.marchRouteInfos, variant, mustDraw, areAllMarches);
  GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);

  field.map?.createMatching();
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq, reply);
  // `handleWaitingPushes` also ends the waiting for this list. While the client waits, `MapMarchingJump` below would
  // only store its march.
  handleWaitingPushes();
  const { GetAllInMRheroUids: marchToFollow } = logic();
  if (marchToFollow) field.map?.MapMarchingJump(marchToFollow);
}

/**
 * Handles the pushes that arrived between the request for all marches and its reply, in the order of their arrival. Also
 * called if the request has failed.
 */
export function handleWaitingPushes(): void {
  logic().IsGetAllMRInfo = logic().IsGetAllInfo = false;
  const waitingPushes = logic().MRInfoArr;
  logic().MRInfoArr = [];
  for (const push of waitingPushes) logic().recvReturnMarchRouteStatus(push);
}

export function sendTreasureGetPlayerMarchRouteInfo(): void {
  Requests.send(API.ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq);
}

export function recvGetPlayerMarchRouteInfo({
  marchRouteInfos,
}: Reply<'ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq'>): void {
  ResouMapData.setMarchingData(marchRouteInfos);
}

/** Receives marches that have changed: they have departed, reached a target, fought or ended. */
export function recvReturnMarchRouteStatus(push: ChangedMarches): void {
  // The list of all marches would overwrite these changes, so they are handled after it.
  const isListOnItsWay = logic().IsGetAllMRInfo;
  if (isListOnItsWay) {
    logic().MRInfoArr.push(push);
    return;
  }
  const { marchRouteInfos: records, factionKingAreaIndex: variant } = push;
  const isBossOnMap = () => !!ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);
  const wasBossOnMap = isBossOnMap();
  ResouMapData.setMarchingData(records, variant);
  if (!wasBossOnMap && isBossOnMap()) GameEventManager.event(GameEventType.RMAP_BOSS_APPEARS_ANI);
  // The server sends the fights after which marches continue in separate messages.
  if (records.length === 1) resumeAfterBattle(records[0], variant);
  if (variant === shownVariant()) for (const record of records) showNotices(record);
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq, push);
}

/** Shows above a march what it has won and the result of its battle, and marks the plot that it has taken. */
function showNotices(record: MarchRecord): void {
  const { heroUidStr, factionKingAchieveItemStr: wonItems, battleType: kinds, battleResoult: results } = record;
  if (wonItems) GameEventManager.event(GameEventType.RMAP_SHOW_ITEM, [heroUidStr]);
  const hasFought = record.marchingStatus === MarchStatus.FIGHTS && results.length > 0;
  if (!hasFought) return;
  GameEventManager.event(GameEventType.RMAP_SHOW_FLOATING_TEXT, [heroUidStr, FloatingText.RESULT]);
  // Each index of `kinds` and `results` is one fight.
  const hasTakenPlot = kinds[0] === FightKind.PLOT && results[0] === FIGHT_WON;
  const cell = record.destinationInfo?.destinationCoordinateInfo;
  if (hasTakenPlot && cell) GameEventManager.event(GameEventType.RMAP_OCCUPIED_BOX_SHOW_ANI, [cell.X, cell.Y]);
}

export function recvKillMarchNum(reply: Messages['ProtoQinHuangTreasure.TreasureKillMarchNumResp']): void {
  ResouMapData.setMarchingKillNum(reply);
}
