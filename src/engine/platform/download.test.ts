/*
 * Runs `download` against a small local server whose paths answer in different ways: with nothing,
 * with a part, letter by letter or with an error status. Each test calls `from`, which adds the
 * server's address and a stall limit of `PATIENCE` milliseconds.
 */
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { download } from './download';

const PATIENCE = 300;

const answers: Record<string, (response: ServerResponse) => void> = {
  '/silent': () => {},
  '/stalled': (response) => void response.write('be'),
  async '/slow'(response) {
    response.setHeader('Content-Length', 'slowly'.length);
    for (const letter of 'slowly') {
      response.write(letter);
      // Six gaps of 100 ms make 600 ms, twice the limit, but no single gap reaches 300 ms.
      await new Promise((resolve) => setTimeout(resolve, PATIENCE / 3));
    }
    response.end();
  },
  '/missing': (response) => response.writeHead(404).end(),
};
const server = createServer(({ url }, response) => answers[url!](response)).listen(0, '127.0.0.1');
await new Promise((resolve) => server.once('listening', resolve));
afterAll(() => (server.closeAllConnections(), server.close()));
const from = (path: string, signal?: AbortSignal, progress?: (share: number) => void) =>
  download(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, { signal, progress }, PATIENCE);

it.each(['/silent', '/stalled', '/missing'])('fails if no more data arrives: %s', async (path) => {
  await expect(from(path)).rejects.toThrow();
});

it('waits for slow downloads, and for files that wait behind them', async () => {
  // Starts first and never receives data. Without the resets from '/slow' it would reject after
  // 300 ms and win the race.
  const waiting = from('/silent');
  expect(new TextDecoder().decode(await Promise.race([from('/slow'), waiting]))).toBe('slowly');
  await expect(waiting).rejects.toThrow();
});

it('reports which share has arrived', async () => {
  const shares: number[] = [];
  await from('/slow', undefined, (share) => shares.push(share));
  // The first letter alone is 1 / 6 of `Content-Length`.
  expect(shares[0]).toBeLessThan(1);
  expect(shares.at(-1)).toBe(1);
});

it('ends when the caller aborts it', async () => {
  const wish = new AbortController();
  const file = from('/slow', wish.signal);
  wish.abort();
  await expect(file).rejects.toThrow('abort');
});
