import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { resonanceLevel, SUIT_FUNCTIONS } from '../../src/items/equipRules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { ITEM, onItemType } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';

// Items of equipment (pieces). A piece has random attributes (`rolls`). The player wears pieces in suits: each suit has
// one place for each kind, with a level, and gems. `equipmentAttributes` sums up what all of this adds to his heroes.

export interface Piece {
  uid: number;
  id: number;
  /** Random attributes as attribute texts. A fifth field of 1 marks the highest possible value. */
  rolls: string[];
  /** Number of the suit (set of equipment) in which the item is worn, 0 for none. */
  suit: number;
}

interface Suit {
  /** Level of each place for equipment, by the number of the place. */
  levels: Record<string, number>;
  /** Ids of the gems, by kind. */
  stones: Record<string, number>;
}

interface Equipment {
  /** Number of items that the player has ever got. The next one gets the next number as its uid. */
  made: number;
  pieces: Record<string, Piece>;
  suits: Record<string, Suit>;
}

export function equipmentOf(player: Player): Equipment {
  return player.slice('equipment', () => ({ made: 0, pieces: {}, suits: {} }));
}

// Suits and their places

export const EQUIPMENT_PLACES = Array.from({ length: GameDataConfig.LORD_EQUIPPOSITION_COUNT }, (_, i) => i + 1);

export function suitOf(player: Player, id: number): Suit {
  return (equipmentOf(player).suits[id] ??= { levels: {}, stones: {} });
}

export function suitIsOpen(player: Player, suit: number): boolean {
  return !!SUIT_FUNCTIONS[suit - 1] && isOpen(player, SUIT_FUNCTIONS[suit - 1]);
}

export function openSuits(player: Player): number[] {
  return SUIT_FUNCTIONS.map((_, i) => i + 1).filter((suit) => suitIsOpen(player, suit));
}

export function placeOf(piece: Piece): number {
  return Number(row('ITEM', piece.id)?.funid);
}

export function wornAt(player: Player, suit: number, place: number): Piece | undefined {
  return Object.values(equipmentOf(player).pieces).find((piece) => piece.suit === suit && placeOf(piece) === place);
}

/** Items worn in a suit, in the order of their places. */
export const wornIn = (player: Player, suit: number): Piece[] =>
  Object.values(equipmentOf(player).pieces)
    .filter((piece) => piece.suit === suit)
    .sort((a, b) => placeOf(a) - placeOf(b));

/** Resonance level of a suit, which rises with the levels of its places. An incomplete suit has none. */
export function resonanceOf(player: Player, suit: number): number {
  if (wornIn(player, suit).length < EQUIPMENT_PLACES.length) return 0;
  return resonanceLevel(
    suit,
    Object.values(suitOf(player, suit).levels),
    numberSetting(Setting.RESONANCE_FACTOR),
    (id) => row('EQUIPRELATION', id),
  );
}

// New pieces

/** Gives one item of equipment and returns it, for replies that contain its attributes. */
export function givePiece(context: Context, id: number): Piece {
  context.given.push(`${ITEM}:${id}:1`);
  return newPiece(context, id);
}

/** Creates an item with random attributes and sends it to the client. */
function newPiece(context: Context, id: number): Piece {
  const equipment = equipmentOf(context.player);
  const piece: Piece = { uid: ++equipment.made, id, rolls: rollAttributes(id), suit: 0 };
  equipment.pieces[piece.uid] = piece;
  sendPieces(context, [piece]);
  return piece;
}

onItemType(GameDataConfig.ITEM_TYPE_EQUIP, (context, id, count) => {
  for (let i = 0; i < count; i++) newPiece(context, id);
});

const NO_ATTRIBUTE = '-1';

/**
 * Chooses the random attributes of a new item. Its `data` has the form "fixed attributes;group,group,…". Each group
 * gives one of its attributes, and a group that is listed twice gives two different ones.
 */
export function rollAttributes(id: number, random = Math.random): string[] {
  const attributesLeft = new Map<string, Row<'RATEPROP'>[]>();
  const [, groups] = (row('ITEM', id)?.data ?? '').split(';');
  return splitList(groups).flatMap((group) => {
    const left = attributesLeft.get(group) ?? [...table('RATEPROP').values()].filter(({ gp }) => String(gp) === group);
    attributesLeft.set(group, left);
    const [drawn] = left.splice(Math.floor(random() * left.length), 1);
    if (!drawn || drawn.property === NO_ATTRIBUTE) return [];
    const [min, max] = drawn.percent.split(':').map(Number);
    const value = min + Math.floor(random() * (max - min + 1));
    // "attribute_share_amount_kind", and a mark for the highest value.
    return [`${drawn.property}_${value}_0_${drawn.range}${value === max ? '_1' : ''}`];
  });
}

// Equipment in messages to the client

export type BagEntry = Init<Reply<'ProtoItem_ItemGetItemInfoReq'>['itemInfoResp'][number]>;

/** An item of equipment as an entry of the bag, with its random attributes and the level of the place where it is. */
export function pieceEntry(player: Player, piece: Piece): BagEntry {
  return {
    itemType: ITEM,
    itemId: piece.id,
    num: 1,
    equipUid: piece.uid,
    equipWear: Number(piece.suit > 0),
    tab: piece.suit,
    propStr: piece.rolls.join(','),
    equipIntensufy: piece.suit ? (suitOf(player, piece.suit).levels[placeOf(piece)] ?? 0) : 0,
  };
}

/** Sends changed items. Those that the player no longer has get the count 0. */
export function sendPieces(context: Context, changed: readonly Piece[]): void {
  const { player } = context;
  const { pieces } = equipmentOf(player);
  context.push('ProtoItem_ItemUpdateReq', {
    itemInfo: changed.map((piece) => ({ ...pieceEntry(player, piece), num: Number(!!pieces[piece.uid]) })),
  });
}

/** The random attributes of an item for the client, which marks those with the highest possible value. */
export function rolledProps(piece: Piece): { prop: string; isMax: number }[] {
  return piece.rolls.map((roll) => ({
    prop: roll.split('_').slice(0, 4).join('_'),
    isMax: Number(roll.split('_')[4] ?? 0),
  }));
}

type SuitRecord = Init<Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>['quickEquip'][number]>;

/** A suit for the client: the items in it by their places, the levels of these places, and the gems. */
export function suitRecord(player: Player, suitId: number): SuitRecord {
  const { levels, stones } = suitOf(player, suitId);
  const itemsByPlace = wornIn(player, suitId).map((piece) => {
    const place = placeOf(piece);
    return [place, { equipUid: piece.uid, itemId: piece.id, part: place, tab: suitId, prop: rolledProps(piece) }];
  });
  return {
    suitId,
    resonaceLevel: resonanceOf(player, suitId),
    partInfo: levels,
    stoneIds: stones,
    equips: Object.fromEntries(itemsByPlace),
  };
}

export function suitRecordsOf(player: Player): { quickEquip: SuitRecord[] } {
  return { quickEquip: openSuits(player).map((suit) => suitRecord(player, suit)) };
}
