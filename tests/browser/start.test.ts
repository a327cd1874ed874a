import { expect, inject, onTestFinished, test } from 'vitest';
import { SceneType } from '../../src/core/SceneType';
import { servePage } from '../../tools/page';
import { Game } from './Game';

test('the page starts and draws', async () => {
  const game = await Game.open();
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.page.evaluate('document.querySelector("canvas").width')).toBeGreaterThan(0);
});

test('the bundled page that players open comes to the login', async () => {
  const site = await servePage({ gamePort: inject('gamePort'), bundled: true });
  onTestFinished(() => site.close());
  const game = await Game.open();
  await game.page.goto(site.url);
  await expect
    .poll(() => game.page.evaluate('RERazo.QF_SceneManage?.CurrSceneID'), { timeout: 30_000 })
    .toBe(SceneType.LOGIN);
});
