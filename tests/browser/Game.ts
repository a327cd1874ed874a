import { mkdirSync, writeFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, errors, type Page } from 'playwright-core';
import { expect, inject, onTestFinished } from 'vitest';
import { getCurrentTest } from 'vitest/suite';
import { REMOVE_NEWER_FUNCTIONS } from '../../tools/tooNew';
import type { checkAll } from '../gallery/gallery';
import type { checkPanels } from '../gallery/panels';
import { Finger } from './Finger';
import type * as InPage from './inPage';

type Hooks = typeof InPage & { checkAll: typeof checkAll; checkPanels: typeof checkPanels };

const MAX_WAIT_MS = inject('patience');
/** A page that has not answered for this time hangs: a script in it never ends. */
const MAX_SILENCE_MS = 2 * 60_000;
const MS_BETWEEN_QUESTIONS = 5_000;

export interface GameOptions {
  /** Page of the site, such as `gallery.html`. Default: the game. */
  path?: string;
  /** Logs in with this account and skips the login form. */
  account?: string;
  /** Port of a game server that the test itself has started. Default: the server that all tests share. */
  gamePort?: number;
  width?: number;
  height?: number;
  /** Script that runs in the page before the page's own scripts. */
  script?: string;
  prepare?(page: Page): Promise<unknown>;
  /** Console errors that this test expects. */
  allowed?: RegExp;
}

let emptyPage: Promise<Page> | null = null;

/**
 * Opens an empty page for this test process. It keeps one browser process alive, so that each page can reuse the files
 * and code that earlier pages have loaded.
 */
async function openEmptyPage(): Promise<Page> {
  const context = await (await chromium.connect(inject('browser'))).newContext();
  const page = await context.newPage();
  page.setDefaultTimeout(MAX_WAIT_MS);
  await page.goto(`${inject('site')}version.json`);
  return page;
}

/**
 * Opens a page from the empty page, so that both share a browser process. Otherwise the browser would start one for
 * each page, and replace it as soon as the page opens an address.
 */
async function openPage(): Promise<Page> {
  emptyPage ??= openEmptyPage();
  const from = await emptyPage;
  const [page] = await Promise.all([from.waitForEvent('popup'), from.evaluate(() => void window.open('about:blank'))]);
  return page;
}

/**
 * Reports and closes the page if it hangs. A hanging page blocks all pages of this test process, so the next test gets a
 * new browser process.
 */
async function endIfHanging(page: Page, report: (error: string) => void): Promise<void> {
  try {
    for (;;) {
      await page.waitForFunction('true', null, { timeout: MAX_SILENCE_MS });
      await pause(MS_BETWEEN_QUESTIONS);
    }
  } catch (error) {
    // Any other error means that the test has closed the page.
    if (!(error instanceof errors.TimeoutError)) return;
  }
  report('The page hangs: a script in it never ends.');
  emptyPage = null;
  await page.context().close();
}

/**
 * Runs in the page. Saves processor time: nothing is drawn, decoded or played until a test asks for a screenshot, and
 * the page runs at 30 frames a second.
 */
function saveWork(): void {
  // Debug messages would pass through three processes to the test, which reads only errors.
  console.debug = () => {};
  // All pages have the same address: give each its own storage.
  Object.defineProperty(window, 'localStorage', { value: sessionStorage });
  Object.assign(window, {
    undrawn: true,
    requestAnimationFrame: (frame: FrameRequestCallback) => setTimeout(() => frame(performance.now()), 33),
    cancelAnimationFrame: clearTimeout,
    // Without decoded data a sound ends at once.
    AudioContext: class {
      state = 'running';
      decodeAudioData = () => Promise.reject();
    },
  });
  HTMLImageElement.prototype.decode = function () {
    return new Promise((resolve, reject) => {
      this.addEventListener('load', () => resolve());
      this.addEventListener('error', reject);
      if (this.complete) (this.naturalWidth ? resolve : reject)();
    });
  };
}

/** The game's page in a real browser. Every error in its console fails the test. */
export class Game {
  readonly errors: string[] = [];
  readonly finger: Finger;
  private fail: (error: Error) => void = () => {};
  /** Rejects at the first error in the page and so ends all waiting. */
  private readonly failure = new Promise<never>((_, reject) => (this.fail = reject));

