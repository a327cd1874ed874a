// Runs before anything is installed: only what Node itself brings.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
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

/** What the tools ask for, as package.json says too. */
function isSupported(version) {
  const [major, minor] = version.split('.').map(Number);
  return major >= 24 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
}

/** Comes back when npm has ended, also when it is interrupted: it removes what it has begun, which would be in the way of the next time. */
async function install() {
  const isWindows = process.platform === 'win32';
  // Without network the packages that are there stay, which `npm ci` would remove first.
  const args = ['install', '--no-save', '--prefer-offline', '--no-audit', '--no-fund', '--loglevel=error'];
  // Also where NODE_ENV=production would leave out the tools, and inside another package, which may count this one as its part.
  args.push('--include=dev', '--no-workspaces');
  // Ctrl+C reaches everything in the terminal's group; a second signal would end npm while it tidies up.
  const npm = spawn('npm', args, {
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: isWindows,
    detached: !isWindows,
  });
  let isInterrupted = false;
  const interrupt = () => {
    if (isInterrupted) return;
    isInterrupted = true;
    console.log('npm tidies up ...');
    if (!isWindows) npm.kill('SIGINT');
  };
  process.on('SIGINT', interrupt).on('SIGTERM', interrupt);
  const [status] = await once(npm, 'exit').catch(() => fail('npm is missing; it comes with Node.'));
  process.off('SIGINT', interrupt).off('SIGTERM', interrupt);
  if (isInterrupted) process.exit(1);
  if (status !== 0) fail('npm could not install the packages; its own message stands above.');
}

/** Installs the packages when they differ from package-lock.json. */
export async function installPackages() {
  process.chdir(home);
  if (!isSupported(process.versions.node))
    fail(`Node 24 or newer is needed, or 22 from 22.12 on, or 20 from 20.19 on; this is ${process.versions.node}.`);
  // Whatever loads a file of TypeScript takes the rest of the path for a note of its own.
  if (home.includes('?')) fail(`Nothing runs in ${home}: rename the folder that has a "?" in its name.`);
  if (isInstalled()) return;
  console.log('installing packages ...');
  await install();
}
