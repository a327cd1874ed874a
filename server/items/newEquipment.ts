import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import type { Context } from '../core/Context';
import { type Row, row, table } from '../core/tables';
import { ITEM, onItemType } from '../player/rewards';
import { type Piece, equipmentOf } from './equipment';
import { sendPieces } from './equipmentRecords';

// New items of equipment. Each has random attributes.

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
