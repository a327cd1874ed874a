import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { chromium, type Browser, type LaunchOptions } from 'playwright-core';

/** Shows pages without windows and their parts, and so takes less of the processor than a whole browser. */
const SHELL = 'chromium-headless-shell';
const NAMES = [SHELL, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge'];

/** Where Playwright puts the headless shell: in a folder beside that of its whole browser. */
const shellOf = (browser: string): string =>
  browser.replace(
    /chromium-(\d+)([\\/])chrome-([\w-]+).*/,
    `chromium_headless_shell-$1$2chrome-headless-shell-$3$2chrome-headless-shell${process.platform === 'win32' ? '.exe' : ''}`,
  );

/** The browser that CHROMIUM names, one that Playwright has installed, or one on the PATH; headless shells first. */
function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const [shell, ...others] = NAMES.map((name) => folders.map((folder) => join(folder, name)));
  const whole = chromium.executablePath();
  return [shellOf(whole), ...shell, whole, ...others.flat()].find((file) => existsSync(file));
}

/** Playwright has one for every system and user. Where its download fails, root on Debian gets the one of the system. */
function installChromium(): string {
  console.log('installing Chromium ...');
  const isRoot = process.getuid?.() === 0;
  const run = (command: string, ...args: string[]) =>
    spawnSync(command, args, { encoding: 'utf8', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } });
  const playwright = (...args: string[]) =>
    run(process.execPath, resolve('node_modules/playwright-core/cli.js'), ...args, 'chromium');
  const { status, stderr } = playwright('install', '--only-shell');
  // Libraries of the system that it needs are for root to install.
  if (status === 0 && isRoot) playwright('install-deps');
  if (!findChromium() && isRoot && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq');
    // Older systems have only the whole browser.
    for (const name of [SHELL, 'chromium'])
      if (!findChromium()) run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', name);
  }
  const installed = findChromium();
  if (installed) return installed;
  throw new Error(`${stderr}\nChromium could not be installed: install one yourself, or name it in CHROMIUM.`);
}

/**
 * What its windows do beside showing a page costs more than many a test: suggestions for an address line that nobody sees, and
 * a process in store. The others are those of Playwright's own list that matter here, which this one replaces.
 */
const DISABLED = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'SpareRendererForSitePerProcess',
  'PaintHolding',
  'MediaRouter',
  'OptimizationHints',
  'HttpsUpgrades',
];

/** Draws in software, so that pictures are the same on every machine. `disabled` are further features that are not needed. */
export function browserOptions(disabled: string[] = []): LaunchOptions {
  return {
    executablePath: findChromium() ?? installChromium(),
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      '--no-sandbox',
      `--disable-features=${[...DISABLED, ...disabled]}`,
    ],
  };
}

export const launchBrowser = (): Promise<Browser> => chromium.launch(browserOptions());
