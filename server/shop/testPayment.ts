import { onPage } from '../core/pages';
import { cancelOrder, openOrder, settleOrder } from './payments';
import { row } from '../core/tables';

const page = (content: string) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8">
  <title>Test payment</title>
  <style>
    body { font: 18px sans-serif; text-align: center; color: #222; margin: 28px 16px; }
    button { font: inherit; padding: 12px 34px; margin: 8px; cursor: pointer; }
  </style>
  ${content}
</html>`;

const ENDED = page('<p>This order has ended. Nothing was paid.</p>');

/** Takes the place of a payment service: no money moves, and nothing is credited before "Pay". */
onPage('/pay', (server, query, isPost) => {
  const id = query.get('order') ?? '';
  const open = openOrder(server, id);
  if (!open) return ENDED;
  if (isPost) {
    if (query.get('do') === 'pay') {
      if (!settleOrder(server, id)) return ENDED;
      return page(server.save() ? '<p>Paid.</p>' : '<p>Paid, but the server cannot save it yet.</p>');
    }
    cancelOrder(server, id);
    return page('<p>Cancelled. Nothing was paid.</p>');
  }
  const { order } = open;
  const { symbol, num } = row('RECHARGE', order.product)!;
  const button = (what: string, title: string) =>
    `<button formaction="/pay?order=${order.id}&amp;do=${what}">${title}</button>`;
  return page(`<h3>Test payment</h3>
  <p>${order.name}: <b>${symbol}${num}</b><br>No money is taken.</p>
  <form method="post">${button('pay', 'Pay')}${button('cancel', 'Cancel')}</form>`);
});
