import { runProgressOf, gameOf, kindOf } from './state';
import { sendAllChanges, sendActivityChanges, runsFor, ownStateMessage, allActivities, isFor } from './activityChanges';
import { resultFor, rankLogs } from './activityMessages';
import { Text } from '../../src/core/texts';
import { planOf, needRunning, runningActivities } from './schedule';
import { sendUnclaimed } from './unclaimed';
import { tryStep } from '../core/atOnce';
import { afterEachReply, on } from '../core/handlers';
import { onPaid, onSale } from '../shop/payments';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { chapterTimes } from '../tasks/serverMissions';

/** `type` in `RECHARGE` of the products that activities sell. */
const ACTIVITY_OFFERS = 4;

on('ProtoActivity_ActivityGetAllActivityInfoReq', (_request, context) => {
  sendUnclaimed(context);
  context.pushAfter('ProtoActivity_ActivityEpicTaskGetReq', chapterTimes(context.server));
  return { activitys: allActivities(context) };
});

// Clients send these two requests without an action of the player. If the activity has just ended, the reply is empty
// instead of a refusal, and the message about the activity's end follows.

on('ProtoActivity_ActivityGetActivityInfoReq', ({ activityId }, context) => {
  const run = runningActivities(context).find((candidate) => candidate.activityId === activityId);
  return run && ownStateMessage(context, run);
});

on('ProtoActivity_ActivityGetResultInfoReq', ({ activityId }, context) => {
  const run = runningActivities(context).find((candidate) => candidate.activityId === activityId);
  return run && { activityId, resultInfo: resultFor(context, run) };
});

/** Claims the reward or buys the offer in row `awardId` of an activity's table. */
on('ProtoActivity_ActivityGetActivityRewardReq', ({ activityId, awardId }, context) => {
  const plan = planOf(activityId);
  // A game may be finished shortly after the end of its activity.
  const game = plan && gameOf(context, plan);
  const run = game?.activityId === activityId ? game : needRunning(context, activityId);
  const kind = kindOf(run);
  need(kind?.claim && isFor(context, run), Text.EVENT_CLOSED);
  const granted = kind.claim(context, run, runProgressOf(context.player, run), awardId);
  give(context, granted.reward);
  sendActivityChanges(context, run, { granted: [granted] });
});

/**
 * `ext` is "activity id_row_choices", such as "21_3" or "21_3_3:501:1". The choices are the rewards that the player has
 * chosen from the pack's boxes. `ext` may be empty for products that only one activity sells.
 */
onSale(ACTIVITY_OFFERS, (context, product, ext) => {
  const [activityId, ...wanted] = ext.split('_');
  const onlySeller = activityId
    ? null
    : runningActivities(context).find((run) => kindOf(run)?.products?.includes(product.id));
  const run = needRunning(context, onlySeller?.activityId ?? Number(activityId));
  const kind = kindOf(run);
  need(kind?.sell, Text.EVENT_CLOSED);
  return kind.sell(context, run, runProgressOf(context.player, run), product, wanted);
});

/**
 * Updates the counters of all activities immediately after a payment: it must count for today even if the player has
 * closed the game, and must not count for activities that begin later.
 */
onPaid((context) => {
  for (const run of runsFor(context))
    tryStep(context.server, () => void kindOf(run)?.show(context, run, runProgressOf(context.player, run)));
});

/** Returns the final ranking of the last contest that ran by the row `planid` of `ACTIVITY_PLAN`. */
on('ProtoActivity_ActivityGetRankLogReq', ({ planid }, { server }) => ({
  planid,
  rankLog: rankLogs(server)[planid] ?? '',
}));

afterEachReply((context) => {
  if (sendAllChanges(context)) sendUnclaimed(context);
});
