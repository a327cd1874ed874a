/*
 * Runs the whole course of an order against a real server: placing it by request, paying or
 * cancelling it over HTTP, and reading the player's attributes, mails and stored data afterwards.
 * Each test gets a fresh `server` and `player`, and some replace or alter them, so the helpers
 * read both variables at the time of the call. Expiry and card terms are tested by moving
 * `clockOffset` instead of waiting.
 */
import Database from 'libsql';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DAY } from '../../src/core/day';
import { attributesOf, COLOR_GOLD, GOLD, VIP_EXPERIENCE, VIP_LEVEL } from '../player/attributes';
import { Text } from '../../src/core/texts';
import { ProductId } from '../../src/core/testing/ids';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { runBeforeHandlers, sendAtLogin } from '../core/handlers';
import { startServer } from '../main';
import type { Player } from '../core/Player';
import { mailboxOf } from '../social/mailbox';
import { Attachment } from '../../src/social/mailRules';
import { onPaid } from './payments';
import { answerOf } from '../testing/answerOf';
import { dataFolder } from '../testing/dataFolder';
import { logInAs } from '../testing/logInAs';

/**
 * A refused order is answered with the bare number of a text, which `order` passes on unchanged.
 */
const CARD_STILL_RUNS_TEXT = 110248;

let server: GameServer;
let player: Player;

beforeEach(async () => {
  server = await startServer({ forDevelopers: true });
  player = logInAs(server, 'payer');
  // Starts from zero so that the balances expected below are exactly what the purchases brought.
  attributesOf(player)[GOLD] = 0;
});
afterEach(() => server.close());

/**
 * Returns the order id, or the text number if the sale is refused.
 */
const order = (id: number) => {
  const answer = answerOf('ProtoPlayer_PlayerRechargeReq', { id, ext: '' }, new Context(server, player));
  return typeof answer === 'number' ? answer : (answer as { params: string[] }).params[0];
};
/**
 * Only the POST pays or cancels. A plain GET of the same address just shows the order.
 */
const visit = async (id: unknown, what = 'pay') =>
  (await fetch(`http://127.0.0.1:${server.port}/pay?order=${id}&do=${what}`, { method: 'POST' })).text();
const gold = () => attributesOf(player)[GOLD];

it('delivers an order once, when it is paid and not before', async () => {
  const id = order(ProductId.GOLD_FOR_68);
  const page = await (await fetch(`http://127.0.0.1:${server.port}/pay?order=${id}`)).text();
  expect(page).toContain('¥68');
  expect(gold()).toBe(0);
  // `settleOrder` removes the order before it delivers, so only one of the three visits finds it
  // open: 680 gold, doubled once, is 1360.
  await Promise.all([visit(id), visit(id), visit(id)]);
  expect([gold(), attributesOf(player)[VIP_EXPERIENCE], attributesOf(player)[VIP_LEVEL]]).toEqual([1360, 680, 3]);
  // The first purchase of a product brings twice the gold. Later purchases bring a smaller bonus.
  await visit(order(ProductId.GOLD_FOR_68));
  // 748 is 680 plus a bonus of 68.
  expect(gold()).toBe(1360 + 748);
});

it('a payment is saved before the page confirms it', async () => {
  // `afterEach` closes only the server that the variable holds at the end, so the first one must
  // be closed here.
  await server.close();
  const data = dataFolder();
  server = await startServer({ forDevelopers: true, data });
  player = logInAs(server, 'payer');
  // No save is requested after this one, and the order does not exist yet, so the purchase read
  // from the file must have been written while the payment was handled.
  server.save();
  expect(await visit(order(ProductId.GOLD_FOR_68))).toContain('Paid.');
  const file = new Database(join(data, 'world.db'));
  const { value } = file.prepare("SELECT value FROM slice WHERE name = 'payments'").get() as { value: string };
  file.close();
  expect(JSON.parse(value)).toMatchObject({ bought: { [ProductId.GOLD_FOR_68]: { count: 1 } } });
});

it('an order stays open if its delivery fails', async () => {
  const id = order(ProductId.GOLD_FOR_68);
  vi.spyOn(server, 'report').mockImplementation(() => {});
  let fails = true;
  // Payment callbacks run after the goods are credited, so a balance of 0 after the error shows
  // that the delivery was undone. The callback stays registered for later tests, which is why
  // `fails` must end as false.
  onPaid(() => {
    if (fails) throw new Error('something is wrong');
  });
  expect(await visit(id)).not.toContain('Paid.');
  expect(gold()).toBe(0);
  fails = false;
  expect(await visit(id)).toContain('Paid.');
  // Still the doubled amount: the failed attempt did not count as the first purchase.
  expect(gold()).toBe(1360);
});

