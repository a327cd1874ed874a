// Runs before any package is installed, so it uses only Node's own modules.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { accessSync, constants, existsSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Two signals within this time come from the same press of Ctrl+C. */
const SAME_KEY_PRESS_MS = 300;

export const home = dirname(dirname(fileURLToPath(import.meta.url)));

export function fail(message) {
  console.error(`\n${message}`);
  process.exit(1);
}

function packagesOf(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {};
}

/**
 * Compares npm's list of installed packages with package-lock.json. Optional packages may be missing, since some are
 * for other systems.
 */
function isInstalled() {
  const installed = packagesOf('node_modules/.package-lock.json');
  return Object.entries(packagesOf('package-lock.json')).every(
    ([path, wanted]) => !path || wanted.optional || wanted.peer || installed[path]?.version === wanted.version,
  );
}

/** Whether the tools support this version of Node. package.json names the same versions. */
function isSupported(version) {
  const [major, minor] = version.split('.').map(Number);
  return major >= 24 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
}

/** Whether npm can write to its cache. The scripts that npm runs get the cache's path in `npm_config_cache`. */
function isCacheWritable() {
  const cache = process.env.npm_config_cache;
  if (!cache) return true;
  try {
    mkdirSync(cache, { recursive: true });
    accessSync(cache, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Runs npm and waits for its end, even after Ctrl+C: npm then removes unfinished packages, which would disturb the next
 * installation. A second Ctrl+C ends npm at once, because npm may wait for its registry for minutes.
 */
async function install() {
  const isWindows = process.platform === 'win32';
  // `npm ci` would first remove the installed packages, and without a network none would be left.
  const args = ['install', '--no-save', '--prefer-offline', '--no-audit', '--no-fund', '--loglevel=error'];
  // `--include=dev` installs the tools even with NODE_ENV=production. `--no-workspaces` is needed if this folder is
  // inside another package, which may count this folder as one of its workspaces.
  args.push('--include=dev', '--no-workspaces');
  // Containers that run with another user id have no writable home folder, where the cache usually is.
  if (!isCacheWritable()) args.push('--cache=.cache/npm');
  // npm gets its own process group. Otherwise Ctrl+C would reach it twice, and the second signal would end it while it
  // cleans up.
  const npm = spawn('npm', args, {
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: isWindows,
    detached: !isWindows,
  });
  let interruptedAt = 0;
  const interrupt = () => {
    // Ctrl+C may send two signals: from the terminal and from npm.
    const isSameKeyPress = performance.now() - interruptedAt < SAME_KEY_PRESS_MS;
    if (interruptedAt && isSameKeyPress) return;
    const signal = interruptedAt ? 'SIGKILL' : 'SIGINT';
    if (!interruptedAt) console.log('Waiting for npm to clean up. Press Ctrl+C again to end it at once.');
    interruptedAt = performance.now();
    // The whole process group, because npm starts other programs.
    if (!isWindows) process.kill(-npm.pid, signal);
  };
  process.on('SIGINT', interrupt).on('SIGTERM', interrupt);
  const [status] = await once(npm, 'exit').catch(() =>
    fail('npm was not found. Install Node again; npm is part of it.'),
  );
  process.off('SIGINT', interrupt).off('SIGTERM', interrupt);
  if (interruptedAt) process.exit(1);
  if (status !== 0) fail('npm could not install the packages. The reason is printed above.');
}

/** Installs the packages when they differ from package-lock.json. */
export async function installPackages() {
  process.chdir(home);
  if (!isSupported(process.versions.node))
    fail(
      `Node ${process.versions.node} is not supported. Install Node 24 or newer; 22.12 and 20.19 or later also work.`,
    );
  // Programs that load TypeScript files ignore everything after a "?" in a path.
  if (home.includes('?')) fail(`The tools do not work in ${home}. Rename the folder that has a "?" in its name.`);
  if (isInstalled()) return;
  console.log('installing packages ...');
  await install();
}
