/*
 * Answers with the whole bag, one entry for each item id.
 */
import { on } from '../handlers';
import { bag, ITEM } from '../rewards';

on('ProtoItem_ItemGetItemInfoReq', (_request, { player }) => ({
  itemInfoResp: Object.entries(bag(player)).map(([id, num]) => ({ itemType: ITEM, itemId: Number(id), num })),
}));
