import { expect, vi } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import type { RequestName } from '../../src/proto/Proto';

/**
 * The server refuses `request` while `action` runs and until it has received the request. Waiting for the game's message
 * would not be enough: an earlier message may still be visible.
 */
export async function whileRefused(
  { faults }: GameServer,
  request: RequestName,
  error: number,
  action: () => Promise<unknown>,
): Promise<void> {
  faults.refuse.set(request, error);
  const search = vi.spyOn(faults.refuse, 'get');
  await action();
  await expect.poll(() => search.mock.calls.flat()).toContain(request);
  search.mockRestore();
  faults.refuse.delete(request);
}
