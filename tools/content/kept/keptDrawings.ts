import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { hashFolders, writeWhole } from '../files';

const CACHE = '.cache/drawings.json';
const HERE = 'tools/content';
/** Code that all drawings may use. When it changes, everything is drawn again. */
const SHARED = ['draw', 'palette.ts', 'emblems.ts'];

/** Milliseconds between two progress messages. The first build takes minutes. */
const NEWS_EVERY = 20_000;
/** A list with more entries than this takes long to build. The build then says so before it begins. */
export const MANY = 20;

/** A function call that writes files. It is repeated when its arguments or the code in its folder have changed. */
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
  const known = hashes.get(path);
  if (known) return known;
  hashes.set(path, hashFolders([path]));
  return hashes.get(path)!;
}

function keyOf({ source, name, args }: Work): string {
  const code = [...SHARED.map((path) => join(HERE, path)), dirname(join(HERE, source))].map(hashOf);
  return createHash('sha1')
    .update(JSON.stringify([code, source, name, args]))
    .digest('base64');
}

/** Makes all files that are missing or outdated, on all cores. Returns how many files these are. */
export async function drawKept(all: Work[], out: string): Promise<number> {
  hashes.clear();
  const known: Record<string, string> = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const next: Record<string, string> = {};
  const open: Work[] = [];
  for (const work of all) {
    const key = keyOf(work);
    for (const file of work.files) next[file] = key;
    if (work.files.some((file) => known[file] !== key || !existsSync(join(out, file)))) open.push(work);
  }
  const drawn = open.reduce((sum, { files }) => sum + files.length, 0);
  // Saved after each call, so that an interrupted build keeps the finished files.
  const note = (work: Work) => {
    for (const file of work.files) known[file] = next[file];
    writeWhole(CACHE, JSON.stringify(known));
  };
  if (open.length) await inWorkers(open, out, note);
  if (drawn || Object.keys(known).length !== Object.keys(next).length) writeWhole(CACHE, JSON.stringify(next));
  return drawn;
}

async function inWorkers(open: Work[], out: string, onDone: (work: Work) => void): Promise<void> {
  const waiting = [...open].reverse();
  const tell = () => console.log(`content: ${open.length - waiting.length} of ${open.length} drawings`);
  if (open.length > MANY) tell();
  const news = setInterval(tell, NEWS_EVERY);
  const workers = Array.from(
    { length: Math.min(availableParallelism(), open.length) },
    () => new Worker(new URL('worker.mjs', import.meta.url)),
  );
  try {
    await Promise.all(
      workers.map(async (worker) => {
        for (let work = waiting.pop(); work; work = waiting.pop()) {
          await run(worker, work, out);
          onDone(work);
        }
      }),
    );
  } finally {
    clearInterval(news);
    await Promise.all(workers.map((worker) => worker.terminate()));
  }
}

function run(worker: Worker, { source, name, args }: Work, out: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const done = (error: unknown) => {
      worker.off('message', done).off('error', done);
      if (error) reject(error);
      else resolve();
    };
    worker.on('message', done).on('error', done);
    worker.postMessage({ source, name, args: [out, ...args] });
  });
}
