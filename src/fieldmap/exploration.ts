/*
 * Sends the requests for exploring, bookmarks and the event log, and handles their replies.
 * Replies about bookmarks and the log first replace the data in `ResouMapData` and then raise an
 * event under the code of their request, so listeners already find the new data there. An
 * exploration reply is either passed on as an event or answered with a prompt.
 */
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { CollectionClass } from './CollectionClass';
import { cellKey, type Point } from './grid';
import { ResouMapData } from './ResouMapData';

// Requests and replies for the search for elements, for bookmarks, and for the event log

const { API } = Proto;
const NOTHING_FOUND_TEXT = 800283;

/**
 * Builds the reply handler for one request code. The handlers differ only in the event they raise.
 */
function storeBookmarks(code: number) {
  return (reply: Reply<'ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq'>): void => {
    ResouMapData.CollectionData = reply.collectionInfo.map((record) => new CollectionClass().init(record, 0));
    GameEventManager.eventMsg(code, reply);
  };
}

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

/**
 * A reply with a coordinate is a find and goes to the listeners. Without one, the player is told
 * how long it takes until the next refill.
 */
export function recvExploreQinHuangTreasure(
  reply: Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>,
): void {
  if (reply.endCoordinateInfo) {
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq, reply);
    return;
  }
  const { time } = CharData;
  const hours = TemplateReader.getGameConfig(Setting.FIELD_REFILLS).split(',').map(Number);
  // Takes the first later hour in the list's order, so the hours must be ascending. With 8,12,20
  // at 13:30, this gives 20 and the prompt shows 6.5 hours. At 21:00 no hour is left, and the
  // countdown runs to the coming midnight instead.
  const nextHour = hours.find((hour) => hour > TimeUtil.getTimeHours(time));
  const midnight = TimeUtil.getAppointTime(time, 0);
  const refill = nextHour ? TimeUtil.getAppointTime(time, nextHour) : midnight < time ? midnight + DAY : midnight;
  prompt(NOTHING_FOUND_TEXT, TimeUtil.numberToTime(refill - time));
}

export function sendQueryCollectionInfo(): void {
  Requests.send(API.ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq);
}

export function sendCollection({ x, y }: Point): void {
  const coordinateInfo = { X: x, Y: y };
  // The key is the cell, so requests for different cells are told apart.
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
  // Stores a copy, so the log does not share its array with the reply that listeners receive.
  ResouMapData.EventLog = [...reply.eventLog];
  GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetEventLogReq, reply);
}
