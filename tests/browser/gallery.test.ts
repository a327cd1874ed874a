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

test('a screen is whole again after the graphics card has gone and come back', async () => {
  const game = await Game.open({
    path: 'gallery.html?panel=TASK_DLG',
    width: 334,
    height: 188,
    script: 'window.seen = true',
  });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  // Above them something glows.
  const rows = () => game.page.screenshot({ clip: { x: 54, y: 60, width: 275, height: 128 } });
  await game.inPage('draw');
  const before = await rows();
  await game.page.evaluate(async () => {
    const canvas = document.querySelector('canvas')!;
    const card = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
    const hears = (event: string) =>
      new Promise((resolve) => canvas.addEventListener(event, () => setTimeout(resolve)));
    card.loseContext();
    await hears('webglcontextlost');
    card.restoreContext();
    await hears('webglcontextrestored');
  });
  await game.inPage('draw');
  expect((await rows()).equals(before)).toBe(true);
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
