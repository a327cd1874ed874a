/*
 * Sends the requests to set, take out or upgrade a gem, and passes their outcomes on as events, so
 * that the senders need no reference to the windows that redraw.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

const { API } = Proto;

export function sendSmithySetStone(suitId: number, stoneid: number): void {
  Requests.send(API.ProtoSmithy_SmithySetStoneReq, { suitId, stoneid }, { once: true });
}

export function recvSmithySetStone(): void {
  // The event carries the code of the request, the kind of code that windows pass to `onMsg`.
  GameEventManager.eventMsg(API.ProtoSmithy_SmithySetStoneReq);
}

export function sendSmithyTakeStone(suitId: number, stoneid: number): void {
  Requests.send(API.ProtoSmithy_SmithyTakeStoneReq, { suitId, stoneid }, { once: true });
}

export function recvSmithyTakeStone(): void {
  GameEventManager.eventMsg(API.ProtoSmithy_SmithyTakeStoneReq);
}

/** Upgrades a gem in its socket by one level. */
export function sendSmithyStoneEquipReq(suitId: number, stoneid: number): void {
  Requests.send(API.ProtoSmithy_SmithyStoneEquipReq, { suitId, stoneid }, { once: true });
}

export function recvSmithyStoneEquipResp(): void {
  // Without a reward text, `combined` in `SmithyGem` shows no new gems and only updates its
  // selection and list.
  GameEventManager.event(GameEventType.SMITHY_STONECOMBINE_SUCCESS);
}
