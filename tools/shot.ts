import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { Finger } from '../tests/browser/Finger';
import type * as InPage from '../tests/browser/inPage';
import { launchBrowser } from './chromium';
import { buildContent } from './content/build';
import { servePage } from './page';

const HELP = `npm run shot -- SHOP_DLG [more panels, or components such as Shop/Shop] [--size 667x375] [--out file.png]
npm run shot -- --account Anna --click gro_menu_down/Shop --click 640,500     the game itself, after these clicks
npm run shot -- --url / --wait 5000                                           a page of the site`;
const ARRIVAL = 60_000;
const APPEARANCE = 15_000;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    size: { type: 'string', default: '1334x750' },
    out: { type: 'string' },
    wait: { type: 'string' },
    url: { type: 'string' },
    account: { type: 'string' },
    click: { type: 'string', multiple: true, default: [] },
    help: { type: 'boolean' },
  },
});
/** Milliseconds before a picture; in the game the server's answers come first. */
const pause = Number(values.wait ?? (values.account ? 1500 : 300));

/** Where the page finds a file of this folder, in quotes. */
const addressOf = (file: string) => JSON.stringify(`/@fs${pathToFileURL(file).pathname}`);

/** Asks the module that browser tests use as well; it meets the game's own objects in the page. */
function inPage<K extends keyof typeof InPage>(
  page: Page,
  name: K,
  ...args: Parameters<(typeof InPage)[K]>
): Promise<ReturnType<(typeof InPage)[K]>> {
  const module = addressOf('tests/browser/inPage.ts');
  return page.evaluate(`import(${module}).then((module) => module.${name}(...${JSON.stringify(args)}))`);
}

/** Waits until the object is there and can be tapped. */
async function placeOf(page: Page, path: string, timeout = APPEARANCE): Promise<InPage.Found> {
  for (const end = Date.now() + timeout; ; await page.waitForTimeout(100)) {
    const found = await inPage(page, 'find', path);
    if (found && !found.obstacle) return found;
    if (Date.now() < end) continue;
    throw found
      ? `"${path}" stays ${found.obstacle}`
      : `"${path}" did not appear. On the screen:\n${await inPage(page, 'outline')}`;
  }
}

/** A point "640,500", or names as in browser tests: "SHOP_DLG/btn_OK". */
async function click(page: Page, target: string): Promise<void> {
  const [, x, y] = /^(\d+),(\d+)$/.exec(target) ?? [];
  const place = x ? { x: Number(x), y: Number(y) } : await placeOf(page, target);
  await new Finger(page).tap(place);
  await inPage(page, 'watch', 'COMMON_ONLOADING', 'gone', APPEARANCE);
  await page.waitForTimeout(pause);
}

async function main(): Promise<void> {
  const { account, url = account ? '/' : undefined } = values;
  if (values.help || (!positionals.length && !url)) return console.log(HELP);
  await buildContent();
  // It reads what has just been built.
  const { startServer } = await import('../server/main');
  const server = url ? await startServer({ forDevelopers: true }) : null;
  const site = await servePage({ gamePort: server?.port });
  const browser = await launchBrowser();
  const [width, height] = values.size.split('x').map(Number);
  const page = await browser.newPage({ viewport: { width, height } });
  page.on('console', (line) => {
    if (line.type() !== 'debug' && !line.text().includes('[vite]')) console.log(`  ${line.type()}: ${line.text()}`);
  });
  page.on('pageerror', (error) => console.log(`  error: ${error.stack}`));
  if (account) {
    const login = JSON.stringify(`${account}||secret||0||0`);
    await page.addInitScript(`Object.assign(window, { autoSid: 1, getUidAndtoken: () => ${login} })`);
  }
  for (const show of positionals.length ? positionals : ['']) {
    await page.goto(
      url
        ? new URL(url, site.url).href
        : `${site.url}gallery.html?${show.includes('/') ? 'show' : 'panel'}=${encodeURIComponent(show)}`,
    );
    await page
      .waitForSelector('body[data-ready]', { timeout: 30_000, state: 'attached' })
      .catch(() => console.log('  the page did not get ready'));
    const failure = await page.getAttribute('body', 'data-failure');
    if (failure) throw failure;
    if (account) {
      // Without them the day's sign-in and other news would lie over what is to be seen.
      await page.evaluate(`import(${addressOf('tests/browser/hooks.ts')})`);
      // Here the processor draws: the game would offer its light display.
      await page.evaluate('RERazo.ManageBasis.CharData.ShowEasyModel = true');
      await placeOf(page, 'WMapScene/city_1', ARRIVAL);
    }
    await page.waitForTimeout(pause);
    for (const target of values.click) await click(page, target);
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
