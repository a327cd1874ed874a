/*
 * Each send function hands a message to `Requests`, and the recv function below it turns the reply
 * into an event, a reward display or new contents of `EquipData`.
 */
import { prompt } from '../core/prompt';
import { Text } from '../core/texts';
import { BagData } from './BagData';
import { EquipData } from './EquipData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { Proto, type Reply } from '../proto/Proto';
import { Requests } from '../core/Requests';
import { showRewards } from '../ui/widgets/showRewards';

// Requests that take off and dismantle equipment, and load the suits, with their replies.

const { API } = Proto;

export function sendUninstallEquipmentReq(equipUid: number, suitId: number): void {
  Requests.send(API.ProtoSmithy_UninstallEquipmentReq, { equipUid, suitId }, { once: true });
}

export function recvUninstallEquipment({ equipUid }: Reply<'ProtoSmithy_UninstallEquipmentReq'>): void {
  // The id of the request doubles as the name of the event. Listeners get the uid of the piece,
  // but not its suit.
  GameEventManager.eventMsg(API.ProtoSmithy_UninstallEquipmentReq, equipUid);
}

export function sendDecomposeEquipmentReq(equipUid: number): void {
  const piece = BagData.inst.getItemInfo(equipUid);
  // A uid that the bag doesn't know is refused like a worn piece, so no request goes out for
  // either.
  if (!piece || piece.isWear) prompt(Text.STILL_WORN);
  else Requests.send(API.ProtoSmithy_DecomposeEquipmentReq, { equipUid }, { once: true });
}

export function recvDecomposeEquipmentResp({ material }: Reply<'ProtoSmithy_DecomposeEquipmentReq'>): void {
  showRewards(material.map(({ itemId, num }) => `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num}`));
}

export function sendSmithyGetQuickSaveEquipReq(): void {
  // Emptied before the request goes out, so that no ids from an earlier load remain while the
  // reply is awaited.
  EquipData.inst.openSuitId = [];
  Requests.send(API.ProtoSmithy_SmithyGetQuickSaveEquipReq);
}

export function recvEquipmentInfo(reply: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
  EquipData.inst.init(reply);
}
