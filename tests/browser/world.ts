import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { unzipSync, zipSync } from 'fflate';
import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { startServer } from '../../server/main';
import { browserOptions } from '../../tools/chromium';
import { buildContent } from '../../tools/content/build';
import { hostServices } from '../../tools/hostServices';
import { serveFiles } from '../../tools/serveFiles';
import { buildSite } from '../../tools/site';
import { pictureSizes } from './pictureSizes';

declare module 'vitest' {
  interface ProvidedContext {
    site: string;
    gamePort: number;
    browser: string;
    /** Milliseconds that a test waits for a change in the page. */
    patience: number;
  }
}

const SITE = resolve('.cache/site');

/**
 * Browser features that read and compile files in other threads. For local files they cost more time than they save.
 */
const DISABLED_FEATURES = ['ScriptStreaming', 'BackgroundResourceFetch'];

/** Copies a ZIP archive of the built content without compression, so that not every page has to inflate it. */
function writeUncompressed(archive: string): void {
  mkdirSync(dirname(join(SITE, archive)), { recursive: true });
  writeFileSync(join(SITE, archive), zipSync(unzipSync(readFileSync(join('build', archive))), { level: 0 }));
}

/** Starts the game server, web server and browser that all test files share. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  await buildContent();
  // The test runner formats stack traces by its own source maps. For a file that cannot be compiled this fails, and hides
  // the message with the name of the file.
  Object.assign(Error, { prepareStackTrace: undefined });
  await buildSite({
    out: SITE,
    scripts: { '/index.html': '../tests/browser/hooks.ts', '/gallery.html': '../tests/browser/galleryHooks.ts' },
  });
  const server = await startServer();
  writeFileSync(`${SITE}/sizes.json`, JSON.stringify(pictureSizes('build')));
  writeUncompressed('data/template.zip');
  const site = await serveFiles([SITE, 'build'], [hostServices(server.port)]);
  const { args = [], ...options } = browserOptions(DISABLED_FEATURES);
  const browser = await chromium.launchServer({
    ...options,
    args: [
      ...args,
      // Most pages are never drawn and need no graphics card.
      '--disable-gpu-compositing',
      '--process-per-site',
      // Pages close so soon that the slowest optimizations of their code do not pay off.
      '--js-flags=--no-turbofan',
    ],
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
