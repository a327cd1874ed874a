/*
 * One player is taken through the first chapter of guide missions by requests alone, while his
 * progress is written straight into his state. Missions start open, become claimable, and pay
 * once. The last mission then moves him to chapter 2.
 */
import { expect, it } from 'vitest';
import { attributesOf, LEVEL, SILVER } from '../player/attributes';
import { countDeed, Deed } from './deeds';
import '../campaign/campaign';
import './guideMissions';
import { CLAIMABLE, OPEN } from './rewardStatus';
import { addFollowingChanges } from '../core/handlers';
import { table } from '../core/tables';
import { testPlayer } from '../testing/testPlayer';
import { Text } from '../../src/core/texts';

it('missions follow the player’s progress, are rewarded once, and lead to the next chapter', () => {
  const { player, context, ask } = testPlayer();
  const states = () =>
    ask('ProtoMission_MissionGetGuideMissionInfoReq')
      .infos.filter(({ defId }) => defId % 1000)
      .map(({ state }) => state);
  const claim = (defId: number) => ask('ProtoMission_MissionGetGuideMissionRewardReq', { defId });
  expect(new Set(states())).toEqual(new Set([OPEN]));
  expect(() => claim(1001)).toThrow(`refused with ${Text.NOT_OPEN}`);

  // Three won stages with three stars each: missions that count stages see 3, those that count
  // stars see 9.
  Object.assign(
    player.slice('campaign', () => ({})),
    { 1: { stars: [3, 3, 3] } },
  );
  attributesOf(player)[LEVEL] = 50;
  for (const deed of [Deed.BUILT, Deed.HERO_RECRUITED]) countDeed(context(), deed);
  const after = context();
  addFollowingChanges(after);
  // A push needs an earlier answer to compare with, which `states()` has fetched above.
  expect(after.pushesAfterReply.map(({ name }) => name)).toEqual(['ProtoMission_MissionGetGuideMissionInfoReq']);
  const silver = attributesOf(player)[SILVER];
  const ids = [...table('GUIDEMISSION').keys()].map(Number).filter((id) => id > 1000 && id < 1999);
  expect(states().at(-1)).toBe(OPEN);
  for (const id of ids) claim(id);
  expect(attributesOf(player)[SILVER]).toBeGreaterThan(silver);
  expect(() => claim(ids[0])).toThrow(`refused with ${Text.NOT_OPEN}`);
  // The last mission counts claims, not deeds, so it turned claimable in the loop.
  expect(states().at(-1)).toBe(CLAIMABLE);
  expect(() => claim(2000)).toThrow(`refused with ${Text.NOT_OPEN}`);
  // Claimable before 1999 is claimed, since a claimable last mission already completes the
  // chapter.
  claim(1000);
  expect(() => claim(1000)).toThrow(`refused with ${Text.NOT_OPEN}`);
  claim(1999);
  expect(ask('ProtoMission_MissionGetGuideMissionInfoReq').gp).toBe(2);
});
