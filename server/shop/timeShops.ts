import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import { afterEachReply, on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { row, table } from '../core/tables';

// Merchants who visit a player after some victories. Their shops close after a while.

/** Numbers of victories on one day after which a merchant appears. */
const VICTORIES_FOR_MERCHANT = [5, 15];

/** A merchant's shop, which the player can visit for a limited time. */
interface Shop {
  /** Id of the shop in `SHOP_TYPE_EX`. It sells the goods of this group. */
  group: number;
  openedAt: number;
  /** Ids of the goods that the player has bought. */
  bought: Record<string, number>;
}

/** The player's open shops. `next` is the number of the next shop. */
const timeShopsOf = ({ player }: Context) =>
  player.slice('timeShops', () => ({ next: 1, open: {} as Record<string, Shop> }));

/** The player's shops by their number. Those whose time is over are removed. */
function openShops(context: Context): Record<string, Shop> {
  const { open } = timeShopsOf(context);
  for (const [sid, { group, openedAt }] of Object.entries(open)) {
    const secondsOpen = row('SHOP_TYPE_EX', group)?.time || DAY;
    if (context.now >= openedAt + secondsOpen) delete open[sid];
  }
  return open;
}

const shopRecord = ({ group, openedAt, bought }: Shop) => ({
  group,
  addTime: Math.floor(openedAt * 1000),
  shopData: bought,
});

/** The player's open shops, for the client. */
const shopMap = (context: Context) => ({
  shopMap: Object.fromEntries(Object.entries(openShops(context)).map(([sid, shop]) => [sid, shopRecord(shop)])),
});

on('ProtoShop_TimeShopGetReq', (_request, context) => shopMap(context));

on('ProtoShop_TimeShopBuyReq', ({ sid, shopId }, context) => {
  const shop = openShops(context)[String(sid)];
  const goods = row('SHOP_EX', String(shopId));
  need(shop && goods?.group === shop.group, Text.NOT_OPEN);
  need(!shop.bought[goods.id], Text.SOLD_OUT);
  pay(context, goods.cost);
  shop.bought[goods.id] = 1;
  give(context, goods.item);
  return { sid, shopId, totalBuyNum: 1, shopItems: goods.item };
});

/** Closes a shop. Clients send this request when all its goods are bought. */
on('ProtoShop_TimeShopTimeOutReq', ({ sid }, context) => {
  const open = openShops(context);
  const shop = open[String(sid)];
  if (!shop) return;
  const goods = [...table('SHOP_EX').values()].filter(({ group }) => group === shop.group);
  const isSoldOut = goods.every(({ id }) => shop.bought[id]);
  need(isSoldOut);
  delete open[String(sid)];
});

/** Lets a merchant appear when the player has won enough battles today. */
afterEachReply((context) => {
  const today = dailyCountsOf(context.player, context.now);
  const victories = deedsToday(context, Deed.BATTLE_WON);
  const merchantsToday = today.merchants ?? 0;
  const neededVictories = VICTORIES_FOR_MERCHANT[merchantsToday] ?? Infinity;
  if (victories < neededVictories || !isOpen(context.player, FunctionManageIdx.INSTANCE_XB_SHOP)) return;
  today.merchants = merchantsToday + 1;
  openShop(context);
  context.pushAfter('ProtoShop_TimeShopGetReq', shopMap(context));
});

/** Opens a shop for the player. The groups of goods take turns. */
function openShop(context: Context): void {
  const shops = timeShopsOf(context);
  const groups = [...table('SHOP_TYPE_EX').keys()];
  const group = Number(groups[shops.next % groups.length]);
  shops.open[shops.next] = { group, openedAt: context.now, bought: {} };
  shops.next++;
}

/**
 * Opens a merchant's shop for the player. Its goods are sent before the reply, since the client needs them to show it.
 */
export function meetMerchant(context: Context): void {
  if (!isOpen(context.player, FunctionManageIdx.INSTANCE_XB_SHOP)) return;
  openShop(context);
  context.push('ProtoShop_TimeShopGetReq', shopMap(context));
}
