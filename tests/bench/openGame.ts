import type { Page } from 'playwright-core';
import { resolve } from 'node:path';
import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { launchBrowser } from '../../tools/chromium';
import { servePage, type SourcePage } from '../../tools/page';

/** Serves the sources to all measurements, so that they are read once; each has a game server of its own, on the same port. */
let site: (SourcePage & { gamePort: number }) | null = null;

interface RunningGame {
  page: Page;
  server: GameServer;
  /** Calls a function of tests/bench/page inside the page. */
  call<T>(module: string, name: string, ...args: unknown[]): Promise<T>;
}

/** A new account stands on the world map, with a server and a browser of its own. */
export async function withGame(measure: (game: RunningGame) => Promise<string[]>): Promise<string[]> {
  const server = await startServer({ port: site?.gamePort });
  site ??= { ...(await servePage({ gamePort: server.port })), gamePort: server.port };
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage({ viewport: { width: 667, height: 375 } });
    page.on('pageerror', (error) => console.error(error.stack));
    await page.addInitScript("Object.assign(window, { autoSid: 1, getUidAndtoken: () => 'measured||secret||0||0' })");
    await page.goto(site.url);
    const call = <T>(module: string, name: string, ...args: unknown[]) =>
      page.evaluate(
        `import(${JSON.stringify(`/@fs${resolve(`tests/bench/page/${module}.ts`)}`)}).then((module) => module[${JSON.stringify(name)}](...${JSON.stringify(args)}))`,
      ) as Promise<T>;
    await page.waitForSelector('body[data-ready]', { state: 'attached' });
    await call('scenes', 'enter');
    return await measure({ page, server, call });
  } finally {
    await browser.close();
    await server.close();
  }
}
