import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { TextId } from '../core/texts';
import { report } from '../engine/report';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { BagData } from './BagData';
import * as equipDots from './equipDots';
import { SUIT_FUNCTIONS } from './equipRules';
import * as gemDots from './gemDots';
import { itemRow } from './itemRow';
import * as lordSuits from './lordSuits';
import * as attributeTotals from './attributeTotals';
import * as suitSums from './suitSums';
import { EquipFunctions } from './EquipFunctions';

type WireSuit = Messages['ProtoSmithy.QuickEquip'];

/**
 * The player's equipment, in several suits. A suit has eight places, such as the weapon (1) and the helmet (2). Each
 * place has a level and can hold a piece. Beside them, a suit has a socket for each kind of gem. Pieces belong to sets,
 * such as "Legionary": several pieces of a set give a bonus. All suits work at the same time.
 *
 * The server sends the suits after the login and after each change, and `init` stores them. The data and their functions
 * are in files by subject: `lordSuits` (what the suits contain), `suitSums` (what they give), `equipDots` and `gemDots`
 * (red dots). `EquipFunctions`, the base class, makes these functions available here.
 */
export class EquipData extends EquipFunctions {
  private static _inst: EquipData | null = null;
  /** Means all places of a suit, where a function expects the number of a place. */
  static readonly EQUIP_POS_ALL = 0;

  /** Ids (`FunctionManageIdx`) of the game features that unlock the suits. */
  readonly m_suitArr = SUIT_FUNCTIONS;
  /** Ids of the texts that label set bonuses, by the number of worn pieces that a bonus needs. */
  readonly txtSuiNum: Record<number, TextId> = { 2: 4001092, 4: 4001094, 6: 4001096, 8: 4001098 };
  /** The suit that the equipment page shows. */
  m_curSelectSuitId = 0;
  /** The suits that the server has sent. Empty while they are requested again. */
  openSuitId: number[] = [];
  /** Whether the suits have arrived after the login. */
  haveInit = false;
  /**
   * Unique id of the piece that the player is putting on. `onClickAuto` sets it with the request, and `recvEquipUpdate`
   * clears it after the reply.
   */
  lastEquip: number[] = [];
  /** Number of worn pieces in all suits. */
  curEquipCount = 0;
  /** Sum of the best set bonuses over all suits. */
  setBonusSum: attributeTotals.SummedAttribute[] = [];

  static get inst(): EquipData {
    return (EquipData._inst ??= new EquipData());
  }

  /** Called after the login. The suits arrive later, with `init`. */
  receiveLogin(): void {}

  /** Loads which pieces the player has already seen: they cause no red dot. */
  initData(): void {
    equipDots.seenPieces.bySuit = ComFunConfig.LoadLocalUserData(equipDots.SEEN_PIECES) || {};
  }

  /** Forgets the equipment when the player logs out. */
  clearData(): void {
    lordSuits.suits.clear();
    suitSums.clearSums();
    equipDots.seenPieces.bySuit = {};
    gemDots.examined.gems = {};
    this.setBonusSum = [];
    this.haveInit = false;
    this.curEquipCount = 0;
    this.openSuitId = [];
    this.lastEquip = [];
  }

  /**
   * Stores all suits as the server has sent them, after the login and after each change, and adds up what they give.
   */
  init({ quickEquip }: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
    this.haveInit = true;
    this.openSuitId = [];
    for (const suit of quickEquip) this.recoverEquip(suit);

    this.setBonusSum = suitSums.addUpSuits();
    this.curEquipCount = lordSuits.suitIds().reduce((count, suit) => count + lordSuits.wornPieces(suit).length, 0);
    GameEventManager.event(GameEventType.LORD_UPDATE_EQUIP);
  }

  /** Stores a suit as the server has sent it. */
  recoverEquip(wire: WireSuit): void {
    const slots = readSlots(wire);
    this.openSuitId.push(wire.suitId);
    lordSuits.suits.set(wire.suitId, { slots, resonance: wire.resonaceLevel });
  }

  getLordEquipBySuitId(suit = this.m_curSelectSuitId): lordSuits.LordSuit | undefined {
    return lordSuits.suits.get(suit);
  }

  /** Opens the page of the bag where the player's equipment is put on. */
  jumpSetEquip(): void {
    openPanel(PanelManageIdx.BAG_DLG, { idx: 0, jumpStr: 'JumpSetEquip' });
  }
}

/**
 * The slots of a suit from the server. Slot 1 has the piece and the level of place 1 (the weapon) and the gem of kind
 * 1, and so on.
 */
function readSlots({ suitId, equips, stoneIds, partInfo }: WireSuit): Map<number, lordSuits.SuitSlot> {
  const slots = new Map<number, lordSuits.SuitSlot>();
  const slotOf = (key: string) => {
    const number = Number(key);
    if (!slots.has(number)) slots.set(number, {});
    return slots.get(number)!;
  };
  for (const [place, piece] of Object.entries(equips)) {
    const equip = BagData.changeItemData(null, piece);
    if (equip.temItem) slotOf(place).equip = equip;
    else report(`suit ${suitId} holds an unknown piece ${piece.itemId}`);
  }
  for (const [kind, gem] of Object.entries(stoneIds)) {
    const isKnown = !!itemRow(gem);
    slotOf(kind).stone = isKnown ? gem : 0;
  }
  for (const [place, level] of Object.entries(partInfo)) slotOf(place).intensify = level;
  return slots;
}
