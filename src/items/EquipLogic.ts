/*
 * Turns the player's choices about equipment, gems and levels into requests, and the answers into
 * changes of EquipData, events and floating texts. Wearing is the longest path: `wornEquip`
 * gathers the uids, may put a question first, and `onClickAuto` sends them; `recvEquipUpdate` then
 * finishes for the suit that went along with the request. The uids wait in the instance's two
 * lists while the question is open. The receivers of level answers work out the gains before they
 * write the new levels, because EquipData holds just one state of a suit.
 */
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Proto, type Reply, type Request } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { showRewards } from '../ui/widgets/showRewards';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { EquipData } from './EquipData';
import { intensifyRowId, setOf } from './equipRules';
import { gainedLines } from './gainedLines';

const { API } = Proto;

/**
 * The name of the set is filled into this text and the next two.
 */
const WEAR_SET_TOO = 4001056;
const SET_WORN_ELSEWHERE = 4001075;
const WHOLE_SET = 4001076;
/** The tutorial's first piece is an occasion to ask for a rating. */
const RATING_AFTER = 800;
const RATING_OCCASION = 2;
/**
 * Selects the overload of `floatTips` for a single place. The body ignores the number and tells
 * the answers apart by `partId`.
 */
const ONE_PLACE = 1;

type WireSuit = Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>['quickEquip'][number];
type OnePlace = Reply<'ProtoSmithy_IntensifyOnePartReq'>;

/** Dresses the lord and strengthens what he wears: requests, answers and the questions before them. */
export class EquipLogic {
  /** Where the texts of a gain begin to rise; the window of the levels says it. */
  static IntenPos = { x: 0, y: 0 };

  /** The piece that was chosen, and the same with the pieces of its set for the other places. */
  private m_Equips: number[] = [];
  /**
   * Both lists are replaced at each choice and read again when the question is answered. The
   * chosen piece stands first here, so a length of 1 means that there is nothing else to put on.
   */
  private m_SameSuitEquips: number[] = [];

  static sendSmithyGetQuickSaveEquipReq(): void {
    EquipData.inst.openSuitId = [];
    Requests.send(API.ProtoSmithy_SmithyGetQuickSaveEquipReq);
  }

  static recvEquipmentInfo(reply: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
    EquipData.inst.init(reply);
  }

  // Wearing

