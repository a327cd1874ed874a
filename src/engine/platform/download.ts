/** Milliseconds without any data after which a download fails. Browsers do not report such a dead connection. */
const STALL_MS = 20_000;
/**
 * Number of checks in `STALL_MS` whether data has arrived. The checks are counted instead of measuring time: a sleeping
 * phone makes no checks, so its downloads do not fail.
 */
const CHECKS = 20;

/** Running downloads. `checksWithoutData` counts the checks since any of the downloads has last received data. */
const watchedDownloads = new Set<{ checksWithoutData: number }>();

/** On a slow connection some files wait while others arrive, so data for one download resets all counters. */
function dataArrived(): void {
  for (const download of watchedDownloads) download.checksWithoutData = 0;
}

interface DownloadOptions extends RequestInit {
  /** Receives the share of the file that has arrived, from 0 to 1. Not called if the server does not send its size. */
  progress?: (share: number) => void;
}

/** Loads a whole file. Rejects if the file cannot be loaded or no data has arrived for `stallMs` milliseconds. */
export async function download(
  url: string,
  { signal, progress, ...options }: DownloadOptions = {},
  stallMs = STALL_MS,
): Promise<Uint8Array<ArrayBuffer>> {
  const abort = new AbortController();
  const cancel = () => abort.abort();
  signal?.addEventListener('abort', cancel);
  const stopWatching = watchForStall(stallMs, cancel);
  try {
    const response = await fetch(url, { ...options, signal: abort.signal });
    if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
    // The size of a compressed answer is not that of the file.
    const size = response.headers.has('Content-Encoding') ? 0 : Number(response.headers.get('Content-Length'));
    return await readAll(response.body!.getReader(), (length) => size && progress?.(length / size));
  } finally {
    stopWatching();
    signal?.removeEventListener('abort', cancel);
  }
}

/** Calls `cancel` when no data has arrived for `stallMs` milliseconds. Returns a function that ends the checks. */
function watchForStall(stallMs: number, cancel: () => void): () => void {
  // `dataArrived` sets the counter back to 0.
  const download = { checksWithoutData: 0 };
  watchedDownloads.add(download);
  const check = setInterval(() => {
    download.checksWithoutData++;
    if (download.checksWithoutData >= CHECKS) cancel();
  }, stallMs / CHECKS);
  return () => {
    clearInterval(check);
    watchedDownloads.delete(download);
  };
}

/** Reads a stream to its end. `report` receives the number of bytes that have arrived. */
async function readAll(
  reader: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>,
  report: (length: number) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let length = 0;
  for (;;) {
    // `dataArrived` also resets the counters of other downloads, which may only be waiting for this one.
    dataArrived();
    const { done, value } = await reader.read();
    if (done) return joined(parts);
    parts.push(value);
    length += value.length;
    report(length);
  }
}

/**
 * Joins the parts here instead of in a `Blob`, whose bytes browsers keep in another process and would have to copy
 * twice.
 */
function joined(parts: Uint8Array<ArrayBuffer>[]): Uint8Array<ArrayBuffer> {
  if (parts.length === 1) return parts[0];
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    whole.set(part, end);
    end += part.length;
  }
  return whole;
}
