/** Lines that bring nothing for so many milliseconds are dead, though no browser says so. */
const PATIENCE = 20_000;
/** Looks in that time. While a phone sleeps, nobody looks. */
const LOOKS = 20;

/** Files under way, and how often somebody has looked since anything came. */
const open = new Set<{ silence: number }>();

/** On a slow line some files wait while others come, so news of one count for all. */
function hear(): void {
  for (const line of open) line.silence = 0;
}

/** Fetches a file whole. Rejects when it cannot be had, also when the line stalls. */
export async function download(
  url: string,
  { signal, ...how }: RequestInit = {},
  patience = PATIENCE,
): Promise<Uint8Array<ArrayBuffer>> {
  const abort = new AbortController();
  const cut = () => abort.abort();
  signal?.addEventListener('abort', cut);
  const line = { silence: 0 };
  open.add(line);
  const watch = setInterval(() => ++line.silence >= LOOKS && cut(), patience / LOOKS);
  try {
    const answer = await fetch(url, { ...how, signal: abort.signal });
    if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`);
    const reader = answer.body!.getReader();
    const parts: Uint8Array<ArrayBuffer>[] = [];
    for (;;) {
      hear();
      const { done, value } = await reader.read();
      if (done) return joined(parts);
      parts.push(value);
    }
  } finally {
    clearInterval(watch);
    open.delete(line);
    signal?.removeEventListener('abort', cut);
  }
}

/** Not a `Blob`: the browser keeps its bytes in another process, so each file would be sent there and back. */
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
