import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import { afterEachAnswer, on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { row, table } from '../core/tables';

/** Numbers of victories on one day after which a merchant appears. */
const VICTORIES_FOR_MERCHANT = [5, 15];

interface Shop {
  group: number;
  openedAt: number;
  bought: Record<string, number>;
}

const timeShopsOf = ({ player }: Context) =>
  player.slice('timeShops', () => ({ next: 1, open: {} as Record<string, Shop> }));

function openShops(context: Context): Record<string, Shop> {
  const { open } = timeShopsOf(context);
  for (const [sid, { group, openedAt }] of Object.entries(open))
    if (context.now >= openedAt + (row('SHOP_TYPE_EX', group)?.time || DAY)) delete open[sid];
  return open;
}

const shopMap = (context: Context) => ({
  shopMap: Object.fromEntries(
    Object.entries(openShops(context)).map(([sid, { group, openedAt, bought }]) => [
      sid,
      { group, addTime: Math.floor(openedAt * 1000), shopData: bought },
    ]),
  ),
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
  need([...table('SHOP_EX').values()].every(({ id, group }) => group !== shop.group || shop.bought[id]));
  delete open[String(sid)];
});

afterEachAnswer((context) => {
  const today = dailyCountsOf(context.player, context.now);
  const won = deedsToday(context, Deed.BATTLE_WON);
  const visits = today.merchants ?? 0;
  if (won < (VICTORIES_FOR_MERCHANT[visits] ?? Infinity) || !isOpen(context.player, FunctionManageIdx.INSTANCE_XB_SHOP))
    return;
  today.merchants = visits + 1;
  openShop(context);
  context.pushAfter('ProtoShop_TimeShopGetReq', shopMap(context));
});

function openShop(context: Context): void {
  const shops = timeShopsOf(context);
  const groups = [...table('SHOP_TYPE_EX').keys()];
  shops.open[shops.next] = { group: Number(groups[shops.next % groups.length]), openedAt: context.now, bought: {} };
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
