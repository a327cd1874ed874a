import type { Browser } from 'playwright-core';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { startServer } from '../../server/main';
import { SceneType } from '../../src/core/SceneType';
import { launchBrowser } from '../../tools/chromium';
import { hostServices } from '../../tools/hostServices';
import { serveFiles } from '../../tools/serveFiles';
import { buildSite } from '../../tools/site';

const ROUNDS = 5;

/** Records when the login scene is complete. */
const RECORD_LOGIN_TIME = `(() => {
  const look = () => {
    const scenes = window.RERazo?.QF_SceneManage?.inst;
    if (scenes?.CurrSceneID === ${SceneType.LOGIN} && scenes.getChildAt(0)?.numChildren) window.shownAfter = performance.now();
    else requestAnimationFrame(look);
  };
  look();
})()`;

/** Milliseconds from opening the page until it is shown, with an empty browser cache. */
async function loadTime(browser: Browser, url: string, script = ''): Promise<number> {
  const context = await browser.newContext({ viewport: { width: 1334, height: 750 } });
  const page = await context.newPage();
  if (script) await page.addInitScript(script);
  await page.goto(url);
  const time = (await (await page.waitForFunction('window.shownAfter')).jsonValue()) as number;
  await context.close();
  return time;
}

const median = (times: number[]) => [...times].sort((a, b) => a - b)[times.length >> 1];

/** Builds the game's page and a minimal PixiJS page in the same way. */
async function buildPages(folder: string): Promise<void> {
  await buildSite({ out: join(folder, 'game') });
  await build({
    root: resolve('tests/bench/page'),
    configFile: false,
    logLevel: 'error',
    build: {
      target: 'es2022',
      outDir: join(folder, 'bare'),
      rolldownOptions: { input: resolve('tests/bench/page/bare.html') },
    },
  });
}

export async function run(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), 'start-'));
  await buildPages(folder);
  const server = await startServer();
  const site = await serveFiles([join(folder, 'game'), 'build'], [hostServices(server.port)]);
  const peer = await serveFiles([join(folder, 'bare')]);
  const browser = await launchBrowser();
  const bare = () => loadTime(browser, `${peer.url}bare.html`);
  const game = () => loadTime(browser, site.url, RECORD_LOGIN_TIME);
  try {
    // The first visits are not measured, because they start the browser's own processes.
    await bare();
    await game();
    const times = { bare: [] as number[], game: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.bare.push(await bare());
      times.game.push(await game());
    }
    // The two visits of each round are compared, since the machine was equally busy during both.
    const ratio = median(times.game.map((time, round) => time / times.bare[round]));
    const least = median(times.bare);
    const ours = median(times.game);
    return [
      `the login scene stands after ${ratio.toFixed(2)} times the time of a bare PixiJS page (${ours.toFixed(0)} against ${least.toFixed(0)} ms)`,
    ];
  } finally {
    await browser.close();
    await site.close();
    await peer.close();
    await server.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
