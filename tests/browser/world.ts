import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { unzipSync, zipSync } from 'fflate';
import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { startServer } from '../../server/main';
import { browserOptions } from '../../tools/chromium';
import { buildContent } from '../../tools/content/build';
import { hostServices, picturesOnDemand } from '../../tools/hostServices';
import { serveFiles } from '../../tools/serveFiles';
import { buildSite } from '../../tools/site';
import { pictureSizes } from './pictureSizes';

declare module 'vitest' {
  interface ProvidedContext {
    site: string;
    gamePort: number;
    browser: string;
    /** Milliseconds for what is to happen in the page. */
    patience: number;
  }
}

const SITE = resolve('.cache/site');

/** Files come from this machine: to read and compile them in other threads costs more than it saves. */
const DISABLED = ['ScriptStreaming', 'BackgroundResourceFetch'];

/** Each page would inflate the same archive. */
function writeUnpacked(archive: string): void {
  mkdirSync(dirname(join(SITE, archive)), { recursive: true });
  writeFileSync(join(SITE, archive), zipSync(unzipSync(readFileSync(join('build', archive))), { level: 0 }));
}

const missing = (path: string) => console.warn(`A published game lacks ${path}: see tools/content/pictures.`);

/** One game server, one web server and one browser for all files. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  await buildContent();
  await buildSite({
    out: SITE,
    scripts: { '/index.html': '../tests/browser/hooks.ts', '/gallery.html': '../tests/browser/galleryHooks.ts' },
  });
  const server = await startServer();
  writeFileSync(`${SITE}/sizes.json`, JSON.stringify(pictureSizes('build')));
  writeUnpacked('data/template.zip');
  const site = await serveFiles([SITE, 'build'], [hostServices(server.port), picturesOnDemand(missing)]);
  const { args = [], ...options } = browserOptions(DISABLED);
  // Most pages are never drawn: their windows need no graphics card.
  const browser = await chromium.launchServer({
    ...options,
    args: [...args, '--disable-gpu-compositing', '--process-per-site'],
  });
  project.provide('site', site.url);
  project.provide('gamePort', server.port);
  project.provide('browser', browser.wsEndpoint());
  return async () => {
    await browser.close();
    await site.close();
    await server.close();
  };
}
