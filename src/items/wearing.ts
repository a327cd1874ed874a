import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { leftButtonAnswer } from '../core/leftButtonAnswer';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { EquipData } from './EquipData';
import { setOf } from './equipRules';
import { MessageBoxKind } from '../core/MessageBoxKind';

const { API } = Proto;
const WEAR_SET_TOO_TEXT = 4001056;
const SET_WORN_ELSEWHERE_TEXT = 4001075;
const WHOLE_SET_TEXT = 4001076;
const RATING_OCCASION = 2;

/** Milliseconds between putting on the first piece in the tutorial and asking the player to rate the game. */
const RATING_DELAY_MS = 800;

/**
 * Unique ids of the pieces to put on: `piece` has only the selected one, `set` also those of the same set for other
 * places.
 */
const chosen: { piece: number[]; set: number[] } = { piece: [], set: [] };

export function wornEquip(item: BagItem): void {
  const equips = EquipData.inst;
  const suit = equips.m_curSelectSuitId;
  if (!equips.isOpenBySuitId(suit, true)) return;
  chosen.piece = [item.uid];
  chosen.set = [item.uid, ...companions(item, suit)];
  if (SysGameConfig.GUIDE_ONGOING) {
    onClickAuto(false);
    return;
  }
  const set = setOf(item.itemID);
  const shared = getOtherSuitSame(set);
  const hasCompanions = chosen.set.length > 1;
  if (!hasCompanions && !shared) {
    onClickAuto(false);
    return;
  }
  const name = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
  const text = (id: TextId) => TemplateReader.getLanguageById(id, [name]);
  const send = (all: boolean) => Callback.of(null, onClickAuto, [all]);
  const question =
    hasCompanions && shared
      ? {
          state: MessageBoxKind.HIDEABLE_QUESTION,
          content: text(SET_WORN_ELSEWHERE_TEXT),
          okHandler: Callback.of(null, onClickAuto),
          noLongerStr: text(WHOLE_SET_TEXT),
          IsParameters: true,
        }
      : hasCompanions
        ? { content: text(WEAR_SET_TOO_TEXT), okHandler: send(true), ...leftButtonAnswer(Text.NO, send(false)) }
        : { content: text(SET_WORN_ELSEWHERE_TEXT), okHandler: send(false) };
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, question);
}

/** Whether a piece of this set is worn in another unlocked suit. */
export function getOtherSuitSame(set: number): boolean {
  const equips = EquipData.inst;
  return equips.suitIds.some(
    (suit) =>
      suit !== equips.m_curSelectSuitId &&
      equips.isOpenBySuitId(suit) &&
      equips.wornPieces(suit).some((piece) => setOf(piece.itemID) === set),
  );
}

export function onClickAuto(all: boolean): void {
  if (sendQuickSaveEquipReq(all ? chosen.set : chosen.piece)) EquipData.inst.lastEquip = chosen.piece;
}

/** Puts on pieces. Returns false if an earlier request has no reply yet. */
export function sendQuickSaveEquipReq(uids: number[], operation = 1): boolean {
  const suitId = EquipData.inst.m_curSelectSuitId;
  return Requests.send(
    API.ProtoSmithy_SmithyQuickSaveEquipReq,
    { suitId, equipId: uids, operation },
    { once: true, context: suitId, guide: currentGuideStep() },
  );
}

export function recvEquipUpdate(): void {
  const equips = EquipData.inst;
  // Use the suit of the request: the window may show another suit by now, or may be closed.
  const suit = Number(Requests.answered ?? equips.m_curSelectSuitId);
  GameEventManager.eventMsg(API.ProtoSmithy_SmithyQuickSaveEquipReq);
  for (const uid of equips.lastEquip) {
    const piece = BagData.inst.getItemInfo(uid);
    if (piece) equips.setRedPIgnored(suit, Number(piece.temItem?.funid));
  }
  equips.lastEquip = [];
  if (!SysGameConfig.GUIDE_ONGOING) return;
  GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  timer.once(RATING_DELAY_MS, chosen, openPanel, [PanelManageIdx.COMMON_WELL_COMMENT, { tab: RATING_OCCASION }]);
}

export function sendUninstallEquipmentReq(equipUid: number, suitId: number): void {
  Requests.send(API.ProtoSmithy_UninstallEquipmentReq, { equipUid, suitId }, { once: true });
}

export function recvUninstallEquipment({ equipUid }: Reply<'ProtoSmithy_UninstallEquipmentReq'>): void {
  GameEventManager.eventMsg(API.ProtoSmithy_UninstallEquipmentReq, equipUid);
}

export function sendDecomposeEquipmentReq(equipUid: number): void {
  const piece = BagData.inst.getItemInfo(equipUid);
  if (!piece || piece.isWear) prompt(Text.STILL_WORN);
  else Requests.send(API.ProtoSmithy_DecomposeEquipmentReq, { equipUid }, { once: true });
}

export function recvDecomposeEquipmentResp({ material }: Reply<'ProtoSmithy_DecomposeEquipmentReq'>): void {
  showRewards(material.map(({ itemId, num }) => `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num}`));
}

export function sendSmithyGetQuickSaveEquipReq(): void {
  EquipData.inst.openSuitId = [];
  Requests.send(API.ProtoSmithy_SmithyGetQuickSaveEquipReq);
}

export function recvEquipmentInfo(reply: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
  EquipData.inst.init(reply);
}

/** For each other place of the suit, the best piece of the same set, unless an equally good one is worn there. */
function companions(item: BagItem, suit: number): number[] {
  const set = setOf(item.itemID);
  const byPlace = BagData.inst.getEquipMapByPos();
  const uids: number[] = [];
  for (let place = 1; place <= GameDataConfig.LORD_EQUIPPOSITION_COUNT; place++) {
    if (place === Number(item.temItem?.funid)) continue;
    const [best] = (byPlace[place] ?? [])
      .filter((other) => setOf(other.itemID) === set)
      .sort((a, b) => b.itemID - a.itemID);
    const worn = EquipData.inst.getCurSuitEquip(suit, place);
    if (best && !(worn && setOf(worn.itemID) === set && worn.itemID >= best.itemID)) uids.push(best.uid);
  }
  return uids;
}
