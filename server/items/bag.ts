import { GameDataConfig } from '../../src/core/GameDataConfig';
import { equipmentOf } from './equipment';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { bagOf, give, ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { row } from '../core/tables';
import { pieceEntry, sendPieces } from './equipmentRecords';

// The player's bag: what it contains, and selling items from it

/** Limit for items of equipment that developers add at once, because the server stores each of them separately. */
const MOST_PIECES = 100;

on('ProtoItem_ItemGetItemInfoReq', (_request, { player }) => ({
  itemInfoResp: [
    ...Object.entries(bagOf(player)).map(([id, num]) => ({ itemType: ITEM, itemId: Number(id), num })),
    ...Object.values(equipmentOf(player).pieces).map((piece) => pieceEntry(player, piece)),
  ],
}));

/** Sells items of one kind for the price in the table. */
on('ProtoItem_ItemSellItemReq', ({ itemInfo }, context) => {
  const count = Number(itemInfo?.num ?? 0);
  const [price] = parseRewards(row('ITEM', itemInfo?.itemId ?? 0)?.price ?? '');
  need(itemInfo && count > 0 && price?.type > 0);
  pay(context, `${ITEM}:${itemInfo.itemId}:${count}`);
  give(context, `${price.type}:${price.id}:${price.count * count}`);
  return { itemInfo: { itemType: ITEM, itemId: itemInfo.itemId, num: count } };
});

/** An item of equipment that another player shows in the chat. */
on('ProtoItem_ItemGetOtherPlayerItemInfoReq', ({ otherPlayerUid, itemUid }, { server }) => {
  const other = server.playerByUid(Number(otherPlayerUid));
  const piece = other && equipmentOf(other).pieces[Number(itemUid)];
  need(piece);
  return { itemInfo: pieceEntry(other, piece) };
});

// Requests of the developers' panel

on('ProtoItem_ItemGmAddItemReq', ({ itemId, num }, context) => {
  need(context.server.forDevelopers);
  const item = row('ITEM', itemId);
  const isEquipment = Number(item?.type) === GameDataConfig.ITEM_TYPE_EQUIP;
  need(item && num > 0 && (!isEquipment || num <= MOST_PIECES));
  give(context, `${ITEM}:${itemId}:${num}`);
});

on('ProtoItem_ItemGmDelItemReq', ({ itemId }, context) => {
  need(context.server.forDevelopers);
  const count = countInBag(context.player, itemId);
  if (count > 0) pay(context, `${ITEM}:${itemId}:${count}`);
  // Items of equipment are removed too, except those that are worn.
  const { pieces } = equipmentOf(context.player);
  const removed = Object.values(pieces).filter((piece) => piece.id === itemId && !piece.suit);
  for (const piece of removed) delete pieces[piece.uid];
  if (removed.length) sendPieces(context, removed);
});
