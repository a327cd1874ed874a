import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { relative } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';

/** What it reads without importing it, and new files with answers. */
const READ = /^(content\/(tables|languages)|server)\//;

/** So long may it take to save. */
const MOST_MS = 10_000;

/** The game server, in a process of its own that starts anew with changed code. */
export class GameProcess {
  private child?: ChildProcess;
  private readonly imported = new Set<string>();

  constructor(private readonly env: Record<string, string>) {}

  /** Whether it runs then; else it has said why not. */
  async start(): Promise<boolean> {
    await this.end();
    const child = spawn(process.execPath, ['--import', './tools/serverProcess.mjs', 'server/main.ts'], {
      env: { ...process.env, ...this.env },
      stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
      // Ctrl+C in the terminal is told to it once, by `end`.
      detached: true,
      windowsHide: true,
    });
    this.child = child;
    child.on('message', (url: string) => {
      if (url.startsWith('file:')) this.imported.add(relative('.', fileURLToPath(url)).replaceAll('\\', '/'));
    });
    return new Promise((resolve) => {
      child.once('exit', () => resolve(false));
      createInterface({ input: child.stdout! }).on('line', (line) => {
        console.log(line);
        if (line.startsWith('game server on port')) resolve(true);
      });
    });
  }

  uses(file: string): boolean {
    return this.imported.has(file) || (READ.test(file) && !file.endsWith('.test.ts'));
  }

  /** It saves first. */
  async end(): Promise<void> {
    const { child } = this;
    if (!child || child.exitCode !== null || child.signalCode) return;
    const ended = once(child, 'exit');
    const timer = setTimeout(() => child.kill('SIGKILL'), MOST_MS);
    if (child.connected) child.disconnect();
    await ended;
    clearTimeout(timer);
  }
}
