import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium, type Browser, type LaunchOptions } from 'playwright-core';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge'];

/** The installed browser: the one that CHROMIUM names, or one on the PATH. */
function findChromium(): string | null {
  const candidates = [
    ...(process.env.CHROMIUM ? [process.env.CHROMIUM] : []),
    ...(process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name))),
  ];
  return (
    candidates.find((file) => {
      try {
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    }) ?? null
  );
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
  const executablePath = findChromium();
  if (!executablePath)
    throw new Error('No Chromium found: install it (on Debian: apt-get install chromium), or name one in CHROMIUM.');
  return {
    executablePath,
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
