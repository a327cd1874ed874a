import { parseArgs } from 'node:util';
import { startServer } from '../server/main';
import { launchBrowser } from './chromium';
import { buildContent } from './content/build';
import { servePage } from './page';

const HELP = `npm run shot -- Shop/Shop [more components or panels, as COMMON_MESSAGEBOX] [--size 667x375] [--out file.png]
npm run shot -- --url / --wait 5000 --click 640,500 --click 100,100     the game itself; a picture after the last click`;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    size: { type: 'string', default: '1334x750' },
    out: { type: 'string' },
    wait: { type: 'string', default: '300' },
    url: { type: 'string' },
    click: { type: 'string', multiple: true, default: [] },
    help: { type: 'boolean' },
  },
});

async function main(): Promise<void> {
  if (values.help || (!positionals.length && !values.url)) return console.log(HELP);
  await buildContent();
  const server = values.url ? await startServer() : null;
  const site = await servePage({ gamePort: server?.port });
  const browser = await launchBrowser();
  const [width, height] = values.size.split('x').map(Number);
  const page = await browser.newPage({ viewport: { width, height } });
  page.on('console', (line) => {
    if (line.type() !== 'debug' && !line.text().includes('[vite]')) console.log(`  ${line.type()}: ${line.text()}`);
  });
  page.on('pageerror', (error) => console.log(`  error: ${error.stack}`));
  for (const show of positionals.length ? positionals : ['']) {
    await page.goto(
      values.url
        ? new URL(values.url, site.url).href
        : `${site.url}gallery.html?${show.includes('/') ? 'show' : 'panel'}=${encodeURIComponent(show)}`,
    );
    await page
      .waitForSelector('body[data-ready]', { timeout: 30_000, state: 'attached' })
      .catch(() => console.log('  the page did not get ready'));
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
  await site.close();
  await server?.close();
}

main().then(
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
