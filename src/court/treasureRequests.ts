/*
 * Sends the requests about the king's treasure and takes in the replies. A reply that changes
 * stored data is written to `PalaceData.inst` before an event is raised, so listeners that read
 * the store find the new values. Changes to the treasures on the map raise
 * `PALACE_TREASURE_UPDATA` without data; the other replies are passed on whole, under the API
 * entry of their request. The one piece of state here is a flag that links the request for the
 * map's treasures to its reply.
 */
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { Proto, type Reply } from '../proto/Proto';
import { KINGS_TREASURE } from './BaseTreasureClass';
import { PalaceData } from './PalaceData';

// Requests about the treasures on the field map, and their replies. The king searches for a good treasure, moves its
// area and opens it. `PalaceData` keeps the treasures.

const { API } = Proto;
const E = GameEventType;

/**
 * True while the client waits for treasures that it has requested. Their reply redraws the field map only if that map
 * is open; an update without a request always redraws it.
 */
let isRequested = false;

/** Called when the player logs out. */
export const forgetRequest = (): void => void (isRequested = false);

/**
 * Sets a flag, not a counter: if two of these requests are under way, the first reply clears it
 * and the second counts as an unrequested update.
 */
export function sendGetBaseFactionKingTreasureInfo(): void {
  Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq);
  isRequested = true;
}

/** Stores the treasures on the field map, and redraws their areas there. */
export function recvGetBaseFactionKingTreasureInfo(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq'>,
): void {
  PalaceData.inst.setBaseFactionKingTreasureInfo(reply);
  const isMapOpen = ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  // With the map closed, a requested reply gives `false || !true` and skips the redraw, while an
  // unrequested one gives `false || !false` and redraws. The flag must therefore be read before
  // the next line resets it.
  if (isMapOpen || !isRequested) redrawArea();
  isRequested = false;
  GameEventManager.event(E.PALACE_TREASURE_UPDATA);
}

/**
 * Leaves `isRequested` alone, so a reply still awaited is handled as a requested one afterwards.
 */
export function recvTreasureActivityEndInfo(): void {
  PalaceData.inst.PalaceEnd();
  redrawArea();
  GameEventManager.event(E.PALACE_TREASURE_UPDATA);
}

/**
 * Checks that the map feature is open for use, not that its scene is showing. If it isn't, nothing
 * is sent, but the callers still raise their event.
 */
function redrawArea(): void {
  if (FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP))
    ManageBasis.classes.ResouMapLogic.sendRefreshAreaQinHuangTreasureMap();
}

export function sendGetFactionKingTreasureInfo(): void {
  Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq, {}, { once: true });
}

export function recvGetFactionKingTreasureInfo(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq'>,
): void {
  PalaceData.inst.setFactionKingTreasureInfo(reply);
  GameEventManager.eventMsg(API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq, reply);
}

export function sendRefreshTreasureQuality(): void {
  Requests.send(
    API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq,
    { refreshType: 0 },
    { once: true, freeAtFirst: true },
  );
}

/**
 * Changes the stored treasure in place. Without an entry for `KINGS_TREASURE` the new id isn't
 * stored, yet the count is updated and listeners still get the whole reply.
 */
export function recvRefreshTreasureQuality(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq'>,
): void {
  const ownTreasure = PalaceData.inst.TreasureInfoMap.get(KINGS_TREASURE);
  if (ownTreasure) ownTreasure.treasureId = reply.treasureId;
  PalaceData.inst.TQualityRefreshNum = reply.refreshTreasureNum;
  GameEventManager.eventMsg(API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq, reply);
}

export function sendeRefreshTreasureArea(): void {
  Requests.send(
    API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq,
    {},
    { once: true, freeAtFirst: true },
  );
}

export function recveRefreshTreasureArea(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq'>,
): void {
  PalaceData.inst.setTreasureArea(reply);
  GameEventManager.eventMsg(API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq, reply);
}

export function sendeOpenFactionKingTreasure(): void {
  Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq, {}, { once: true });
}

/**
 * Stores nothing: the result reaches only those who are listening when the reply arrives.
 */
export function recveOpenFactionKingTreasure(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq'>,
): void {
  GameEventManager.eventMsg(API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq, reply);
}

export function sendeGetFactionKingTreasureEventLog(): void {
  Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq, {}, { once: true });
}

/**
 * Replaces the stored log as a whole, so entries of an earlier reply don't pile up.
 */
export function recveGetFactionKingTreasureEventLog(
  reply: Reply<'ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq'>,
): void {
  PalaceData.inst.treasureLog = reply.treasureSeasonEventLog;
  GameEventManager.eventMsg(API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq, reply);
}
