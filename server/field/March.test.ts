/*
 * Checks which hero `marchRecord` shows for a march. Only the leader's uid differs between the
 * cases: a player's march shows the first hero of the team, a computer player's the second,
 * whichever server he belongs to.
 */
import { expect, it } from 'vitest';
import { HeroId } from '../../src/core/testing/ids';
import type { Point } from '../../src/fieldmap/grid';
import { FIRST_COMPUTER_PLAYER, FIRST_UID } from '../core/uids';
import { strangerUid } from '../lords/strangers';
import { type March } from './March';
import { marchRecord } from './marchRecord';
import { REALMS } from './realms';

it.each([
  ['a player', FIRST_UID, HeroId.LEANDROS],
  ['a computer player', FIRST_COMPUTER_PLAYER, HeroId.SAFIYA],
  ['a computer player of another server', strangerUid(REALMS[1], FIRST_COMPUTER_PLAYER), HeroId.SAFIYA],
])('the map draws the march of %s with the right hero', (_owner, uid, shownHero) => {
  // The third hero makes the second one differ from the last.
  const team = [HeroId.LEANDROS, HeroId.SAFIYA, HeroId.ALDRIC].map((id) => ({ id, uid: id, health: 1 }));
  const march = { leader: { uid }, team, at: {}, way: [] as Point[] } as March;
  expect(marchRecord(march, undefined).heroViewId).toBe(shownHero);
});
