import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** One server a folder: a second one would write over what the first one knows. Answers how to leave it, or null when it is taken. */
export function lockFolder(folder: string): (() => void) | null {
  const file = join(folder, 'server.lock');
  for (let tries = 2; tries; tries--) {
    try {
      writeFileSync(file, String(process.pid), { flag: 'wx' });
      return () => rmSync(file, { force: true });
    } catch {
      if (runs(Number(readFileSync(file, 'utf8')))) return null;
      // It ended without leaving.
      rmSync(file, { force: true });
    }
  }
  return null;
}

function runs(pid: number): boolean {
  try {
    return !!pid && process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
