import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { chromium, type Browser, type LaunchOptions } from 'playwright-core';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge'];

/** The browser that CHROMIUM names, the one that Playwright has installed, or one on the PATH. */
function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [chromium.executablePath(), ...onPath].find((file) => existsSync(file));
}

/** Playwright has one for every system and user; where its download is not to be had, Debian's root gets that of the system. */
function installChromium(): string {
  console.log('installing Chromium ...');
  const isRoot = process.getuid?.() === 0;
  const run = (command: string, ...args: string[]) =>
    spawnSync(command, args, { encoding: 'utf8', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } });
  const playwright = (...args: string[]) =>
    run(process.execPath, resolve('node_modules/playwright-core/cli.js'), ...args, 'chromium');
  const { status, stderr } = playwright('install', '--no-shell');
  // Libraries of the system that it needs are for root to install.
  if (status === 0 && isRoot) playwright('install-deps');
  if (!findChromium() && isRoot && existsSync('/usr/bin/apt-get')) {
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', 'chromium');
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

/** Draws in software, so that pictures are the same on every machine. */
export function browserOptions(): LaunchOptions {
  return {
    executablePath: findChromium() ?? installChromium(),
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      '--no-sandbox',
      `--disable-features=${DISABLED}`,
    ],
  };
}

export const launchBrowser = (): Promise<Browser> => chromium.launch(browserOptions());
