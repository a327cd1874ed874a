import type { Reply } from '../../src/proto/Proto';
import type { Init } from '../../src/proto/codec';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { ITEM } from '../player/rewards';
import { type Piece, equipmentOf, openSuits, placeOf, resonanceOf, suitOf, wornIn } from './equipment';

// What clients receive of equipment: single items, as entries of the bag, and suits with all that is worn in them.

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
