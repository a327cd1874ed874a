// Runs before anything is installed: only what Node itself brings.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const home = dirname(dirname(fileURLToPath(import.meta.url)));

export function fail(message) {
  console.error(`\n${message}`);
  process.exit(1);
}

function packagesOf(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {};
}

/** npm notes what it has installed; packages for other systems are not among it. */
function isInstalled() {
  const installed = packagesOf('node_modules/.package-lock.json');
  return Object.entries(packagesOf('package-lock.json')).every(
    ([path, wanted]) => !path || wanted.optional || wanted.peer || installed[path]?.version === wanted.version,
  );
}

/** Installs the packages when they differ from package-lock.json. */
export function installPackages() {
  process.chdir(home);
  if (Number(process.versions.node.split('.')[0]) < 20)
    fail(`Node 20 or newer is needed; this is ${process.versions.node}.`);
  if (isInstalled()) return;
  console.log('installing packages ...');
  const result = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
  });
  if (result.error) fail('npm is missing; it comes with Node.');
  if (result.status !== 0) fail('npm could not install the packages; its own message stands above.');
}

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge'];

function findBrowser() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of BROWSERS) if (existsSync(join(folder, name))) return join(folder, name);
  }
  return null;
}

/** The browser tests need a Chromium. */
export function installBrowser() {
  if (findBrowser()) return;
  const debian = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;
  if (!debian)
    fail(
      'The browser tests need Chromium: install it (on Debian: apt-get install chromium), or name one in the environment variable CHROMIUM.',
    );
  console.log('installing Chromium ...');
  const run = (args) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status;
  run(['update', '-qq']);
  if (run(['install', '-y', '-qq', '--no-install-recommends', 'chromium']) !== 0 || !findBrowser()) {
    fail('apt-get could not install Chromium; its own message stands above.');
  }
}