  private constructor(readonly page: Page) {
    this.finger = new Finger(page);
    this.failure.catch(() => {});
  }

  static async open({
    path = '',
    account,
    gamePort,
    width = 1334,
    height = 750,
    script,
    prepare,
    allowed,
  }: GameOptions = {}): Promise<Game> {
    const page = await openPage();
    await page.setViewportSize({ width, height });
    page.setDefaultTimeout(MAX_WAIT_MS);
    const game = new Game(page);
    const recordError = (text: string) => {
      if (allowed?.test(text) || game.errors.includes(text)) return;
      game.errors.push(text);
      game.fail(new Error(`Error in the page: ${text}`));
    };
    page.on('pageerror', (error) => recordError(error.stack ?? error.message));
    page.on('console', (line) => line.type() === 'error' && recordError(`${line.text()} ${line.location().url}`));
    onTestFinished(async ({ task }) => {
      const failures = task.result?.errors?.map((error) => error.stack ?? error.message) ?? [];
      if (task.result?.state === 'fail' || game.errors.length) await game.keepFailure(task.name, failures);
      await page.close();
      expect(game.errors, 'errors in the console of the page').toEqual([]);
    });
    void endIfHanging(page, recordError);
    await page.addInitScript(REMOVE_NEWER_FUNCTIONS);
    await page.addInitScript(saveWork);
    if (account) {
      await page.addInitScript(
        (name) => Object.assign(window, { autoSid: 1, getUidAndtoken: () => `${name}||secret||0||0` }),
        account,
      );
    }
    if (gamePort) {
      const server = {
        id: 1,
        name: 'Riverlands',
        status: 1,
        ip: '127.0.0.1',
        port: gamePort,
        stime: 0,
        cross: 0,
        serverId: 1,
      };
      // Replaces `fetch` in the page. Playwright's `page.route` would slow down each of the hundred files that the page
      // loads.
      await page.addInitScript((gameServer) => {
        const { fetch } = window;
        window.fetch = (what, options) =>
          what === 'host/servers' ? Promise.resolve(new Response(JSON.stringify([gameServer]))) : fetch(what, options);
      }, server);
    }
    // A repeated test loads all pictures, so that the screenshot of a second failure is complete.
    if (getCurrentTest()?.result?.retryCount) await page.addInitScript(() => Object.assign(window, { seen: true }));
    if (script) await page.addInitScript(script);
    await prepare?.(page);
    await page.goto(inject('site') + path);
    return game;
  }

  /** Opens the game with an account and waits until the world map can be used. */
  static async enter(options: GameOptions): Promise<Game> {
    const game = await Game.open(options);
    await game.arrive();
    return game;
  }

  async arrive(): Promise<void> {
    await this.at('WMapScene/city_1');
    await this.gone('SCENE_JUMP_ANIM');
  }

  /** Waits until the object is visible. For `path` see `find` in inPage.ts. */
  async at(path: string, timeout = MAX_WAIT_MS): Promise<InPage.Found> {
    const found = await this.watch(path, 'there', timeout);
    if (found) return found;
    throw new Error(`"${path}" did not appear. The screen shows:\n${await this.inPage('outline')}`);
  }

  /** Taps the object as soon as it can be tapped. */
  async click(path: string, timeout = MAX_WAIT_MS): Promise<void> {
    await this.finger.tap(await this.ready(path, timeout));
  }

  /**
   * Waits until the object can be tapped: it is enabled, has stopped moving and is not covered, for example by a rewards
   * window.
   */
  async ready(path: string, timeout = MAX_WAIT_MS): Promise<InPage.Found> {
    const found = (await this.watch(path, 'free', timeout)) ?? (await this.at(path, 0));
    if (found.obstacle) throw new Error(`"${path}" cannot be tapped: ${found.obstacle}`);
    return found;
  }

  /**
   * Makes the icon of an activity visible in the upper rows of the main interface. If a folder contains the icon, opens
   * the folder. Returns the icon's path.
   */
  async showIcon(name: string): Promise<string> {
    const icon = `gro_menu_up/${name}`;
    await this.at('gro_menu_up');
    let folder: string | null = null;
    await expect
      .poll(async () => (folder = await this.inPage('iconOf', name)), { timeout: MAX_WAIT_MS })
      .not.toBeNull();
    if (folder !== name) await this.click(`gro_menu_up/${folder}`);
    return icon;
  }

