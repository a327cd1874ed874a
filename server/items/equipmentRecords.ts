import type { Reply } from '../../src/proto/Proto';
import type { Init } from '../../src/proto/codec';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { ITEM, onItemType } from '../player/rewards';
import { type Piece, equipmentOf, openSuits, placeOf, resonanceOf, suitOf, wornIn } from './equipment';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import { type Row, row, table } from '../core/tables';

// What clients receive of equipment: single items, as entries of the bag, and suits with all that is worn in them. New
// items are created here too, and sent at once.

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

// New items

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
