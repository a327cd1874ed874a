import { DAY } from '../../core/day';
import { GameEventManager } from '../../core/GameEventManager';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CollectionClass } from '../elements/CollectionClass';
import { cellKey, type Point } from '../grid';
import { ResouMapData } from '../ResouMapData';

// Requests and replies for the search for elements, for bookmarks, and for the event log

const { API } = Proto;
const NOTHING_FOUND_TEXT = 800283;

/** Returns the handler of a reply with message code `code` that contains the list of bookmarks. */
function storeBookmarks(code: number) {
  return (reply: Reply<'ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq'>): void => {
    ResouMapData.CollectionData = reply.collectionInfo.map((record) => new CollectionClass().init(record, 0));
    GameEventManager.eventMsg(code, reply);
  };
}

/**
 * Searches for an element. `resourceType`: `ElementType.MONSTER`, or the item that a resource contains. `requestNum`: 1
 * finds the nearest element, 2 the second nearest, and so on. `heroUids`: the march from which distances are measured;
 * '' for the player's start area.
 */
export function sendExploreQinHuangTreasure(
  resourceType: number,
  resourceLv: number,
  requestNum: number,
  heroUids = '',
): void {
  Requests.send(
    API.ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq,
    { resourceType, resourceLv, requestNum, ownHeroIdsStr: heroUids },
    { once: true },
  );
}

/** Shows the found element. If the search has found none, tells the player when new elements appear. */
export function recvExploreQinHuangTreasure(
  reply: Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>,
): void {
  const isFound = !!reply.endCoordinateInfo;
  const now = CharData.time;
  if (isFound) GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq, reply);
  else prompt(NOTHING_FOUND_TEXT, TimeUtil.numberToTime(nextRefill(now) - now));
}

/** Server time in seconds at which new elements appear on the treasure map. `FIELD_REFILLS` lists the hours. */
function nextRefill(now: number): number {
  const refillHours = TemplateReader.getGameConfig(Setting.FIELD_REFILLS).split(',').map(Number);
  const nextHour = refillHours.find((hour) => hour > TimeUtil.getTimeHours(now));
  if (nextHour) return TimeUtil.getAppointTime(now, nextHour);
  const midnight = TimeUtil.getAppointTime(now, 0);
  return midnight < now ? midnight + DAY : midnight;
}

export function sendQueryCollectionInfo(): void {
  Requests.send(API.ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq);
}

export function sendCollection({ x, y }: Point): void {
  const coordinateInfo = { X: x, Y: y };
  Requests.send(API.ProtoQinHuangTreasure_TreasureCollectionReq, { coordinateInfo }, { once: cellKey(x, y) });
}

export function sendDeleteCollectionInfo({ x, y }: Point): void {
  const coordinateInfo = { X: x, Y: y };
  Requests.send(API.ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq, { coordinateInfo }, { once: cellKey(x, y) });
}

/** Each of these three replies contains the complete list of bookmarks. */
export const recvCollection = storeBookmarks(API.ProtoQinHuangTreasure_TreasureCollectionReq);
export const recvDeleteCollectionInfo = storeBookmarks(API.ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq);
export const recvQueryCollectionInfo = storeBookmarks(API.ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq);

export function sendEventLog(): void {
  Requests.send(API.ProtoQinHuangTreasure_TreasureGetEventLogReq);
}

export function recvEventLog(reply: Reply<'ProtoQinHuangTreasure_TreasureGetEventLogReq'>): void {
  ResouMapData.EventLog = [...reply.eventLog];
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetEventLogReq, reply);
}
