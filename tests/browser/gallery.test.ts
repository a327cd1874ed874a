import { expect, test } from 'vitest';
import { Game } from './Game';

test('every component of every package opens, and leaves nothing behind', async () => {
  const game = await Game.open({ path: 'gallery.html', width: 334, height: 188 });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.inPage('checkAll')).toEqual([]);
});

test('a still screen is not drawn again, a moving one is', async () => {
  const game = await Game.open({
    path: 'gallery.html?show=Common/Win_MessageBox',
    width: 334,
    height: 188,
    script: 'window.seen = true',
  });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.inPage('drawings', 500, false)).toBe(0);
  expect(await game.inPage('drawings', 1000, true)).toBeGreaterThan(2);
});

test('panels open with their samples, close, and leave nothing behind', async () => {
  const game = await Game.open({
    path: 'gallery.html',
    width: 334,
    height: 188,
    // Only some channels have these heroes and agreements.
    allowed: /404.*\/(gua|res\/spine\/hero)\//,
  });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.inPage('checkPanels')).toEqual([]);
});
