import { expect, onTestFinished, test } from 'vitest';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import { startServer } from '../../server/main';
import { Game } from './Game';
import { logInAs } from '../../server/testing/logInAs';

test('gold arrives after the payment, and only once even after several taps', async () => {
  const server = await startServer({ forDevelopers: true });
  onTestFinished(() => server.close());
  const game = await Game.enter({ account: 'payer', gamePort: server.port });
  const player = [...server.everyone][0].player!;
  const before = attributesOf(player)[GOLD];
  await game.click('com_player_head/VipBtn');
  await game.click('RECHARGE_DLG/btn_Gold');
  await game.finger.tapFast(await game.ready('RECHARGE_DLG/lod_money'), 3);
  await game.at('PAY_SDK_POP');
  expect(attributesOf(player)[GOLD]).toBe(before);
  await game.page.frameLocator('iframe').getByText('Pay', { exact: true }).click();
  await game.gone('PAY_SDK_POP');
  expect(attributesOf(player)[GOLD]).toBe(before + 2 * 6480);
  // The repeated taps have left no second order.
  expect(player.record.slices.payments).toMatchObject({ orders: [], bought: { 6: { count: 1 } } });
});

test('the first offer opens by itself and disappears after the payment', async () => {
  const server = await startServer({ forDevelopers: true });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'guest');
  attributesOf(player)[LEVEL] = 15;
  const game = await Game.enter({ account: 'guest', gamePort: server.port, script: 'window.showsOffers = true' });
  await game.at('TRIGGER_GIFT');
  const before = attributesOf(player)[GOLD];
  await game.click('TRIGGER_GIFT/btn_buy');
  await game.page.frameLocator('iframe').getByText('Pay', { exact: true }).click();
  await game.at('COMMON_OBTAIN_DIALOG');
  await game.gone('TRIGGER_GIFT');
  expect(attributesOf(player)[GOLD]).toBe(before + 180);
  expect(await game.inPage('find', 'triggerGift')).toBeNull();
});
