/*
 * Checks that rewards left unclaimed when activities end reach the player in a single mail. The
 * test starts the plans that have a `time`, lets Anna gather progress, ends them and moves the
 * clock on by a day. The same request is sent at each stage, so its order among the changes
 * matters.
 */
import { expect, it, onTestFinished } from 'vitest';
import { DAY } from '../../src/core/day';
import { Context } from '../core/Context';
import { table } from '../core/tables';
import { startServer } from '../main';
import { attributesOf, LEVEL } from '../player/attributes';
import { mailboxOf } from '../social/mailbox';
import { countDeed, Deed } from '../tasks/deeds';
import { startedByHand } from '../core/byHand';
import { progressOfAllRuns } from './state';
import { logInAs } from '../testing/logInAs';
import { replyTo } from '../testing/answerOf';

it('the unclaimed rewards of every ended activity are mailed once', async () => {
  const server = await startServer({ lords: 0 });
  onTestFinished(() => server.close());
  const player = logInAs(server, 'Anna');
  attributesOf(player)[LEVEL] = 60;
  const context = () => new Context(server, player);
  const ask = () => replyTo('ProtoActivity_ActivityGetAllActivityInfoReq', {}, context());
  const unclaimedMails = () =>
    mailboxOf(player, server.now).mails.filter(({ title }) => title === 'What you had still to claim');
  const plans = [...table('ACTIVITY_PLAN').values()].filter(({ time }) => time);
  for (const { id } of plans) startedByHand(server)[id] = server.now;
  ask();
  expect(Object.keys(progressOfAllRuns(player)).length).toBeGreaterThan(40);
  // The deeds are counted after the first request, which has left progress behind, and before the
  // activities end.
  for (const deed of [Deed.PAID, Deed.SPENT, Deed.BATTLE_WON, Deed.EARNED_POINTS]) countDeed(context(), deed, 1000);
  ask();
  for (const { id } of plans) startedByHand(server)[id] = 0;
  server.clockOffset += DAY;
  ask();
  // The second request after the end must mail nothing, because `settleRun` has already forgotten
  // the runs.
  ask();
  expect(unclaimedMails()).toHaveLength(1);
  const withProgress = Object.keys(progressOfAllRuns(player)).map(Number);
  expect(plans.filter(({ id }) => withProgress.includes(id))).toEqual([]);
});
