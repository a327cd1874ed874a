import { mkdirSync } from 'node:fs';
import { chromium, type Page } from 'playwright-core';
import { expect, inject, onTestFinished } from 'vitest';
import { getCurrentTest } from 'vitest/suite';
import { FORGET } from '../../tools/tooNew';
import type { checkAll } from '../gallery/gallery';
import type { checkPanels } from '../gallery/panels';
import { Finger } from './Finger';
import type * as InPage from './inPage';

type Hooks = typeof InPage & { checkAll: typeof checkAll; checkPanels: typeof checkPanels };

const PATIENCE = inject('patience');

export interface GameOptions {
  /** Page of the site; the game itself when it is missing. */
  path?: string;
  /** Logs in at once with this account. */
  account?: string;
  /** A game server of the test's own. */
  gamePort?: number;
  width?: number;
  height?: number;
  /** Runs in the page before anything of its own. */
  script?: string;
  prepare?(page: Page): Promise<unknown>;
  /** Lines of the console that this test expects. */
  allowed?: RegExp;
}

let opener: Promise<Page> | null = null;

/** All pages of a worker live in one process, which this empty one keeps alive: what one has loaded and compiled, the next finds. */
async function openEmpty(): Promise<Page> {
  const context = await (await chromium.connect(inject('browser'))).newContext();
  const page = await context.newPage();
  page.setDefaultTimeout(PATIENCE);
  await page.goto(`${inject('site')}version.json`);
  return page;
}

/** The worker's empty page opens the others: else the browser starts a process for each, only to leave it at the first address. */
async function openPage(): Promise<Page> {
  opener ??= openEmpty();
  const from = await opener;
  const [page] = await Promise.all([from.waitForEvent('popup'), from.evaluate(() => void window.open('about:blank'))]);
  return page;
}