  /** Taps the object until it disappears. In a reward window, the first tap may only show all rewards at once. */
  async dismiss(path: string, timeout = MAX_WAIT_MS): Promise<void> {
    await this.at(path, timeout);
    for (const end = Date.now() + MAX_WAIT_MS; await this.inPage('find', path); await this.page.waitForTimeout(100)) {
      if (Date.now() > end) throw new Error(`"${path}" does not close when it is tapped`);
      // Wait until the object is gone. Otherwise the next tap could hit an object that appears in its place.
      if (await this.tapFirst(path)) await this.watch(path, 'gone', 1000);
    }
  }

  /**
   * Fills the team by the button `choose` and sends it out. First closes the window about new hero links, if it
   * appears.
   */
  async sendTeam(choose = 'btn_auto'): Promise<void> {
    await this.click(`HeroTeam/${choose}`);
    const go = 'HeroTeam/btn_ok';
    for (const end = Date.now() + MAX_WAIT_MS; await this.inPage('find', go); await this.page.waitForTimeout(100)) {
      if (Date.now() > end)
        throw new Error(`The team was not sent. The screen shows:\n${await this.inPage('outline')}`);
      if (await this.tapFirst('HERO_TEAM_LINK_EFFECT/btn_none', go)) await this.watch(go, 'gone', 1000);
    }
  }

  /**
   * Taps the objects in `presses`, such as close buttons, until the object `place` is visible and nothing covers it.
   */
  async leaveFor(place: string, ...presses: string[]): Promise<void> {
    for (const end = Date.now() + MAX_WAIT_MS; ; await this.page.waitForTimeout(100)) {
      const there = await this.inPage('find', place);
      if (there && !there.obstacle) return;
      await this.tapFirst(...presses);
      if (Date.now() > end)
        throw new Error(`"${place}" did not become free. The screen shows:\n${await this.inPage('outline')}`);
    }
  }

  /** Taps the first object in `paths` that can be tapped now. Returns whether there was one. */
  async tapFirst(...paths: string[]): Promise<boolean> {
    const found = await this.inPage('findFree', paths);
    if (found) await this.finger.tap(found);
    return !!found;
  }

  async gone(path: string, timeout = MAX_WAIT_MS): Promise<void> {
    if (await this.watch(path, 'gone', timeout)) throw new Error(`"${path}" did not disappear`);
  }

  /**
   * Calls `watch` of inPage.ts, which waits inside the page: repeated calls from here would keep three processes busy.
   * Calls it again if the page has reloaded.
   */
  private async watch(
    path: string,
    until: Parameters<typeof InPage.watch>[1],
    timeout: number,
  ): Promise<InPage.Found | null> {
    for (const end = Date.now() + timeout; ;) {
      try {
        return await Promise.race([this.inPage('watch', path, until, timeout), this.failure]);
      } catch (error) {
        if (!/context was destroyed/.test(String(error)) || Date.now() > end) throw error;
        await this.page.waitForLoadState();
      }
    }
  }

  /** Calls a function of inPage.ts, or of the gallery, inside the page. */
  inPage<K extends keyof Hooks>(name: K, ...args: Parameters<Hooks[K]>): Promise<Awaited<ReturnType<Hooks[K]>>> {
    return this.page.evaluate(`inPage.${name}(...${JSON.stringify(args)})`);
  }

  /** Saves errors and a screenshot. If the repeated test passes, Vitest prints nothing about the failed attempt. */
  private async keepFailure(name: string, failures: string[]): Promise<void> {
    mkdirSync('.cache/failures', { recursive: true });
    const path = `.cache/failures/${name.replace(/\W+/g, '-')}`;
    writeFileSync(`${path}.txt`, [...failures, ...this.errors].join('\n\n'));
    await this.inPage('drawOnce').catch(() => {});
    await this.page.screenshot({ path: `${path}.png` }).then(
      () => console.log(`Errors and screenshot of the failed test: ${path}.txt and .png`),
      () => {},
    );
  }
}
