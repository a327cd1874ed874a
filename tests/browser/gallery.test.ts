import { expect, test } from 'vitest';
import { Game } from './Game';

test('every component of every package opens and leaves no objects behind', async () => {
  const game = await Game.open({ path: 'gallery.html', width: 334, height: 188 });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.inPage('checkAll')).toEqual([]);
});

test('a still screen is not drawn again, but a moving one is', async () => {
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

test('a screen looks the same after the graphics card was lost and restored', async () => {
  const game = await Game.open({
    path: 'gallery.html?panel=TASK_DLG',
    width: 334,
    height: 188,
    script: 'window.seen = true',
  });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  // Compare only the list rows, because an effect above them is animated.
  const rows = () => game.page.screenshot({ clip: { x: 54, y: 60, width: 275, height: 128 } });
  await game.inPage('draw');
  const before = await rows();
  await game.page.evaluate(async () => {
    const canvas = document.querySelector('canvas')!;
    const card = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
    const nextEvent = (event: string) =>
      new Promise((resolve) => canvas.addEventListener(event, () => setTimeout(resolve)));
    card.loseContext();
    await nextEvent('webglcontextlost');
    card.restoreContext();
    await nextEvent('webglcontextrestored');
  });
  await game.inPage('draw');
  expect((await rows()).equals(before)).toBe(true);
});

test('panels open with sample data, close, and leave no objects behind', async () => {
  const game = await Game.open({
    path: 'gallery.html',
    width: 334,
    height: 188,
    // Some heroes and user agreements exist only on certain platforms, so their files may be missing here.
    allowed: /404.*\/(gua|res\/spine\/hero)\//,
  });
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.inPage('checkPanels')).toEqual([]);
});
