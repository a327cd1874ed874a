import { filePath } from './AtlasFormat';
import type { Callback } from './Callback';
import { type Download, Downloads, type LoadType, typeByUrl } from './Downloads';
import { EventDispatcher } from './EventDispatcher';
import { PublishedFiles } from './PublishedFiles';
import { report } from './report';
import { textures } from './Textures';

export interface LoadItem {
  url: string;
  type?: LoadType;
  /** Files with priority 1 are loaded first. */
  priority?: 1 | 2 | 3 | 4;
}

interface LoadOptions {
  ignoreCache?: boolean;
}

/** A file that is being loaded or waits in the queue. */
interface Job extends Download {
  priority: number;
  /** Whether the file is being fetched. At most `MAX_PARALLEL` files are fetched at the same time. */
  running: boolean;
  /** The callers that wait for the file. */
  waiting: ((success: boolean) => void)[];
}

const MAX_PARALLEL = 10;

/**
 * Loads files, several at a time and urgent ones first. Event: 'error' (url). A batch completes even if files are
 * missing.
 */
export class Loader extends EventDispatcher {
  readonly published = new PublishedFiles();
  private readonly downloads = new Downloads(this.published, (url, texture) => this.cache.set(url, texture));
  /** What `get` returns for each file that has been loaded. */
  private readonly cache = new Map<string, unknown>();
  /** All unfinished files by url. `queue` has those of them that are not being fetched yet. */
  private readonly jobs = new Map<string, Job>();
  private queue: Job[] = [];
  /** Number of files that are being fetched now. */
  private active = 0;

  /**
   * Loads one or more files. `progress` runs after each file with the loaded share (0 to 1), and for a single file of
   * the type `buffer` also while it arrives. `complete` runs at the end with whether all files were loaded. `get` then
   * returns what a file contains.
   */
  load(
    what: string | LoadItem | (string | LoadItem)[],
    complete?: Callback,
    progress?: Callback,
    options: LoadOptions = {},
  ): void {
    const items = (Array.isArray(what) ? what : [what]).map((item) =>
      typeof item === 'string' ? { url: item } : item,
    );
    let unfinished = items.length;
    let areAllLoaded = true;
    const showShare = items.length === 1 ? (share: number) => progress?.runWith(share) : undefined;
    if (!unfinished) {
      complete?.runWith(true);
      return;
    }
    for (const item of items) {
      const done = (isLoaded: boolean) => {
        areAllLoaded &&= isLoaded;
        unfinished--;
        progress?.runWith(1 - unfinished / items.length);
        if (!unfinished) complete?.runWith(areAllLoaded);
      };
      this.request(item, !!options.ignoreCache, done, showShare);
    }
  }

  get(url: string): any {
    return this.cache.get(filePath(url)) ?? null;
  }

  has(url: string): boolean {
    return this.cache.has(filePath(url));
  }

  /** Puts a value into the cache as if it had been loaded. */
  set(url: string, value: unknown): void {
    this.cache.set(url, value);
  }

  remove(url: string): void {
    this.cache.delete(filePath(url));
    textures.remove(filePath(url));
  }

  loadedUrls(): Iterable<string> {
    return this.cache.keys();
  }

  /** Cancels all unfinished loads. Their callbacks run with `success` false; no 'error' event is sent. */
  clearUnLoaded(): void {
    this.queue = [];
    for (const url of [...this.jobs.keys()]) this.cancel(url);
  }

  /** Stops loading a file. All callers that wait for the file are notified that it was not loaded. */
  cancel(url: string): void {
    const job = this.jobs.get(filePath(url));
    if (!job) return;
    this.jobs.delete(job.url);
    this.queue = this.queue.filter((other) => other !== job);
    job.abort.abort();
    // Free the job's place in the queue here, because an aborted fetch may never settle.
    this.freePlace(job);
    notifyWaiting(job, false);
  }

  /** Loads one file, unless it is cached or already being loaded. `fresh`: loads it even if it is cached. */
  private request(
    item: LoadItem,
    fresh: boolean,
    done: (success: boolean) => void,
    progress?: (share: number) => void,
  ): void {
    const url = filePath(item.url);
    if (!fresh && this.cache.has(url)) {
      done(true);
      return;
    }

    // Another caller waits for the same file: both get it. The file moves forward in the queue if it is more urgent
    // now.
    const unfinishedJob = this.jobs.get(url);
    const priority = item.priority ?? 1;
    if (unfinishedJob) {
      unfinishedJob.waiting.push(done);
      const isMoreUrgent = priority < unfinishedJob.priority;
      if (!unfinishedJob.running && isMoreUrgent) this.moveForward(unfinishedJob, priority);
      return;
    }

    const type = item.type ?? typeByUrl(url);
    const job: Job = {
      url,
      type,
      priority,
      ignoreCache: fresh,
      abort: new AbortController(),
      running: false,
      waiting: [done],
      progress,
    };
    this.jobs.set(url, job);
    this.enqueue(job);
    this.startJobs();
  }

  private moveForward(job: Job, priority: number): void {
    job.priority = priority;
    this.queue = this.queue.filter((other) => other !== job);
    this.enqueue(job);
  }

  /** Puts a job behind all jobs that are as urgent, and before the less urgent ones. */
  private enqueue(job: Job): void {
    const lessUrgent = this.queue.findIndex((other) => other.priority > job.priority);
    this.queue.splice(lessUrgent < 0 ? this.queue.length : lessUrgent, 0, job);
  }

  /** Fetches the next files of the queue, as many as may be fetched at the same time. */
  private startJobs(): void {
    while (this.active < MAX_PARALLEL && this.queue.length) {
      const job = this.queue.shift()!;
      this.active++;
      job.running = true;
      this.downloads
        .fetch(job)
        .then((value) => this.finish(job, value))
        .catch((error) => this.fail(job, error))
        .finally(() => this.freePlace(job));
    }
  }

  private freePlace(job: Job): void {
    if (!job.running) return;
    job.running = false;
    this.active--;
    this.startJobs();
  }

  private finish(job: Job, value: unknown): void {
    const wasCancelled = this.jobs.get(job.url) !== job;
    if (wasCancelled) return;
    this.jobs.delete(job.url);
    this.cache.set(job.url, value);
    notifyWaiting(job, true);
  }

  private fail(job: Job, error: unknown): void {
    const wasCancelled = this.jobs.get(job.url) !== job;
    if (wasCancelled) return;
    this.jobs.delete(job.url);
    report(`could not load ${job.url}: ${error instanceof Error ? error.message : String(error)}`);
    this.event('error', job.url);
    notifyWaiting(job, false);
  }
}

/** Notifies all callers that wait for a file. An error in one callback must not stop the others or the loader. */
function notifyWaiting(job: Job, success: boolean): void {
  for (const done of job.waiting) {
    try {
      done(success);
    } catch (error) {
      report(`what waited for ${job.url} failed`, error);
    }
  }
}

export const loader = new Loader();
