import { expect, vi } from 'vitest';
import type { GameServer } from '../../server/core/GameServer';
import type { RequestName } from '../../src/proto/Proto';

/**
 * Runs `action` while the server refuses `request`, and returns when the server has received the request. A visible
 * message would not prove the refusal, since it may be an earlier one.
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
