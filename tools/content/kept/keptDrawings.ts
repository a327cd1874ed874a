import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { hashFolders, writeWhole } from '../files';

const CACHE = '.cache/drawings.json';
const CONTENT_TOOLS = 'tools/content';
/** Code that all drawings may use. When it changes, everything is drawn again. */
const SHARED_CODE = ['draw', 'palette.ts', 'emblems.ts'];

/** Milliseconds between two progress messages. The first build takes minutes. */
const MS_BETWEEN_PROGRESS = 20_000;
/** A list with more entries than this takes long to build. The build then says so before it begins. */
export const LONG_LIST = 20;

/**
 * A function call that writes files. The build repeats the call when its arguments or the code in its folder have
 * changed.
 */
export interface Work {
  /** Paths in the folder of the build. */
  files: string[];
  /** The module below tools/content. The build calls its function `name` as `name(out, ...args)`. */
  source: string;
  name: string;
  /** Everything that the result depends on, as plain data: numbers, texts, rows of tables. */
  args: unknown[];
}

const hashes = new Map<string, string>();

/** Hash of a file, or of all files in a folder. */
function hashOf(path: string): string {
  const cached = hashes.get(path);
  if (cached) return cached;
  hashes.set(path, hashFolders([path]));
  return hashes.get(path)!;
}

/** The key of a call's result. It changes with the arguments and with the code that draws. */
function keyOf({ source, name, args }: Work): string {
  const code = [...SHARED_CODE.map((path) => join(CONTENT_TOOLS, path)), dirname(join(CONTENT_TOOLS, source))].map(
    hashOf,
  );
  return createHash('sha1')
    .update(JSON.stringify([code, source, name, args]))
    .digest('base64');
}

/** Keys of calls, by the files that the calls write. */
type Keys = Record<string, string>;

/** Returns the keys that the files need today, and the calls whose files are missing or were made with another key. */
function findOutdated(works: Work[], out: string, savedKeys: Keys): { neededKeys: Keys; outdated: Work[] } {
  const neededKeys: Keys = {};
  const isCurrent = (file: string, key: string) => savedKeys[file] === key && existsSync(join(out, file));
  const outdated: Work[] = [];
  for (const work of works) {
    const key = keyOf(work);
    for (const file of work.files) neededKeys[file] = key;
    if (!work.files.every((file) => isCurrent(file, key))) outdated.push(work);
  }
  return { neededKeys, outdated };
}

/** Makes all files that are missing or outdated, on all cores. Returns the number of these files. */
export async function drawKept(works: Work[], out: string): Promise<number> {
  hashes.clear();
  const savedKeys: Keys = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const { neededKeys, outdated } = findOutdated(works, out, savedKeys);
  // Saved after each call, so that an interrupted build keeps the finished files.
  const saveKeys = (work: Work) => {
    for (const file of work.files) savedKeys[file] = neededKeys[file];
    writeWhole(CACHE, JSON.stringify(savedKeys));
  };
  if (outdated.length) await runInWorkers(outdated, out, saveKeys);
  const drawnFiles = outdated.flatMap(({ files }) => files).length;
  // `savedKeys` still has the files that no call makes any more.
  const hasObsoleteKeys = Object.keys(savedKeys).length !== Object.keys(neededKeys).length;
  if (drawnFiles || hasObsoleteKeys) writeWhole(CACHE, JSON.stringify(neededKeys));
  return drawnFiles;
}

/** Makes the calls on all cores. Each worker takes the next waiting call when it has finished one. */
async function runInWorkers(works: Work[], out: string, onDone: (work: Work) => void): Promise<void> {
  const waiting = [...works].reverse();
  const logProgress = () => console.log(`content: ${works.length - waiting.length} of ${works.length} drawings`);
  if (works.length > LONG_LIST) logProgress();
  const progressTimer = setInterval(logProgress, MS_BETWEEN_PROGRESS);
  const workers = Array.from(
    { length: Math.min(availableParallelism(), works.length) },
    () => new Worker(new URL('worker.mjs', import.meta.url)),
  );
  try {
    await Promise.all(
      workers.map(async (worker) => {
        for (let work = waiting.pop(); work; work = waiting.pop()) {
          await runInWorker(worker, work, out);
          onDone(work);
        }
      }),
    );
  } finally {
    clearInterval(progressTimer);
    await Promise.all(workers.map((worker) => worker.terminate()));
  }
}

/** Makes one call in a worker, which answers with an error or with null. */
function runInWorker(worker: Worker, { source, name, args }: Work, out: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const finish = (error: unknown) => {
      worker.off('message', finish).off('error', finish);
      if (error) reject(error);
      else resolve();
    };
    worker.on('message', finish).on('error', finish);
    worker.postMessage({ source, name, args: [out, ...args] });
  });
}