/** Runs in the page: until somebody asks for a picture, nothing is drawn, decoded or played, and 30 frames a second are enough. */
function saveWork(): void {
  // Each line would go through three processes to the test, which reads only errors.
  console.debug = () => {};
  // What a page keeps is its own.
  Object.defineProperty(window, 'localStorage', { value: sessionStorage });
  Object.assign(window, {
    undrawn: true,
    requestAnimationFrame: (frame: FrameRequestCallback) => setTimeout(() => frame(performance.now()), 33),
    cancelAnimationFrame: clearTimeout,
    // Without a picture of the sound it is over at once.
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

/** The page in a real browser. Every line of the kind "error" in its console fails the test. */
export class Game {
  readonly errors: string[] = [];
  readonly finger: Finger;
  private fail: (error: Error) => void = () => {};
  /** Ends all waiting: after its first error the test is lost. */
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
    page.setDefaultTimeout(PATIENCE);
    const game = new Game(page);
    const note = (text: string) => {
      if (allowed?.test(text) || game.errors.includes(text)) return;
      game.errors.push(text);
      game.fail(new Error(`The page has failed: ${text}`));
    };
    page.on('pageerror', (error) => note(error.stack ?? error.message));
    page.on('console', (line) => line.type() === 'error' && note(`${line.text()} ${line.location().url}`));
    onTestFinished(async ({ task }) => {
      if (task.result?.state === 'fail' || game.errors.length) await game.keepPicture(task.name);
      await page.close();
      expect(game.errors, 'errors in the console of the page').toEqual([]);
    });
    await page.addInitScript(FORGET);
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
      // In the page itself: a route of the browser would stop each of its hundred files on the way.
      await page.addInitScript((own) => {
        const { fetch } = window;
        window.fetch = (what, options) =>
          what === 'host/servers' ? Promise.resolve(new Response(JSON.stringify([own]))) : fetch(what, options);
      }, server);
    }
    // The picture of what has failed twice shows it all.
    if (getCurrentTest()?.result?.retryCount) await page.addInitScript(() => Object.assign(window, { seen: true }));
    if (script) await page.addInitScript(script);
    await prepare?.(page);
    await page.goto(inject('site') + path);
    return game;
  }

  /** Opens the game with an account and waits until the player stands on the world map. */
  static async enter(options: GameOptions): Promise<Game> {
    const game = await Game.open(options);
    await game.arrive();
    return game;
  }

  async arrive(): Promise<void> {
    await this.at('WMapScene/city_1');
    await this.gone('SCENE_JUMP_ANIM');
  }

  /** Waits until the object is visible; names as in `find` of inPage.ts. */
  async at(path: string, timeout = PATIENCE): Promise<InPage.Found> {
    const found = await this.watch(path, 'there', timeout);
    if (found) return found;
    throw new Error(`"${path}" did not appear. On the screen:\n${await this.inPage('outline')}`);
  }

  /** Waits until the object can be tapped: it stands still, is enabled, and nothing lies over it, such as rewards that still appear. */
  async click(path: string, timeout = PATIENCE): Promise<void> {
    const found = (await this.watch(path, 'free', timeout)) ?? (await this.at(path, 0));
    if (found.obstacle) throw new Error(`"${path}" stays ${found.obstacle}`);
    await this.finger.tap(found);
  }

  /** Brings an icon of the upper rows on the screen, which may stand in a folder. */
  async showIcon(name: string): Promise<string> {
    const icon = `gro_menu_up/${name}`;
    await this.at('gro_menu_up');
    let folder: string | null = null;
    await expect.poll(async () => (folder = await this.inPage('iconOf', name)), { timeout: PATIENCE }).not.toBeNull();
    if (folder !== name) await this.click(`gro_menu_up/${folder}`);
    return icon;
  }

  /** Taps until it is gone: while rewards still appear, a tap only shows them all. */
  async dismiss(path: string, timeout = PATIENCE): Promise<void> {
    await this.at(path, timeout);
    for (const end = Date.now() + PATIENCE; await this.inPage('find', path); await this.page.waitForTimeout(100)) {
      if (Date.now() > end) throw new Error(`"${path}" stays whatever one taps`);
      // What comes in its place must not take the next tap.
      if (await this.tapFirst(path)) await this.watch(path, 'gone', 1000);
    }
  }

  /** Puts up a team and sends it out. Links that its heroes are new to are told first. */
  async sendTeam(choose = 'btn_auto'): Promise<void> {
    await this.click(`HeroTeam/${choose}`);
    const go = 'HeroTeam/btn_ok';
    for (const end = Date.now() + PATIENCE; await this.inPage('find', go); await this.page.waitForTimeout(100)) {
      if (Date.now() > end) throw new Error(`The team stays. On the screen:\n${await this.inPage('outline')}`);
      if (await this.tapFirst('HERO_TEAM_LINK_EFFECT/btn_none', go)) await this.watch(go, 'gone', 1000);
    }
  }

  /** Taps what leads there until nothing lies over it; some of it leaves by itself. */
  async leaveFor(place: string, ...presses: string[]): Promise<void> {
    for (const end = Date.now() + PATIENCE; ; await this.page.waitForTimeout(100)) {
      const there = await this.inPage('find', place);
      if (there && !there.obstacle) return;
      await this.tapFirst(...presses);
      if (Date.now() > end) throw new Error(`"${place}" stays away. On the screen:\n${await this.inPage('outline')}`);
    }
  }

  /** Taps the first of these that a tap reaches now, if there is one. */
  async tapFirst(...paths: string[]): Promise<boolean> {
    const found = await this.inPage('findFree', paths);
    if (found) await this.finger.tap(found);
    return !!found;
  }

  async gone(path: string, timeout = PATIENCE): Promise<void> {
    if (await this.watch(path, 'gone', timeout)) throw new Error(`"${path}" stays`);
  }

  /** Who asks again and again keeps three processes busy: the page itself waits. One that loads anew is asked once more. */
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

  private async keepPicture(name: string): Promise<void> {
    mkdirSync('.cache/failures', { recursive: true });
    await this.inPage('drawOnce').catch(() => {});
    const path = `.cache/failures/${name.replace(/\W+/g, '-')}.png`;
    await this.page.screenshot({ path }).then(
      () => console.log(`picture: ${path}`),
      () => {},
    );
  }
}
