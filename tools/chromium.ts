import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { chromium, type Browser, type LaunchOptions } from 'playwright-core';

/** A browser without windows. It needs less processor time than a full browser. */
const HEADLESS_SHELL = 'chromium-headless-shell';
const PROGRAM_NAMES = [
  HEADLESS_SHELL,
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
  'msedge',
];

/** Path of Playwright's headless shell (a browser without windows), derived from the path of its full browser. */
const shellOf = (browser: string): string =>
  browser.replace(
    /chromium-(\d+)([\\/])chrome-([\w-]+).*/,
    `chromium_headless_shell-$1$2chrome-headless-shell-$3$2chrome-headless-shell${process.platform === 'win32' ? '.exe' : ''}`,
  );

/**
 * The browser to use: the one that CHROMIUM names, else one that Playwright has installed or one on the PATH. Headless
 * shells come first.
 */
function findChromium(): string | undefined {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const [shell, ...others] = PROGRAM_NAMES.map((name) => folders.map((folder) => join(folder, name)));
  const fullBrowser = chromium.executablePath();
  return [shellOf(fullBrowser), ...shell, fullBrowser, ...others.flat()].find((file) => existsSync(file));
}

const run = (command: string, ...args: string[]) =>
  spawnSync(command, args, { encoding: 'utf8', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } });

/** Installs Chromium from the packages of Debian. */
function installDebianPackage(): void {
  run('apt-get', 'update', '-qq');
  // Older systems have only a package with the full browser.
  for (const name of [HEADLESS_SHELL, 'chromium'])
    if (!findChromium()) run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', name);
}

/** Installs Chromium with Playwright. If the download fails, root on Debian gets the package of the system instead. */
function installChromium(): string {
  console.log('installing Chromium ...');
  const isRoot = process.getuid?.() === 0;
  const playwright = (...args: string[]) =>
    run(process.execPath, resolve('node_modules/playwright-core/cli.js'), ...args, 'chromium');
  const { status, stderr } = playwright('install', '--only-shell');
  // Only root can install the system libraries that Chromium needs.
  if (status === 0 && isRoot) playwright('install-deps');
  if (!findChromium() && isRoot && existsSync('/usr/bin/apt-get')) installDebianPackage();
  const installed = findChromium();
  if (installed) return installed;
  throw new Error(
    `${stderr}\nChromium could not be installed. Install it yourself, or set CHROMIUM to the path of its program.`,
  );
}

/**
 * Features that slow down the tests: suggestions for an address bar that is not shown, and a spare process. This flag
 * replaces the list of features that Playwright turns off. So the other entries repeat those of Playwright's list that
 * matter here.
 */
const DISABLED_FEATURES = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'SpareRendererForSitePerProcess',
  'PaintHolding',
  'MediaRouter',
  'OptimizationHints',
  'HttpsUpgrades',
];

/**
 * Options for a browser that draws in software, so that pictures are the same on every machine. `disabled` names more
 * features to turn off.
 */
export function browserOptions(disabled: string[] = []): LaunchOptions {
  return {
    executablePath: findChromium() ?? installChromium(),
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      '--no-sandbox',
      `--disable-features=${[...DISABLED_FEATURES, ...disabled]}`,
    ],
  };
}

export const launchBrowser = (): Promise<Browser> => chromium.launch(browserOptions());
