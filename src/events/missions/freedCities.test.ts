/*
 * Checks who may claim the reward for a freed city, and how that claim sorts the cities, from the
 * view of one player in one legion.
 */
import { expect, it } from 'vitest';
import { byClaim, Claim, claimOf } from './freedCities';

const PLAYER = 7;
const LEGION = 3;
const freed = (nKillPlayerUid: number, nKillFactionUid: number, ...rewarded: number[]) => ({
  nKillPlayerUid,
  nKillFactionUid,
  mapRewardUids: new Set(rewarded),
  isLiberate: () => nKillPlayerUid + nKillFactionUid > 0,
});

it('a player can claim the reward of a city once if he or his legion has freed it; such cities come first', () => {
  // City 4 was freed by player 8 of the same legion; his own claim leaves the reward open to
  // player 7.
  const cities: Record<number, ReturnType<typeof freed>> = {
    1: freed(0, 0),
    2: freed(PLAYER, LEGION, PLAYER),
    3: freed(PLAYER, 0),
    4: freed(8, LEGION, 8),
    5: freed(9, 4),
  };
  const claim = (id: number) => claimOf(cities[id], PLAYER, LEGION);
  expect([1, 2, 3, 4, 5].map(claim)).toEqual([
    Claim.OCCUPIED,
    Claim.TAKEN,
    Claim.CLAIMABLE,
    Claim.CLAIMABLE,
    Claim.FOREIGN,
  ]);
  // Cities 2 and 5 share the last rank, so the lower id comes first.
  expect([5, 4, 3, 2, 1].sort(byClaim(claim))).toEqual([3, 4, 1, 2, 5]);
  expect(claimOf(cities[5], PLAYER, 0)).toBe(Claim.FOREIGN);
});
