import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findChromium } from './chromium';
import { buildContent } from './content/build';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    size: { type: 'string', default: '1334x750' }, out: { type: 'string' }, wait: { type: 'string', default: '300' }, url: { type: 'string' },
    click: { type: 'string', multiple: true, default: [] },
  },
});

/** A screenshot of components by address, or of a page of the game. */
async function main(): Promise<void> {
  await buildContent();
  const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
  await server.listen();
  const address = server.resolvedUrls!.local[0];
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader'] });
  const [width, height] = values.size.split('x').map(Number);
  const page = await browser.newPage({ viewport: { width, height } });
  page.on('console', (line) => {
    if (line.type() !== 'debug' && !line.text().includes('[vite]')) console.log(`  ${line.type()}: ${line.text()}`);
  });
  page.on('pageerror', (error) => console.log(`  error: ${error.stack}`));
  for (const show of positionals.length ? positionals : ['']) {
    await page.goto(values.url ? new URL(values.url, address).href : `${address}gallery.html?show=${encodeURIComponent(show)}`);
    await page.waitForSelector('body[data-ready]', { timeout: 30_000, state: 'attached' }).catch(() => console.log('  the page did not get ready'));
    await page.waitForTimeout(Number(values.wait));
    for (const point of values.click) {
      const [x, y] = point.split(',').map(Number);
      await page.mouse.click(x, y);
      await page.waitForTimeout(Number(values.wait));
    }
    const file = values.out ?? `/tmp/shot-${(show || 'page').replace(/\W+/g, '-')}.png`;
    await page.screenshot({ path: file });
    console.log(file);
  }
  await browser.close();
  await server.close();
}

main().catch((error) => {
  console.error(error);
  process.exit(1);
});
