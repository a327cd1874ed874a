/*
 * Takes orders for gold packages and cards and tells the client what was bought. The order request
 * goes through placeOrder, while the onSale handlers supply a product's name and the credit
 * function that delivers it.
 */
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { CARDS, cardTerms, daysLeft, LIFE, renewalRefusal, WEEK } from '../../src/shop/cardRules';
import { GOLD } from '../attributes';
import { on } from '../handlers';
import { boughtProducts, onSale, placeOrder } from '../payments';
import { need, refuse } from '../Refusal';
import { give, ITEM } from '../rewards';
import { setting } from '../tables';

const NO_PAYMENT = 1003039;
const PACKAGES = 1;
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

on('ProtoPlayer_PlayerRechargeReq', ({ id, ext }, context) => {
  // Other servers refuse before an order is made.
  need(context.server.forDevelopers, NO_PAYMENT);
  const { order, product } = placeOrder(context, id, ext);
  return {
    params: [order.id, String(id), order.name, String(product.num), String(product.money), BY_PAGE, '', 'CNY'],
  };
});

/** The first purchase of a package doubles it. */
onSale(PACKAGES, (context, { id, money, rebateGold }) => {
  const isFirst = !boughtProducts(context.player)[id]?.count;
  // With money 300 and rebateGold 20, the first purchase gives 600 gold and later ones 320.
  const gold = money + (isFirst ? money : rebateGold);
  return { name: `${money} gold`, credit: () => give(context, `${ITEM}:${GOLD}:${gold}`) };
});

onSale(CARDS, (context, { id, fun, money, data }) => {
  // A card never bought counts as expired at 0.
  const left = daysLeft(boughtProducts(context.player)[id]?.expire ?? 0, context.now);
  const refusal = renewalRefusal(fun, left, setting(Setting.CARD_RENEWAL));
  if (refusal) refuse(refusal);
  return {
    name: fun === LIFE ? 'Life card' : fun === WEEK ? 'Week card' : 'Month card',
    credit(bought) {
      // Days are added to what is left: 2 days remaining and a 7 day card make 9, while an expired
      // card starts from now. Life cards leave expire untouched.
      if (fun !== LIFE) bought.expire = Math.max(bought.expire, context.now) + cardTerms(data).days * DAY;
      give(context, `${ITEM}:${GOLD}:${money}`);
    },
  };
});
