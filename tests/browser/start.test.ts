import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, inject, onTestFinished, test } from 'vitest';
import { SceneType } from '../../src/core/SceneType';
import { servePage } from '../../tools/page';
import { serveFiles } from '../../tools/serveFiles';
import { Game } from './Game';
import { dataFolder } from '../../server/testing/dataFolder';

test('the page starts and draws the game', async () => {
  const game = await Game.open();
  await game.page.waitForSelector('body[data-ready]', { state: 'attached' });
  expect(await game.page.evaluate('document.querySelector("canvas").width')).toBeGreaterThan(0);
});

test('the bundled page opens the login', async () => {
  const site = await servePage({ gamePort: inject('gamePort'), bundled: true });
  onTestFinished(() => site.close());
  const game = await Game.open();
  await game.page.goto(site.url);
  await expect.poll(() => game.page.evaluate('RERazo.QF_SceneManage?.CurrSceneID')).toBe(SceneType.LOGIN);
});

test('a request that arrives as soon as the port opens gets the game', async () => {
  const unused = await serveFiles([]);
  await unused.close();
  const site = servePage({ port: Number(new URL(unused.url).port), bundled: true });
  onTestFinished(async () => (await site).close());
  let response: Response | undefined;
  while (!response) response = await fetch(unused.url).catch(() => undefined);
  expect(await response.text()).toContain('War of Cities</title>');
});

test('the published game loads few bytes and lets a player in, also from a subfolder of its host', async () => {
  const host = dataFolder();
  // Publish the game in a separate process, which frees its memory at the end. `publish.ts` fails if the start of the
  // game loads too many bytes.
  await promisify(execFile)(process.execPath, ['--import', 'tsx', 'tools/publish.ts', join(host, 'war')], {
    env: { ...process.env, GAME_PORT: String(inject('gamePort')) },
  });
  const site = await serveFiles([host]);
  onTestFinished(() => site.close());
  const game = await Game.open({ account: 'published' });
  await game.page.goto(`${site.url}war/`);
  await expect.poll(() => game.page.evaluate('RERazo.QF_SceneManage?.CurrSceneID')).toBe(SceneType.WMAP);
});

test.each([
  ['finger', 390],
  ['mouse', 750],
])(
  'a single accidental "Back" by %s does not leave the game, also after a reload; a second one does',
  async (_, height) => {
    const elsewhere = `${inject('site')}/version.json`;
    const game = await Game.open({ height, prepare: (page) => page.goto(elsewhere) });
    const { page } = game;
    // Finishes all animations before the check. The hint that a second "Back" leaves the game must not fade out,
    // however long the player waits.
    const fade =
      'document.getAnimations().forEach((one) => one.finish()), getComputedStyle(document.getElementById("leaving")).opacity';
    const isAsked = async () => (await page.isVisible('#leaving')) && (await page.evaluate(fade)) === '1';
    const before = await page.evaluate('history.length');
    for (const round of ['new', 'reloaded']) {
      await game.at('LoginScene');
      for (let slips = 0; slips < 2; slips++) {
        await game.finger.tap({ x: 300, y: 300 });
        await expect.poll(() => page.evaluate('history.state')).toBe('playing');
        expect(await isAsked()).toBe(false);
        if (round === 'new' && slips) await page.reload();
        await page.goBack();
        await expect.poll(isAsked).toBe(true);
      }
      expect(await page.evaluate('history.length')).toBe(Number(before) + 1);
    }
    await page.goBack();
    expect(page.url()).toBe(elsewhere);
  },
);

test('a browser without WebGL shows the reason why the game cannot start', async () => {
  const game = await Game.open({
    allowed: /./,
    script: `const { getContext } = HTMLCanvasElement.prototype;
      HTMLCanvasElement.prototype.getContext = function (kind, ...more) {
        return kind.includes('webgl') ? null : getContext.call(this, kind, ...more);
      };`,
  });
  await expect.poll(() => game.page.innerText('#unable')).toContain('WebGL');
});