  wornEquip(item: BagItem): void {
    const equips = EquipData.inst;
    const suit = equips.m_curSelectSuitId;
    // Suit 0, which means that none is selected, fails this check as well.
    if (!equips.isOpenBySuitId(suit, true)) return;
    this.m_Equips = [item.uid];
    this.m_SameSuitEquips = [item.uid, ...this.companions(item, suit)];
    // The tutorial gets no question and wears just the chosen piece. Its next step is triggered by
    // the answer in `recvEquipUpdate`.
    if (SysGameConfig.GUIDE_ONGOING) {
      this.onClickAuto(false);
      return;
    }
    const set = setOf(item.itemID);
    const shared = this.getOtherSuitSame(set);
    const more = this.m_SameSuitEquips.length > 1;
    if (!more && !shared) {
      this.onClickAuto(false);
      return;
    }
    const name = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
    const text = (id: TextId) => TemplateReader.getLanguageById(id, [name]);
    const send = (all: boolean) => Callback.of(this, this.onClickAuto, [all]);
    // If both reasons hold, one box covers them: no argument is bound to its handler, so `all` is
    // what the box passes. If only companions were found, OK sends the whole list and cancel just
    // the chosen piece. If another suit merely wears the set, OK sends the piece and there is no
    // handler for cancel.
    const question =
      more && shared
        ? {
            state: 0,
            content: text(SET_WORN_ELSEWHERE),
            okHandler: Callback.of(this, this.onClickAuto),
            noLongerStr: text(WHOLE_SET),
            IsParameters: true,
          }
        : more
          ? { content: text(WEAR_SET_TOO), okHandler: send(true), cancelHandler: send(false) }
          : { content: text(SET_WORN_ELSEWHERE), okHandler: send(false) };
    // The cross only closes the question.
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { ...question, closeHandler: Callback.of(null, () => undefined) });
  }

  /** For each other place the best piece of the same set, unless one as good is worn there. */
  private companions(item: BagItem, suit: number): number[] {
    const set = setOf(item.itemID);
    const byPlace = BagData.inst.getEquipMapByPos();
    const uids: number[] = [];
    for (let place = 1; place <= GameDataConfig.LORD_EQUIPPOSITION_COUNT; place++) {
      // The chosen piece takes this place, so a companion for it would compete with it in the same
      // request.
      if (place === Number(item.temItem?.funid)) continue;
      // The highest item id counts as the best. `filter` makes a new array, so sorting does not
      // disturb the bag's own order.
      const [best] = (byPlace[place] ?? [])
        .filter((other) => setOf(other.itemID) === set)
        .sort((a, b) => b.itemID - a.itemID);
      const worn = EquipData.inst.getCurSuitEquip(suit, place);
      // With 1204 as the best, a worn 1204 or 1205 of the same set stays, while a worn 1203 is
      // replaced. A piece of another set is replaced whatever its id.
      if (best && !(worn && setOf(worn.itemID) === set && worn.itemID >= best.itemID)) uids.push(best.uid);
    }
    return uids;
  }

  /** Whether another open suit wears a piece of the set. */
  getOtherSuitSame(set: number): boolean {
    const equips = EquipData.inst;
    return equips.suitIds.some(
      (suit) =>
        suit !== equips.m_curSelectSuitId &&
        equips.isOpenBySuitId(suit) &&
        equips.wornPieces(suit).some((piece) => setOf(piece.itemID) === set),
    );
  }

  onClickAuto(all: boolean): void {
    // `lastEquip` changes only if the request went out; otherwise it still belongs to the one
    // under way. It names the chosen piece alone, even when companions are sent with it.
    if (EquipLogic.sendQuickSaveEquipReq(all ? this.m_SameSuitEquips : this.m_Equips))
      EquipData.inst.lastEquip = this.m_Equips;
  }

  /** False while an earlier one is not answered. */
  static sendQuickSaveEquipReq(uids: number[], operation = 1): boolean {
    const suitId = EquipData.inst.m_curSelectSuitId;
    // The suit travels as context because the answer is handled without a suit of its own:
    // `recvEquipUpdate` takes no reply and reads `Requests.answered`.
    return Requests.send(
      API.ProtoSmithy_SmithyQuickSaveEquipReq,
      { suitId, equipId: uids, operation },
      { once: true, context: suitId },
    );
  }

  static recvEquipUpdate(): void {
    const equips = EquipData.inst;
    // The window may show another suit by now, or none.
    const suit = Number(Requests.answered ?? equips.m_curSelectSuitId);
    GameEventManager.eventMsg(API.ProtoSmithy_SmithyQuickSaveEquipReq);
    // A uid that the bag no longer knows is skipped, since its place could not be told.
    for (const uid of equips.lastEquip) {
      const piece = BagData.inst.getItemInfo(uid);
      if (piece) equips.setRedPIgnored(suit, Number(piece.temItem?.funid));
    }
    // Emptied so that the next answer does not mark the same place again.
    equips.lastEquip = [];
    if (!SysGameConfig.GUIDE_ONGOING) return;
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    timer.once(RATING_AFTER, EquipLogic, openPanel, [PanelManageIdx.COMMON_WELL_COMMENT, { tab: RATING_OCCASION }]);
  }

  static sendUninstallEquipmentReq(equipUid: number, suitId: number): void {
    Requests.send(API.ProtoSmithy_UninstallEquipmentReq, { equipUid, suitId }, { once: true });
  }

  static recvUninstallEquipment({ equipUid }: Reply<'ProtoSmithy_UninstallEquipmentReq'>): void {
    GameEventManager.eventMsg(API.ProtoSmithy_UninstallEquipmentReq, equipUid);
  }

  static sendDecomposeEquipmentReq(equipUid: number): void {
    const piece = BagData.inst.getItemInfo(equipUid);
    // A uid that is not in the bag gets the same message as a worn piece, and no request goes out.
    if (!piece || piece.isWear) prompt(Text.STILL_WORN);
    else Requests.send(API.ProtoSmithy_DecomposeEquipmentReq, { equipUid }, { once: true });
  }

  static recvDecomposeEquipmentResp({ material }: Reply<'ProtoSmithy_DecomposeEquipmentReq'>): void {
    // Each material becomes type, id and number joined by colons: three of item 5001 end in
    // `5001:3`.
    showRewards(material.map(({ itemId, num }) => `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num}`));
  }

  // Gems

  static sendSmithySetStone(suitId: number, stoneid: number): void {
    Requests.send(API.ProtoSmithy_SmithySetStoneReq, { suitId, stoneid }, { once: true });
  }

  static recvSmithySetStone(): void {
    GameEventManager.eventMsg(API.ProtoSmithy_SmithySetStoneReq);
  }

  static sendSmithyTakeStone(suitId: number, stoneid: number): void {
    Requests.send(API.ProtoSmithy_SmithyTakeStoneReq, { suitId, stoneid }, { once: true });
  }

  static recvSmithyTakeStone(): void {
    GameEventManager.eventMsg(API.ProtoSmithy_SmithyTakeStoneReq);
  }

  /** Raises a gem by one level where it is set. */
  static sendSmithyStoneEquipReq(suitId: number, stoneid: number): void {
    Requests.send(API.ProtoSmithy_SmithyStoneEquipReq, { suitId, stoneid }, { once: true });
  }

  static recvSmithyStoneEquipResp(): void {
    GameEventManager.event(GameEventType.SMITHY_STONECOMBINE_SUCCESS);
  }

  // Levels

  static sendIntensifyOnePartReq({
    suitId,
    partId,
    count,
  }: Pick<Request<'ProtoSmithy_IntensifyOnePartReq'>, 'suitId' | 'partId' | 'count'>): void {
    Requests.send(API.ProtoSmithy_IntensifyOnePartReq, { suitId, partId, count }, { once: true });
  }

  static recvIntensifyOnePartResp(reply: OnePlace): void {
    const equips = EquipData.inst;
    const { suitId, partId, partLevel, resonanceLevel } = reply;
    // Must be read before `setIntensify` overwrites it; the gain sent below is the difference,
    // such as 15 - 12 = 3.
    const before = equips.getCurSuitIntensify(suitId, partId);
    EquipLogic.floatTips(ONE_PLACE, reply);
    equips.setIntensify(suitId, partId, partLevel, resonanceLevel);
    GameEventManager.eventMsg(API.ProtoSmithy_IntensifyOnePartReq);
    // A list with one entry, in the same shape that the answer for all places sends, so listeners
    // can treat both alike.
    GameEventManager.event(GameEventType.INTENSIFY_UPVALUE, [[{ PosId: partId, Value: partLevel - before }]]);
  }

  static sendIntensifyAllPartReq({ suitId }: { suitId: number }): void {
    Requests.send(API.ProtoSmithy_IntensifyAllPartReq, { suitId }, { once: true });
  }

  static recvIntensifyAllPartResp({ quickEquip }: Reply<'ProtoSmithy_IntensifyAllPartReq'>): void {
    // Without a suit in the answer nothing changes and no event is sent.
    if (!quickEquip) return;
    const equips = EquipData.inst;
    EquipLogic.floatTips(2, quickEquip);
    // Compared with the old levels, so this has to stand before `recoverEquip`. Places that did
    // not rise are left out.
    const risen = Object.entries(quickEquip.partInfo)
      .map(([place, level]) => ({
        PosId: Number(place),
        Value: Number(level) - equips.getCurSuitIntensify(quickEquip.suitId, Number(place)),
      }))
      .filter(({ Value }) => Value !== 0);
    // Replaces the whole record of the suit, pieces and gems included, not just the levels.
    equips.recoverEquip(quickEquip);
    GameEventManager.eventMsg(API.ProtoSmithy_IntensifyAllPartReq);
    GameEventManager.event(GameEventType.INTENSIFY_UPVALUE, [risen]);
  }

  /** What a step has added rises over the window. Called while the model still holds the old levels. */
  static floatTips(kind: typeof ONE_PLACE, data: OnePlace): void;
  static floatTips(kind: 2, data: WireSuit): void;
  static floatTips(_kind: number, data: OnePlace | WireSuit): void {
    const equips = EquipData.inst;
    const { suitId } = data;
    const one = 'partId' in data;
    // Pairs of place and new level. For a whole suit, places without a piece are dropped, because
    // `getIntensifyPropforSuit` does not count their levels either.
    const levels = one
      ? [[data.partId, data.partLevel]]
      : Object.entries(data.partInfo)
          .filter(([place]) => data.equips[place])
          .map(([place, level]) => [Number(place), Number(level)]);
    // The old rows come from the model and the new ones from the answer. If place 3 goes from
    // level 4 to 5, the texts in `prop3` of both rows are compared.
    const before = levels.flatMap(([place]) => propsOf(equips.getIntensifyId(suitId, place), place));
    const after = levels.flatMap(([place, level]) => propsOf(intensifyRowId(suitId, level), place));
    // The two messages spell this field differently.
    const resonance = one ? data.resonanceLevel : data.resonaceLevel;
    const old = equips.getCurSuitResonance(suitId);
    // The old resonance joins `before` and the new one `after`, so that only the difference floats
    // up. A level without a row adds nothing.
    if (resonance !== old) {
      openPanel(PanelManageIdx.BAG_RESONANCE_SUCCESS, { Rsonlv: resonance, suitId });
      before.push(...(equips.getResonanceProp(suitId, old) ?? []));
      after.push(...(equips.getResonanceProp(suitId, resonance) ?? []));
    }
    const aryItem = gainedLines(before, after);
    // Without a gain no label is made.
    if (!aryItem.length) return;
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'fadeIn',
      ...EquipLogic.IntenPos,
      mapParam: { aryItem },
    });
  }
}

/** What a level gives at a place. */
function propsOf(rowId: number, place: number): string[] {
  // A missing row or column must become blank text; otherwise `String` would yield the word
  // "undefined", which would be read as an attribute.
  const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, rowId);
  return EquipData.parseProp(String(row?.[`prop${place}`] ?? ''));
}
