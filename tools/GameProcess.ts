import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { relative } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';

/**
 * Files that the server uses without having imported them: tables, translations, and new server files, which may answer
 * requests.
 */
const USED_WITHOUT_IMPORT = /^(content\/(tables|languages)|server)\//;

/** The server may take this long to save before it ends. */
const LONGEST_SAVE_MS = 10_000;

/** The game server in a separate process, which can be restarted with changed code. */
export class GameProcess {
  private child?: ChildProcess;
  private readonly imported = new Set<string>();

  constructor(private readonly env: Record<string, string>) {}

  /**
   * Starts the server with the current code. Returns false if the server ends while it starts; it has then printed the
   * reason.
   */
  async start(): Promise<boolean> {
    await this.end();
    const child = spawn(process.execPath, ['--import', './tools/serverProcess.mjs', 'server/main.ts'], {
      env: { ...process.env, ...this.env },
      stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
      // Ctrl+C must not reach the server directly, since `end` stops it.
      detached: true,
      windowsHide: true,
    });
    this.child = child;
    // The process sends the address of each module that it imports.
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

  /** Whether the running server works with this file, so that a change requires a restart. */
  uses(file: string): boolean {
    return this.imported.has(file) || (USED_WITHOUT_IMPORT.test(file) && !file.endsWith('.test.ts'));
  }

  /** Ends the server, which saves first. */
  async end(): Promise<void> {
    const { child } = this;
    if (!child || child.exitCode !== null || child.signalCode) return;
    const ended = once(child, 'exit');
    const timer = setTimeout(() => child.kill('SIGKILL'), LONGEST_SAVE_MS);
    // The server saves and ends as soon as it is disconnected.
    if (child.connected) child.disconnect();
    await ended;
    clearTimeout(timer);
  }
}