it('the message about a payment comes after all that it brings, because windows refresh when they receive it', async () => {
  const id = order(ProductId.GOLD_FOR_68);
  const received: string[] = [];
  vi.spyOn(server, 'everyone', 'get').mockReturnValue([
    { player, push: (name: string, body: object) => received.push(`${name} ${JSON.stringify(body)}`) },
  ] as never);
  await visit(id);
  const at = (text: string) => received.findIndex((message) => message.includes(text));
  // `findIndex` gives -1 for a missing message, which would let the next check pass without any
  // VIP message.
  expect(at(`"${VIP_LEVEL}":3`)).toBeGreaterThanOrEqual(0);
  expect(at('ProtoPlayer_PlayerRechargeReq')).toBeGreaterThan(at(`"${VIP_LEVEL}":3`));
});

it('a payment made while disconnected is confirmed by one mail, which brings nothing again', async () => {
  const confirmations = () =>
    mailboxOf(player, server.now).mails.filter(({ title }) => title === 'Your purchase has arrived');
  const logIn = () => sendAtLogin(new Context(server, player));
  await visit(order(ProductId.GOLD_FOR_68));
  // The player is online and sends a heartbeat, so he has received the purchase.
  runBeforeHandlers('ProtoPlayer_PlayerHeartbeatReq', new Context(server, player), {});
  logIn();
  expect(confirmations()).toEqual([]);
  await visit(order(ProductId.GOLD_FOR_68));
  logIn();
  logIn();
  // Only the second purchase is listed, and the repeated login adds no second mail.
  expect(confirmations()).toMatchObject([{ rewards: `3:${GOLD}:748`, attachment: Attachment.CLAIMED }]);
  expect(gold()).toBe(1360 + 748);
});

it('delivers nothing for cancelled, expired and unknown orders', async () => {
  const cancelled = order(ProductId.GOLD_FOR_68);
  await visit(cancelled, 'cancel');
  await visit(cancelled);
  // The uid is real, so the player is found, but none of his orders has this id.
  await visit(`${player.uid}-${'0'.repeat(24)}`);
  const late = order(ProductId.GOLD_FOR_68);
  server.clockOffset += DAY;
  expect(await visit(late)).toContain('Nothing was paid');
  expect(gold()).toBe(0);
});

it('a card can be renewed only when few of its days are left', async () => {
  await visit(order(ProductId.WEEK_CARD));
  await visit(order(ProductId.WEEK_CARD));
  expect(order(ProductId.WEEK_CARD)).toBe(CARD_STILL_RUNS_TEXT);
  server.clockOffset += 8 * DAY;
  await visit(order(ProductId.WEEK_CARD));
  const { infos } = answerOf('ProtoPlayer_PlayerRechargeInfoReq', {}, new Context(server, player));
  expect(infos).toMatchObject([{ count: 3 }]);
  // Two cards give 14 days, 8 pass, and the third adds 7 to the remaining 6.
  expect(Math.round((infos[0].expire - server.now) / DAY)).toBe(13);
});

it('with colour gold, money buys colour gold, and colour gold buys everything else', async () => {
  server.colorGold = true;
  const held = () => attributesOf(player)[COLOR_GOLD];
  const buy = (id: number) => answerOf('ProtoPlayer_PlayerRechargeReq', { id, ext: '' }, new Context(server, player));
  expect(buy(ProductId.GOLD_FOR_COLOR_GOLD)).toBe(Text.NOT_ENOUGH);
  await visit(order(ProductId.GOLD_FOR_68));
  // Colour gold is not doubled on the first purchase.
  expect([held(), gold()]).toEqual([680, 0]);
  buy(ProductId.GOLD_FOR_COLOR_GOLD);
  buy(ProductId.WEEK_CARD);
  // Two purchases cost 300 and 120 colour gold. Only payments with money count for VIP.
  expect([held(), gold(), attributesOf(player)[VIP_EXPERIENCE]]).toEqual([260, 720, 680]);
  server.colorGold = false;
  expect(buy(ProductId.GOLD_FOR_COLOR_GOLD)).toBeTypeOf('number');
});
