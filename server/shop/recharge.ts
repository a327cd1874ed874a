import { Setting } from '../../src/core/settings';
import { CARDS, cardTerms, daysLeft, LIFE, renewalRefusal } from '../../src/shop/cardRules';
import { ColorGoldSwitchType } from '../../src/player/ColorGoldSwitchType';
import { COLOR_GOLD, GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { settleHome } from '../home/city';
import { cardDays, cardUntil } from './cardDays';
import { CARD_NAMES } from './cards';
import { boughtProducts, buyWith, onSale, placeOrder } from './payments';
import { need, refuse } from '../core/Refusal';
import { give, ITEM } from '../player/rewards';
import { type Row, row, setting, table } from '../core/tables';
import { translate } from '../core/translation';

const NO_PAYMENT = 1003039;
const PACKAGES = 1;
const FOR_MONEY = 1;
/** Colour gold for each unit of money. */
const COLOR_GOLD_RATE = 10;
/** Payment type of the orders. */
const BY_PAGE = '1';

on('ProtoPlayer_PlayerRechargeInfoReq', (_request, { player }) => ({
  infos: Object.entries(boughtProducts(player)).map(([id, { count, expire }]) => ({
    id: Number(id),
    count,
    expire: Math.floor(expire),
  })),
  // Nobody gets a first week for nothing here.
  firstWeek: 1,
  firstWeekTime: 0,
}));

/** What the page or the app needs to take the money. */
function paymentOf(context: Context, id: number, ext: string): string[] {
  need(context.server.forDevelopers, NO_PAYMENT);
  const { order, product } = placeOrder(context, id, ext);
  return [order.id, String(id), order.name, String(product.num), String(product.money), BY_PAGE, '', 'CNY'];
}

// What the page around the game adds to an order.
allowLongTexts('ProtoPlayer_PlayerRechargeReq', 2000);
on('ProtoPlayer_PlayerRechargeReq', ({ id, ext }, context) => {
  const product = row('RECHARGE', id);
  if (!context.server.colorGold || !product || isForMoney(product)) return { params: paymentOf(context, id, ext) };
  const price = product.type === PACKAGES ? product.num : product.num * COLOR_GOLD_RATE;
  buyWith(context, `${ITEM}:${COLOR_GOLD}:${price}`, id, ext);
});

allowLongTexts('ProtoPlayer_PlayerRechargeNewOrderReq', 2000);
/** Channels that add something of their own to an order ask for it in this way. */
on('ProtoPlayer_PlayerRechargeNewOrderReq', ({ id, ext }, context) => {
  const params = paymentOf(context, id, ext);
  context.push('ProtoPlayer_PlayerRechargeReq', { params });
  return { orderId: params[0], id, ext };
});

// Colour gold, where a server has it: money buys it, and it buys everything else

const isForMoney = ({ type, fun }: Row<'RECHARGE'>) => type === PACKAGES && fun === FOR_MONEY;

on('ProtoPlayer_PlayerGetDiamondInfoReq', (_request, { server }) => {
  if (!server.colorGold) return {};
  const packages = [...table('RECHARGE').values()].filter(({ type }) => type === PACKAGES);
  const ids = (money: boolean) => packages.filter((one) => isForMoney(one) === money).map(({ id }) => id);
  const { ColorGoldSwitchType_R2C: forMoney, ColorGoldSwitchType_C2G: forColorGold } = ColorGoldSwitchType;
  return { open: true, map: { [forMoney]: ids(true).join(','), [forColorGold]: ids(false).join(',') } };
});

/** The first purchase of a package doubles it. */
onSale(PACKAGES, (context, product) => {
  const { id, num, money, rebateGold } = product;
  if (context.server.colorGold && isForMoney(product)) {
    const amount = num * COLOR_GOLD_RATE;
    return {
      name: translate('{s1} colour gold', amount),
      credit: () => give(context, `${ITEM}:${COLOR_GOLD}:${amount}`),
    };
  }
  need(context.server.colorGold || isForMoney(product));
  const isFirst = !boughtProducts(context.player)[id]?.count;
  const gold = money + (isFirst ? money : rebateGold);
  return { name: translate('{s1} gold', money), credit: () => give(context, `${ITEM}:${GOLD}:${gold}`) };
});

onSale(CARDS, (context, { id, fun, money, data }) => {
  const left = daysLeft(boughtProducts(context.player)[id]?.expire ?? 0, context.now);
  const refusal = renewalRefusal(fun, left, setting(Setting.CARD_RENEWAL));
  if (refusal) refuse(refusal);
  return {
    name: CARD_NAMES[fun],
    credit(bought) {
      cardDays(context);
      // Builders who have finished before have not had it.
      settleHome(context);
      if (fun !== LIFE) bought.expire = cardUntil(bought.expire, cardTerms(data).days, context.now);
      give(context, `${ITEM}:${GOLD}:${money}`);
    },
  };
});
