import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import type { Page, Request } from 'playwright-core';
import { Finger } from '../tests/browser/Finger';
import type * as InPage from '../tests/browser/inPage';
import { launchBrowser } from './chromium';
import { buildContent } from './content/build';
import { servePage } from './page';

const HELP = `npm run shot -- SHOP_DLG [more panels, or components such as Shop/Shop] [--size 667x375] [--out file.png]
npm run shot -- --account Anna --click gro_menu_down/Shop --click 640,500     the game itself, after these clicks
npm run shot -- --url / --wait 5000                                           a page of the site`;
const LOGIN_TIMEOUT_MS = 60_000;
const OBJECT_TIMEOUT_MS = 15_000;
const LOADING_TIMEOUT_MS = 30_000;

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
/** Milliseconds to wait before a screenshot. In the game the replies of the server must arrive first. */
const pauseMs = Number(values.wait ?? (values.account ? 1500 : 300));

/**
 * Lets the page draw only about ten frames a second. Without a graphics card, each frame takes several processors for
 * some milliseconds.
 */
const DRAW_SELDOM = `{
  const draw = window.requestAnimationFrame;
  window.requestAnimationFrame = (callback) => setTimeout(() => draw(callback), 90);
  window.cancelAnimationFrame = clearTimeout;
}`;

/** The address under which the page can import a file of this project, in quotes. */
const addressOf = (file: string) => JSON.stringify(`/@fs${pathToFileURL(file).pathname}`);

/** Calls a function of the module that browser tests use. In the page it works with the game's own objects. */
function inPage<K extends keyof typeof InPage>(
  page: Page,
  name: K,
  ...args: Parameters<(typeof InPage)[K]>
): Promise<ReturnType<(typeof InPage)[K]>> {
  const module = addressOf('tests/browser/inPage.ts');
  return page.evaluate(`import(${module}).then((module) => module.${name}(...${JSON.stringify(args)}))`);
}

/** Waits until the object is visible and can be tapped. */
async function waitForObject(page: Page, path: string, timeout = OBJECT_TIMEOUT_MS): Promise<InPage.Found> {
  const end = Date.now() + timeout;
  const find = () => inPage(page, 'find', path);
  let found = await find();
  while ((!found || found.obstacle) && Date.now() < end) {
    await page.waitForTimeout(100);
    found = await find();
  }
  if (!found) throw `"${path}" did not appear. The screen shows:\n${await inPage(page, 'outline')}`;
  if (found.obstacle) throw `"${path}" cannot be tapped: ${found.obstacle}`;
  return found;
}

/** Requests of the page that have no complete answer yet. */
const openRequests = new Set<Request>();
let lastAnswerAt = 0;

function watchRequests(page: Page): void {
  const answered = (request: Request) => {
    openRequests.delete(request);
    lastAnswerAt = Date.now();
  };
  page.on('request', (request) => openRequests.add(request));
  page.on('requestfinished', answered);
  page.on('requestfailed', answered);
}

/** Waits until the page has loaded nothing for a while. On a busy machine, windows need longer for their pictures. */
async function waitUntilLoaded(page: Page): Promise<void> {
  const end = Date.now() + LOADING_TIMEOUT_MS;
  await page.waitForTimeout(pauseMs);
  while ((openRequests.size || Date.now() - lastAnswerAt < pauseMs) && Date.now() < end) await page.waitForTimeout(50);
}

/** Taps a point such as "640,500", or an object by its path as in browser tests, such as "SHOP_DLG/btn_OK". */
async function click(page: Page, target: string): Promise<void> {
  const [, x, y] = /^(\d+),(\d+)$/.exec(target) ?? [];
  const place = x ? { x: Number(x), y: Number(y) } : await waitForObject(page, target);
  await new Finger(page).tap(place);
  // The loading screen covers what the tap opens.
  await inPage(page, 'watch', 'COMMON_ONLOADING', 'gone', OBJECT_TIMEOUT_MS);
  await waitUntilLoaded(page);
}

/** Prints the messages and errors of a page, without those for its developers. */
function printMessages(page: Page): void {
  page.on('console', (line) => {
    if (line.type() !== 'debug' && !line.text().includes('[vite]')) console.log(`  ${line.type()}: ${line.text()}`);
  });
  page.on('pageerror', (error) => console.log(`  error: ${error.stack}`));
}

/** Lets the game log in by itself: the page around it can name an account and a server. */
async function logInAs(page: Page, account: string): Promise<void> {
  const serverId = 1;
  const login = JSON.stringify(`${account}||secret||0||0`);
  await page.addInitScript(`Object.assign(window, { autoSid: ${serverId}, getUidAndtoken: () => ${login} })`);
}

/** The address of the gallery with a panel such as "SHOP_DLG", or with a component such as "Shop/Shop". */
const galleryPage = (shown: string): string =>
  `gallery.html?${shown.includes('/') ? 'show' : 'panel'}=${encodeURIComponent(shown)}`;

/**
 * Makes the clicks that the command names, and writes screenshots: of panels and components in the gallery, of the game
 * itself (`--account`), or of another page (`--url`).
 */
async function main(): Promise<void> {
  const { account, url: pageOfSite = account ? '/' : undefined } = values;
  const showsGallery = !pageOfSite;
  if (values.help || (showsGallery && !positionals.length)) return console.log(HELP);
  await buildContent();
  // Imported after the build, because the server reads the content when it is imported.
  const { startServer } = await import('../server/main');
  const server = showsGallery ? null : await startServer({ forDevelopers: true });
  const site = await servePage({ gamePort: server?.port });

  const browser = await launchBrowser();
  const [width, height] = values.size.split('x').map(Number);
  const page = await browser.newPage({ viewport: { width, height } });
  await page.addInitScript(DRAW_SELDOM);
  printMessages(page);
  watchRequests(page);
  if (account) await logInAs(page, account);

  const names = positionals.length ? positionals : ['page'];
  for (const name of names) {
    await openPage(page, new URL(showsGallery ? galleryPage(name) : pageOfSite, site.url).href);
    if (account) await waitForWorldMap(page);
    await waitUntilLoaded(page);
    for (const target of values.click) await click(page, target);
    const file = values.out ?? `/tmp/shot-${name.replace(/\W+/g, '-')}.png`;
    await page.screenshot({ path: file });
    console.log(file);
  }
  await browser.close();
  await site.close();
  await server?.close();
}

/** Opens a page and waits until it shows something. Throws the page's own message if it cannot. */
async function openPage(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page
    .waitForSelector('body[data-ready]', { timeout: 30_000, state: 'attached' })
    .catch(() => console.log('  the page was not ready after 30 s'));
  const failure = await page.getAttribute('body', 'data-failure');
  if (failure) throw failure;
}

/** Waits until the player has logged in and sees the world map. */
async function waitForWorldMap(page: Page): Promise<void> {
  // Without these hooks the daily sign-in and other windows would cover the screen.
  await page.evaluate(`import(${addressOf('tests/browser/hooks.ts')})`);
  // The processor does all the drawing here, so the game would offer to reduce its graphics.
  await page.evaluate('RERazo.ManageBasis.CharData.ShowEasyModel = true');
  await waitForObject(page, 'WMapScene/city_1', LOGIN_TIMEOUT_MS);
}

main().then(
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
