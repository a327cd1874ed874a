import type { Browser } from 'playwright-core';
import { startServer } from '../../server/main';
import { SceneType } from '../../src/core/SceneType';
import { launchBrowser } from '../../tools/chromium';
import { servePage } from '../../tools/page';

const ROUNDS = 7;

/** Notes when the login scene stands. */
const WATCH = `(() => {
  const look = () => {
    const scenes = window.RERazo?.QF_SceneManage?.inst;
    if (scenes?.CurrSceneID === ${SceneType.LOGIN} && scenes.numChildren) window.shownAfter = performance.now();
    else requestAnimationFrame(look);
  };
  look();
})()`;

/** From navigation to the picture, with nothing of the site in the browser's cache. */
async function cold(browser: Browser, url: string, script = ''): Promise<number> {
  const context = await browser.newContext({ viewport: { width: 1334, height: 750 } });
  const page = await context.newPage();
  if (script) await page.addInitScript(script);
  await page.goto(url);
  const time = (await (await page.waitForFunction('window.shownAfter')).jsonValue()) as number;
  await context.close();
  return time;
}

const median = (times: number[]) => [...times].sort((a, b) => a - b)[times.length >> 1];

export async function run(): Promise<string[]> {
  const server = await startServer();
  const site = await servePage({ gamePort: server.port, bundled: true });
  const modules = await servePage();
  const browser = await launchBrowser();
  const bare = () => cold(browser, `${modules.url}@fs${process.cwd()}/tests/bench/page/bare.html`);
  const game = () => cold(browser, site.url, WATCH);
  try {
    // The server prepares its files at the first visit.
    await bare();
    await game();
    const times = { bare: [] as number[], game: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.bare.push(await bare());
      times.game.push(await game());
    }
    // Both visits of a round meet the same load of the machine.
    const ratio = median(times.game.map((time, round) => time / times.bare[round]));
    const least = median(times.bare);
    const ours = median(times.game);
    return [
      `the login scene stands after ${ratio.toFixed(2)} times the time of a bare PixiJS page (${ours.toFixed(0)} against ${least.toFixed(0)} ms)`,
    ];
  } finally {
    await browser.close();
    await site.close();
    await modules.close();
    await server.close();
  }
}
