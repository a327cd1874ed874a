// Runs before any package is installed, so it uses only Node's own modules.
import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { promisify } from 'node:util';

/** Milliseconds between two checks whether the processes in `needed` still run. */
const MS_BETWEEN_CHECKS = 100;
const SHELL = /sh$|^cmd\.exe$/i;

const { platform } = process;

function isRunning(pid) {
  try {
    process.kill(pid, 0);
    // A killed process keeps its id until its parent has read its exit code. In this state, "Z", it no longer runs.
    return platform !== 'linux' || !readFileSync(`/proc/${pid}/stat`, 'utf8').includes(') Z ');
  } catch (error) {
    return error.code !== 'ESRCH';
  }
}

/** The parent's id and the name of a process. */
async function describe(pid) {
  if (platform === 'linux') {
    const [, name, parent] = /\((.*)\) \S (\d+)/s.exec(readFileSync(`/proc/${pid}/stat`, 'utf8'));
    return { name, parent: Number(parent) };
  }
  const query = `$p = Get-CimInstance Win32_Process -Filter ProcessId=${pid}; "$($p.ParentProcessId) $($p.Name)"`;
  const [command, args] =
    platform === 'win32'
      ? ['powershell', ['-NoProfile', '-Command', query]]
      : ['ps', ['-o', 'ppid=,comm=', '-p', String(pid)]];
  const { stdout } = await promisify(execFile)(command, args, { windowsHide: true });
  const [, parent, name] = /(\d+) (.*)/.exec(stdout);
  return { name: name.trim(), parent: Number(parent) };
}

/** Ids of the processes that this one depends on: it ends when one of them has ended. */
const needed = new Set([process.ppid]);

/** Ends this process as SIGTERM does, soon after its parent has ended, however that happened. */
export function endWithParent() {
  const parent = process.ppid;
  // Test runners replace `process.exit` while tests run, so the original function is kept here.
  const { exit } = process;
  const timer = setInterval(() => {
    // `process.ppid` changes when the parent has ended, but not on Windows. So also check whether the processes still
    // run.
    if (process.ppid === parent && [...needed].every(isRunning)) return;
    clearInterval(timer);
    // Call the listeners directly: on Windows, a process that sends itself a signal ends without calling them.
    if (!process.emit('SIGTERM', 'SIGTERM')) exit.call(process, 1);
  }, MS_BETWEEN_CHECKS).unref();
}

/**
 * Ends this process when npm or the shell in which npm runs the script has ended. Otherwise the script would continue
 * after npm was stopped, because npm passes signals only to the shell.
 */
export async function endWithNpm() {
  if (!process.env.npm_lifecycle_event) return;
  endWithParent();
  const shell = await describe(process.ppid).catch(() => null);
  if (shell && SHELL.test(shell.name)) needed.add(shell.parent);
}
