import type { Page } from 'playwright-core';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { launchBrowser } from '../../tools/chromium';
import { buildContent } from '../../tools/content/build';
import { hostServices, picturesOnDemand } from '../../tools/hostServices';
import type { Page as Site } from '../../tools/page';
import { serveFiles } from '../../tools/serveFiles';
import { buildSite } from '../../tools/site';

const FOLDER = '.cache/bench';
let built: Promise<void> | null = null;

async function build(): Promise<void> {
  await buildContent();
  const script = '../tests/bench/page/index.ts';
  await buildSite({ out: FOLDER, scripts: { '/index.html': script, '/gallery.html': script } });
}

/** Serves the game and the gallery (a page that shows all screens), which are built once for all measurements. */
export async function openSite(gamePort = 0): Promise<Site> {
  await (built ??= build());
  return serveFiles([FOLDER, 'build'], [hostServices(gamePort), picturesOnDemand()]);
}

interface RunningGame {
  page: Page;
  server: GameServer;
  /** Calls a function of tests/bench/page inside the page. */
  call<T>(module: string, name: string, ...args: unknown[]): Promise<T>;
}

/** Runs a measurement with a new account on the world map. It has its own server and browser. */
export async function withGame(measure: (game: RunningGame) => Promise<string[]>): Promise<string[]> {
  const server = await startServer();
  const site = await openSite(server.port);
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage({ viewport: { width: 667, height: 375 } });
    page.on('pageerror', (error) => console.error(error.stack));
    await page.addInitScript("Object.assign(window, { autoSid: 1, getUidAndtoken: () => 'measured||secret||0||0' })");
    await page.goto(site.url);
    const call = <T>(module: string, name: string, ...args: unknown[]) =>
      page.evaluate(`measured.${module}.${name}(...${JSON.stringify(args)})`) as Promise<T>;
    await page.waitForSelector('body[data-ready]', { state: 'attached' });
    await call('scenes', 'enter');
    return await measure({ page, server, call });
  } finally {
    await browser.close();
    await site.close();
    await server.close();
  }
}
