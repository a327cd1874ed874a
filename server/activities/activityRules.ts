import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { roundOf, rowsOf, type Run, needRunning } from './schedule';
import { type RunProgress, runProgressOf, onActivity, OPEN, TAKEN } from './state';
import { sendActivityChanges } from './activityChanges';
import { countSince, steps } from './steps';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, pay, multiplyRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';

// Three kinds of activities in which a player gets rewards for what he does while they run: rewards for reaching
// targets, rewards for money or gold that he spends, and an exchange of items for rewards.

// Rewards for reaching targets. The column `param` of the activity says what is counted: "1:0" is the player's level,
// "7:1" his stars in city 1

const countedBy = ({ define }: Run) => define.param.split(':').map(Number);
/** When the plan's previous run ended, in server seconds. */
const lastEnd = (run: Run) => run.end - roundOf(run);

const targets = steps({
  table: 'TimeMission_1',
  goal: ({ target }) => target,
  count(context, run, progress) {
    const [kind, city] = countedBy(run);
    return kind in Deed ? countSince(context, run, progress, kind) : reachedCount(context.player, kind, city);
  },
});

/** Name under which a player's state saves, by plan id, which rewards he has claimed in the last run. */
const PAID_TARGETS = 'paidTargets';
const noPaidTargets = (): Record<number, RunProgress['taken']> => ({});

onActivity(ACTIVITY_TAB.ACTIVITY_LIMITED_TIME_TARGET, {
  ...targets,
  claim(context, run, progress, id) {
    const granted = targets.claim(context, run, progress, id);
    context.player.slice(PAID_TARGETS, noPaidTargets)[run.plan.id] = { ...progress.taken };
    return granted;
  },
  /**
   * A level that was reached once stays reached, so a new run has something to offer only to players who joined after
   * the last run. Players who joined on its last day may claim what they had no time for.
   */
  isFor: ({ player }, run) => countedBy(run)[0] in Deed || player.record.created > lastEnd(run) - DAY,
  takenBefore: (player, run) =>
    countedBy(run)[0] in Deed || player.record.created > lastEnd(run)
      ? {}
      : player.look(PAID_TARGETS, noPaidTargets)[run.plan.id],
});

// Rewards for money paid or gold spent while the activity runs

onActivity(
  ACTIVITY_TAB.ACTIVITY_PUBLIC_LIST,
  steps({
    table: 'PayTime_1',
    goal: ({ money }) => money,
    count: (context, run, progress) => countSince(context, run, progress, Number(run.define.param)),
  }),
);

// Exchange of items for rewards, with a limit for each offer

onActivity(ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME, {
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'TimeExchange_1').values()].map(({ id, limit }) => {
        const leftnum = limit - (taken[id] ?? 0);
        return [id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
  }),
});

on('ProtoActivity_ActivityExchangeReq', ({ activityId, id, num }, context) => {
  const run = needRunning(context, activityId, ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME);
  const offer = rowsOf(run, 'TimeExchange_1').get(String(id));
  const { taken } = runProgressOf(context.player, run);
  // Clients leave `num` out when they exchange once.
  const count = num || 1;
  const total = (taken[id] ?? 0) + count;
  need(offer && count <= numberSetting(Setting.MOST_USED_AT_ONCE) && total <= offer.limit, Text.NONE_LEFT_FOR_YOU);
  pay(context, multiplyRewards(offer.cost, count));
  taken[id] = total;
  const granted = { row: id, reward: multiplyRewards(offer.rewards, count) };
  give(context, granted.reward);
  sendActivityChanges(context, run, { granted: [granted] });
});
