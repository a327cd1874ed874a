import { onPage } from '../core/pages';
import type { GameServer } from '../core/GameServer';
import { cancelOrder, openOrder, type Order, settleOrder } from './payments';
import { existingRow } from '../core/tables';
import { translate } from '../core/translation';

const page = (content: string) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <title>${translate('Test payment')}</title>
  <style>
    body { font: 18px sans-serif; text-align: center; color: #222; margin: 28px 16px; }
    button { font: inherit; padding: 12px 34px; margin: 8px; cursor: pointer; }
  </style>
  ${content}
</html>`;

const ENDED = page(`<p>${translate('This order has ended. Nothing was paid.')}</p>`);

/**
 * A page that replaces a payment service. No money is charged, and the order is fulfilled when the player presses
 * "Pay".
 */
onPage('/pay', (server, query, isPost) => {
  const id = query.get('order') ?? '';
  const open = openOrder(server, id);
  if (!open) return ENDED;
  // The page's buttons send a POST request with the player's choice.
  if (!isPost) return orderPage(open.order);
  if (query.get('do') === 'pay') return payOrder(server, id);
  cancelOrder(server, id);
  return page(`<p>${translate('Cancelled. Nothing was paid.')}</p>`);
});

function payOrder(server: GameServer, id: string): string {
  if (!settleOrder(server, id)) return ENDED;
  return page(`<p>${server.save() ? translate('Paid.') : translate('Paid, but the server cannot save it yet.')}</p>`);
}

/** Shows an order with its price, and buttons to pay or cancel it. */
function orderPage(order: Order): string {
  const { symbol, num: price } = existingRow('RECHARGE', order.product);
  const button = (action: string, title: string) =>
    `<button formaction="/pay?order=${order.id}&amp;do=${action}">${title}</button>`;
  return page(`<h3>${translate('Test payment')}</h3>
  <p>${order.name}: <b>${symbol}${price}</b><br>${translate('No money is taken.')}</p>
  <form method="post">${button('pay', translate('Pay'))}${button('cancel', translate('Cancel'))}</form>`);
}
