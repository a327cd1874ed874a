import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { PalaceData } from './PalaceData';

// Requests about the court's log and the respects that players pay to the king each day, and their replies.
// `PalaceData` keeps both.

const { API } = Proto;
const E = GameEventType;

export function sendGetWorship(): void {
  Requests.send(API.ProtoMinister_MinisterGetWorshipReq, {});
}

export function recvGetWorship(reply: Reply<'ProtoMinister_MinisterGetWorshipReq'>): void {
  PalaceData.inst.setPalaceInfo(reply);
  GameEventManager.eventMsg(API.ProtoMinister_MinisterGetWorshipReq, reply);
  GameEventManager.event(E.PALACE_VISIT_COMMAND_UPDATE);
  GameEventManager.event(E.PALACE_VISIT_GT_POP);
}

export function sendGetHistory(): void {
  Requests.send(API.ProtoMinister_MinisterGetHistoryReq, {}, { once: true });
}

export function recvGetHistory(reply: Reply<'ProtoMinister_MinisterGetHistoryReq'>): void {
  GameEventManager.eventMsg(API.ProtoMinister_MinisterGetHistoryReq, reply);
}

export function sendWorship(): void {
  Requests.send(API.ProtoMinister_MinisterWorshipReq, {}, { once: true });
}

/** The player has paid his respects to the king: shows his rewards. */
export function recvWorship(reply: Reply<'ProtoMinister_MinisterWorshipReq'>): void {
  showRewards(reply.rewards);
  const { inst } = PalaceData;
  inst.IsFlag = true;
  inst.Times = reply.times;
  inst.FlagDesc.unshift(CharData.charName);
  GameEventManager.eventMsg(API.ProtoMinister_MinisterWorshipReq, reply);
}
