import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { leftButtonAnswer } from '../core/leftButtonAnswer';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { EquipData } from './EquipData';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { setOf } from './setBonuses';

// Putting on equipment, with its requests and replies. `wornEquip` puts on a piece from the bag. Pieces belong to sets,
// so the player may be asked whether to wear the other pieces of the same set too. `onClickAuto` sends the request, and
// `recvEquipUpdate` is called when the pieces are put on.

const { API } = Proto;
const WEAR_SET_TOO_TEXT = 4001056;
const SET_WORN_ELSEWHERE_TEXT = 4001075;
const WHOLE_SET_TEXT = 4001076;
const RATING_OCCASION = 2;

/** Milliseconds between putting on the first piece in the tutorial and asking the player to rate the game. */
const RATING_DELAY_MS = 800;

/**
 * Unique ids of the pieces to put on: `piece` has only the selected one, `wholeSet` also those of the same set for
 * other places. `wornEquip` sets them, and `onClickAuto` sends one of the lists, perhaps after a question to the player.
 */
const chosen: { piece: number[]; wholeSet: number[] } = { piece: [], wholeSet: [] };

/**
 * Puts on a piece of equipment from the bag. The player is asked before if he has other pieces of the same set, or if
 * another suit wears some of them. The tutorial skips these questions.
 */
export function wornEquip(item: BagItem): void {
  const suit = EquipData.inst.m_curSelectSuitId;
  if (!EquipData.inst.isOpenBySuitId(suit, true)) return;
  chosen.piece = [item.uid];
  chosen.wholeSet = [item.uid, ...companions(item, suit)];
  const question = SysGameConfig.GUIDE_ONGOING ? null : questionAbout(setOf(item.itemID));
  if (question) openPanel(PanelManageIdx.COMMON_MESSAGEBOX, question);
  else onClickAuto(false);
}

/**
 * Unique ids of the best pieces of the same set, one for each other place of the suit. Leaves out places where an
 * equally good piece of the set is worn.
 */
function companions(item: BagItem, suit: number): number[] {
  const set = setOf(item.itemID);
  const isOfSet = (piece: BagItem) => setOf(piece.itemID) === set;
  const piecesByPlace = BagData.inst.getEquipMapByPos();
  const uids: number[] = [];
  for (let place = 1; place <= GameDataConfig.LORD_EQUIPPOSITION_COUNT; place++) {
    if (place === Number(item.temItem?.funid)) continue;
    // The ids of the pieces of a set for the same place rise with the quality.
    const [best] = (piecesByPlace[place] ?? []).filter(isOfSet).sort((a, b) => b.itemID - a.itemID);
    if (!best) continue;
    const worn = EquipData.inst.getCurSuitEquip(suit, place);
    const isWornAsGood = !!worn && isOfSet(worn) && worn.itemID >= best.itemID;
    if (!isWornAsGood) uids.push(best.uid);
  }
  return uids;
}

/**
 * The message box before the chosen piece of this set is put on: whether to take it from another suit, whether to wear
 * the whole set, or both questions in one box. Null if there is nothing to ask.
 */
function questionAbout(set: number) {
  const isWornElsewhere = getOtherSuitSame(set);
  const hasOtherPieces = chosen.wholeSet.length > 1;
  const setName = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
  const textAboutSet = (id: TextId) => TemplateReader.getLanguageById(id, [setName]);

  if (!isWornElsewhere && !hasOtherPieces) return null;
  if (!isWornElsewhere)
    return {
      content: textAboutSet(WEAR_SET_TOO_TEXT),
      okHandler: Callback.of(null, onClickAuto, [true]),
      ...leftButtonAnswer(Text.NO, Callback.of(null, onClickAuto, [false])),
    };
  if (!hasOtherPieces)
    return { content: textAboutSet(SET_WORN_ELSEWHERE_TEXT), okHandler: Callback.of(null, onClickAuto, [false]) };
  return {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    content: textAboutSet(SET_WORN_ELSEWHERE_TEXT),
    // The player can tick a box for the whole set. `onClickAuto` receives whether he has done so.
    noLongerStr: textAboutSet(WHOLE_SET_TEXT),
    IsParameters: true,
    okHandler: Callback.of(null, onClickAuto),
  };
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

/**
 * Puts on the chosen piece or, with `wholeSet`, also the others of its set. `wholeSet` is the player's answer in the
 * message box of `questionAbout`. Without a question, only the chosen piece is put on.
 */
export function onClickAuto(wholeSet: boolean): void {
  if (sendQuickSaveEquipReq(wholeSet ? chosen.wholeSet : chosen.piece)) EquipData.inst.lastEquip = chosen.piece;
}

/** Requests to put on pieces. Returns false if an earlier request has no reply yet, or if there is no connection. */
export function sendQuickSaveEquipReq(uids: number[], operation = 1): boolean {
  const suitId = EquipData.inst.m_curSelectSuitId;
  return Requests.send(
    API.ProtoSmithy_SmithyQuickSaveEquipReq,
    { suitId, equipId: uids, operation },
    { once: true, context: suitId, guide: currentGuideStep() },
  );
}

/** The pieces are put on. In the tutorial, this ends the step, and soon the player is asked to rate the game. */
export function recvEquipUpdate(): void {
  const equips = EquipData.inst;
  // Use the suit of the request: the window may show another suit by now, or may be closed.
  const suit = Number(Requests.answered ?? equips.m_curSelectSuitId);
  GameEventManager.eventMsg(API.ProtoSmithy_SmithyQuickSaveEquipReq);

  // The player has chosen these pieces, so better ones in his bag for the same places cause no red dot from now on.
  for (const uid of equips.lastEquip) {
    const piece = BagData.inst.getItemInfo(uid);
    if (piece) equips.setRedPIgnored(suit, Number(piece.temItem?.funid));
  }
  equips.lastEquip = [];

  if (!SysGameConfig.GUIDE_ONGOING) return;
  GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
  // A timer belongs to an object. This file has no class, so `chosen` takes this role.
  const timerOwner = chosen;
  timer.once(RATING_DELAY_MS, timerOwner, openPanel, [PanelManageIdx.COMMON_WELL_COMMENT, { tab: RATING_OCCASION }]);
}
