import { join } from 'node:path';
import { expect, inject, onTestFinished, test } from 'vitest';
import { SceneType } from '../../src/core/SceneType';
import { servePage } from '../../tools/page';
import { MOST_START_KB, publish } from '../../tools/publish';
import { serveFiles } from '../../tools/serveFiles';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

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
  await expect.poll(() => game.page.evaluate('RERazo.QF_SceneManage?.CurrSceneID')).toBe(SceneType.LOGIN);
});

test('the published game starts from few bytes and lets a player in, also in a folder of its host', async () => {
  const host = dataFolder();
  expect(await publish(join(host, 'war'), inject('gamePort'))).toBeLessThan(MOST_START_KB);
  const site = await serveFiles([host]);
  onTestFinished(() => site.close());
  const game = await Game.open({ account: 'published' });
  await game.page.goto(`${site.url}war/`);
  await expect.poll(() => game.page.evaluate('RERazo.QF_SceneManage?.CurrSceneID')).toBe(SceneType.WMAP);
});
