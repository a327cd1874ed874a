import { expect, test } from 'vitest';
import { Game } from './Game';

test('the page starts and draws', async () => {
  const game = await Game.open();
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.page.evaluate('document.querySelector("canvas").width')).toBeGreaterThan(0);
});
