import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { startServer } from '../../server/main';
import { browserOptions } from '../../tools/chromium';
import { buildContent } from '../../tools/content/build';
import { servePage } from '../../tools/page';

declare module 'vitest' {
  interface ProvidedContext {
    site: string;
    gamePort: number;
    browser: string;
  }
}

/** One game server, one web server and one browser for all files. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  await buildContent();
  const server = await startServer();
  const site = await servePage({ gamePort: server.port });
  const browser = await chromium.launchServer(browserOptions());
  project.provide('site', site.url);
  project.provide('gamePort', server.port);
  project.provide('browser', browser.wsEndpoint());
  return async () => {
    await browser.close();
    await site.close();
    await server.close();
  };
}
