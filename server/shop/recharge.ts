import { Setting } from '../../src/core/settings';
import { CARDS, cardTerms, daysLeft, LIFE, renewalRefusal } from '../../src/shop/recharge/cardRules';
import { ColorGoldSwitchType } from '../../src/player/ColorGoldSwitchType';
import { COLOR_GOLD, GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { settleHome } from '../home/settleHome';
import { mailMissedRewards, cardUntil } from './cardDays';
import { CARD_NAMES } from './cards';
import { boughtProducts, buyWith, onSale, placeOrder } from './payments';
import { need, refuse } from '../core/Refusal';
import { give, ITEM } from '../player/rewards';
import { type Row, row, setting, table } from '../core/tables';
import { translate } from '../core/translation';

// Requests with which players pay money, and what they get for it: gold, colour gold and cards

const NO_PAYMENT_TEXT = 1003039;
/** `type` of products that bring gold, and `fun` of those that bring colour gold if the server uses it. */
const GOLD_PACKAGES = 1;
const FOR_MONEY = 1;
/** Colour gold per unit of money. */
const COLOR_GOLD_RATE = 10;
/** Payment type that every order contains. */
const BY_PAGE = '1';

on('ProtoPlayer_PlayerRechargeInfoReq', (_request, { player }) => ({
  infos: Object.entries(boughtProducts(player)).map(([id, { count, expire }]) => ({
    id: Number(id),
    count,
    expire: Math.floor(expire),
  })),
  // Clients offer a free first week unless it counts as used. This server has none.
  firstWeek: 1,
  firstWeekTime: 0,
}));

/** Places an order and returns the values with which the page or app starts the payment. */
function paymentOf(context: Context, id: number, ext: string): string[] {
  need(context.server.forDevelopers, NO_PAYMENT_TEXT);
  const { order, product } = placeOrder(context, id, ext);
  return [order.id, String(id), order.name, String(product.num), String(product.money), BY_PAGE, '', 'CNY'];
}

// The page around the game adds long texts to an order.
allowLongTexts('ProtoPlayer_PlayerRechargeReq', 2000);
/** Orders a product for money, or buys it for colour gold on servers that use it. */
on('ProtoPlayer_PlayerRechargeReq', ({ id, ext }, context) => {
  const product = row('RECHARGE', id);
  const costsColorGold = context.server.colorGold && !!product && !isForMoney(product);
  if (!costsColorGold) return { params: paymentOf(context, id, ext) };
  const price = product.type === GOLD_PACKAGES ? product.num : product.num * COLOR_GOLD_RATE;
  buyWith(context, `${ITEM}:${COLOR_GOLD}:${price}`, id, ext);
});

allowLongTexts('ProtoPlayer_PlayerRechargeNewOrderReq', 2000);
/**
 * Used by distribution channels (platforms through which the game is offered) that add values of their own to an order.
 */
on('ProtoPlayer_PlayerRechargeNewOrderReq', ({ id, ext }, context) => {
  const params = paymentOf(context, id, ext);
  context.push('ProtoPlayer_PlayerRechargeReq', { params });
  return { orderId: params[0], id, ext };
});

// Colour gold: on servers that use it, money buys colour gold, and colour gold buys all other products

const isForMoney = ({ type, fun }: Row<'RECHARGE'>) => type === GOLD_PACKAGES && fun === FOR_MONEY;

on('ProtoPlayer_PlayerGetDiamondInfoReq', (_request, { server }) => {
  if (!server.colorGold) return {};
  const packages = [...table('RECHARGE').values()].filter(({ type }) => type === GOLD_PACKAGES);
  const idsOf = (products: Row<'RECHARGE'>[]) => products.map(({ id }) => id).join(',');
  const soldForMoney = idsOf(packages.filter(isForMoney));
  const soldForColorGold = idsOf(packages.filter((product) => !isForMoney(product)));
  const { ColorGoldSwitchType_R2C: forMoney, ColorGoldSwitchType_C2G: forColorGold } = ColorGoldSwitchType;
  return { open: true, map: { [forMoney]: soldForMoney, [forColorGold]: soldForColorGold } };
});

/** Sells gold or colour gold. The first purchase of each package brings twice the gold. */
onSale(GOLD_PACKAGES, (context, product) => {
  const { id, num: price, money: gold, rebateGold } = product;
  const { colorGold: usesColorGold } = context.server;
  if (usesColorGold && isForMoney(product)) {
    const amount = price * COLOR_GOLD_RATE;
    return {
      name: translate('{s1} colour gold', amount),
      credit: () => give(context, `${ITEM}:${COLOR_GOLD}:${amount}`),
    };
  }
  // The other packages can only be bought for colour gold.
  need(usesColorGold || isForMoney(product));
  const isFirstPurchase = !boughtProducts(context.player)[id]?.count;
  const goldWithBonus = gold + (isFirstPurchase ? gold : rebateGold);
  return { name: translate('{s1} gold', gold), credit: () => give(context, `${ITEM}:${GOLD}:${goldWithBonus}`) };
});

/** Sells week, month and life cards. */
onSale(CARDS, (context, { id, fun: kind, money: gold, data }) => {
  const remainingDays = daysLeft(boughtProducts(context.player)[id]?.expire ?? 0, context.now);
  const refusalText = renewalRefusal(kind, remainingDays, setting(Setting.CARD_RENEWAL));
  if (refusalText) refuse(refusalText);
  return {
    name: CARD_NAMES[kind],
    // Runs when the player has paid.
    credit(bought) {
      // Mail the rewards of earlier days first: the new card must not pay for them.
      mailMissedRewards(context);
      // Finish buildings that are due by now first: the card that the player buys must not shorten their building time.
      settleHome(context);
      if (kind !== LIFE) bought.expire = cardUntil(bought.expire, cardTerms(data).days, context.now);
      give(context, `${ITEM}:${GOLD}:${gold}`);
    },
  };
});
