/*
 * Hands out the gifts of VIP levels, a free one and one for gold, and sells purchases whose number
 * the VIP level limits. `gifts` and `purchases` return the player's saved lists, which the
 * handlers change in place. Each handler that pays or gives checks the limits first.
 */
import { attributes, GOLD, VIP_LEVEL } from '../attributes';
import { on } from '../handlers';
import type { Player } from '../Player';
import { need } from '../Refusal';
import { give, pay } from '../rewards';
import { row, type Row } from '../tables';

const NOT_ALLOWED = 3;

/** Levels whose gifts the player has. */
const gifts = (player: Player) => player.slice('vipGifts', () => ({ free: [] as number[], bought: [] as number[] }));
/** Purchases and uses of the day, by purchase id. */
export const purchases = (player: Player) => player.slice('purchases', () => ({ bought: {} as Record<string, number>, used: {} as Record<string, number> }));

on('ProtoPlayer_PlayerVipGiftInfoReq', (_request, { player }) => {
  const { free, bought } = gifts(player);
  // Levels count from 0: a player at level 3 gets four entries.
  const levels = Array.from({ length: attributes(player)[VIP_LEVEL] + 1 }, (_, level) => level);
  return { receivStatuList: levels.map((vipLv) => ({ vipLv, vipFreeGift: Number(free.includes(vipLv)), vipBuyGift: Number(bought.includes(vipLv)) })) };
});

on('ProtoPlayer_PlayerVipFreeGiftReq', ({ vipLv }, context) => {
  const { free } = gifts(context.player);
  const level = row('VIP', vipLv);
  // A gift can be had for the current level and for lower ones, once each.
  need(level && vipLv <= attributes(context.player)[VIP_LEVEL] && !free.includes(vipLv), NOT_ALLOWED);
  free.push(vipLv);
  give(context, String(level.freeBag));
  return { vipLv, ret: 1 };
});

on('ProtoPlayer_PlayerVipCheapGiftReq', ({ vipLv }, context) => {
  const { bought } = gifts(context.player);
  const level = row('VIP', vipLv);
  need(level && vipLv <= attributes(context.player)[VIP_LEVEL] && !bought.includes(vipLv), NOT_ALLOWED);
  pay(context, `3:${GOLD}:${level.cheapBagCost2}`);
  bought.push(vipLv);
  give(context, String(level.cheapBag));
  return { vipLv, ret: 1 };
});

on('ProtoCampaign_CampaignGetBuyCountReq', (_request, { player }) => {
  const { bought, used } = purchases(player);
  return { buyCount: bought, challengeCount: used };
});

on('ProtoCampaign_CampaignTogetherBuyPurchaseReq', ({ id, num }, context) => {
  const { player } = context;
  const purchase = row('PURCHASE', id);
  const { bought, used } = purchases(player);
  const before = bought[id] ?? 0;
  // `vip_item` names the column of the VIP row that holds the limit. An unknown purchase or a
  // missing column gives 0, so the check below refuses it.
  const allowed = Number(row('VIP', attributes(player)[VIP_LEVEL])?.[purchase?.vip_item as keyof Row<'VIP'>] ?? 0);
  need(purchase && num > 0 && before + num <= allowed, NOT_ALLOWED);
  const prices = String(purchase.cost).split(',').map(Number);
  // Prices rise with the number already bought, and the last one repeats: with prices "10,20,50"
  // and one bought before, three more cost 20 + 50 + 50 = 120.
  const price = Array.from({ length: num }, (_, i) => prices[Math.min(before + i, prices.length - 1)]).reduce((sum, gold) => sum + gold, 0);
  pay(context, `3:${GOLD}:${price}`);
  bought[id] = before + num;
  return { type: id, count: used[id] ?? 0, buyCount: bought[id], boo1: 1 };
});
