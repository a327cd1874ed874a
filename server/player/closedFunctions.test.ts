/*
 * Tells refusals apart to check that functions and events stay shut below their level: `NOT_OPEN`
 * comes from the check for an open function, while another refusal shows that the request got past
 * it. The bare imports register the handlers and checks that `ask` reaches.
 */
import { expect, it } from 'vitest';
import { Text } from '../../src/core/texts';
import { PlanId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { needRunning, runOf } from '../activities/schedule';
import { startedByHand } from '../core/byHand';
import { row } from '../core/tables';
import { troopsOf } from '../troops/troops';
import '../heroes/pictures';
import { testPlayer } from '../testing/testPlayer';
import '../troops/troopRequests';
import { attributesOf, LEVEL } from './attributes';
import './closedFunctions';

it('refuses requests for functions and events below the level that opens them', () => {
  const { player, server, context, ask } = testPlayer();
  const survey = row('ACTIVITY_PLAN', PlanId.SURVEY)!;
  // Without a run of the event, `join` would find no activity id to read.
  startedByHand(server)[survey.id] = server.now;
  const join = () => needRunning(context(), runOf(context(), survey)!.activityId);
  const upgrade = () => ask('ProtoHero_HeroUpgradePictureReq', { type: 1, uid: 0n });
  const raiseStar = () => ask('ProtoBarracks_BarracksUpgradeSoldierStarReq', { soldierId: 101 });
  attributesOf(player)[LEVEL] = 6;
  for (const closed of [join, upgrade, raiseStar]) expect(closed).toThrow(`refused with ${Text.NOT_OPEN}`);
  // The player stays at level 6, so it is the troop type's level that opens the function early.
  troopsOf(player)[101].level = 2;
  expect(raiseStar, 'open once a troop type has been raised').toThrow(`refused with ${Text.NOT_ENOUGH}`);
  attributesOf(player)[LEVEL] = 10;
  expect(join).not.toThrow();
  expect(upgrade, 'there is no such hero').toThrow(`refused with ${REFUSED}`);
});
