import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { DAY } from '../../src/core/day';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { isRunning, roundOf, rowsOf, type Run, needRunning, stillRunning } from './schedule';
import { type Deeds, deedsOf, fillText, type Granted, onActivity, OPEN, TAKEN, sendActivityChanges } from './state';
import { countSince, steps } from './steps';
import { gameDay } from '../core/daily';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';

// Targets: the kind of activity says what they count, "1:0" a level, "7:1" stars in a city

const countedBy = ({ define }: Run) => define.param.split(':').map(Number);
const lastEnd = (run: Run) => run.end - roundOf(run);

const targets = steps({
  table: 'TimeMission_1',
  goal: ({ target }) => target,
  count(context, run, deeds) {
    const [kind, of] = countedBy(run);
    return kind in Deed ? countSince(context, run, deeds, kind) : reachedCount(context.player, kind, of);
  },
});

/** By plan, the rows that its last run has paid. */
const PAID_TARGETS = 'paidTargets';
const none = (): Record<number, Deeds['taken']> => ({});

onActivity(ACTIVITY_TAB.ACTIVITY_LIMITED_TIME_TARGET, {
  ...targets,
  claim(context, run, deeds, id) {
    const granted = targets.claim(context, run, deeds, id);
    context.player.slice(PAID_TARGETS, none)[run.plan.id] = { ...deeds.taken };
    return granted;
  },
  /**
   * What somebody has reached counts for ever, so only whoever has come since the last run has still something to reach. Who came on its
   * last day finds what he had no time for.
   */
  isFor: ({ player }, run) => countedBy(run)[0] in Deed || player.record.created > lastEnd(run) - DAY,
  takenBefore: (player, run) =>
    countedBy(run)[0] in Deed || player.record.created > lastEnd(run)
      ? {}
      : player.look(PAID_TARGETS, none)[run.plan.id],
});

// Money that is paid, or gold that is spent, while the activity runs

onActivity(
  ACTIVITY_TAB.ACTIVITY_PUBLIC_LIST,
  steps({
    table: 'PayTime_1',
    goal: ({ money }) => money,
    count: (context, run, deeds) => countSince(context, run, deeds, Number(run.define.param)),
  }),
);

// Exchanges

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
  const { taken } = deedsOf(context.player, run);
  // A page that exchanges once does not say how often.
  const count = num || 1;
  need(
    offer && count <= numberSetting(Setting.MOST_USED_AT_ONCE) && (taken[id] ?? 0) + count <= offer.limit,
    Text.NONE_LEFT_FOR_YOU,
  );
  pay(context, multiplyRewards(offer.cost, count));
  taken[id] = (taken[id] ?? 0) + count;
  const granted = { row: id, reward: multiplyRewards(offer.rewards, count) };
  give(context, granted.reward);
  sendActivityChanges(context, run, { granted: [granted] });
});

// A reward for each day on which the player has come

const TOO_FEW_DAYS: TextId = 110275;

function dayCount(now: number, { counters }: Deeds): number {
  const today = gameDay(now);
  if (!(counters.today >= today)) Object.assign(counters, { today, days: (counters.days ?? 0) + 1 });
  return counters.days;
}

onActivity(ACTIVITY_TAB.ACTIVITY_LATELOG, {
  show: ({ now }, run, deeds) => ({
    counters: {
      proc: isRunning(run, now) ? dayCount(now, deeds) : (deeds.counters.days ?? 0),
      isBuy: deeds.counters.isBuy ?? 0,
    },
  }),
  owed: (_context, run, deeds) => openRewards(run, deeds, deeds.counters.days ?? 0).map(({ reward }) => reward),
  /** The second line of rewards, while the player can still reach all of it. */
  sell({ now }, run, deeds, product) {
    const { counters } = deeds;
    need(product.id === numberSetting(Setting.SECOND_LINE_OF_DAYS) && !counters.isBuy, Text.BOUGHT);
    const reachable = dayCount(now, deeds) + gameDay(run.end - 1) - gameDay(now);
    const last = Math.max(...[...rowsOf(run, 'DayTrack').values()].map(({ day }) => day));
    return {
      name: run.plan.name,
      closed: reachable < last ? TOO_FEW_DAYS : undefined,
      credit: () => (counters.isBuy = 1),
    };
  },
});

/** Ten times the row, and one more for the reward of those who have paid. */
const openRewards = (run: Run, { counters, records }: Deeds, days: number): Granted[] =>
  [...rowsOf(run, 'DayTrack').values()]
    .filter(({ day }) => day <= days)
    .flatMap(({ id, freeRewards, payRewards }) => [
      { row: 10 * id, reward: freeRewards },
      { row: 10 * id + 1, reward: counters.isBuy ? payRewards : '' },
    ])
    .filter(({ row, reward }) => reward && !records.includes(row));

/** 0 asks for all. */
on('ProtoActivity_ActivityLateLoginRewardReq', ({ activityId, awardId }, context) => {
  const run = needRunning(context, activityId, ACTIVITY_TAB.ACTIVITY_LATELOG);
  const deeds = deedsOf(context.player, run);
  const open = openRewards(run, deeds, dayCount(context.now, deeds));
  const granted = open.filter(({ row }) => !awardId || awardId === row);
  need(granted.length, Text.NOT_REACHED);
  deeds.records.push(...granted.map(({ row }) => row));
  for (const { reward } of granted) give(context, reward);
  sendActivityChanges(context, run, { granted });
});

// The game of falling coins

const MOST_CATCHES = 59;
/** Seconds that a game takes, with its count-down and the way of its end to the server. */
const GAME = 70;

interface LastGame {
  game: number;
  rewardStr: string;
  /** Of the event in which it was played. */
  start?: number;
  /** What that event had paid by then. */
  taken?: Deeds['taken'];
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, {
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'HolidayCoin').values()].map(({ id, num }) => [
        id,
        { proc: String(taken[id] ?? 0), totalproc: String(num) },
      ]),
    ),
  }),
});

/** Nobody catches more in a game than falls in it, and each thing pays only so often. The event may end during a game. */
on('ProtoActivity_ActivityHolidayDropRewardReq', ({ activityId, items, game }, context) => {
  const { server, player, now } = context;
  const last = player.slice<LastGame>('coinGame', () => ({ game: 0, rewardStr: '' }));
  // The answer was lost on its way.
  if (game && game === last.game) return { rewardStr: last.rewardStr };
  // It waits while the page is hidden, but not for days.
  const began = Math.max(Math.min(game || now, now - GAME), now - DAY);
  const run = stillRunning(context, activityId) ?? stillRunning({ server, now: began }, activityId);
  need(run?.define.panelid === PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, Text.IS_OVER);
  const isOver = !isRunning(run, now);
  const taken = isOver ? { ...(last.start === run.start && last.taken) } : deedsOf(player, run).taken;
  let room = MOST_CATCHES;
  const rewards: string[] = [];
  for (const caught of items.split(',')) {
    const [id, count] = caught.split(':').map(Number);
    const thing = rowsOf(run, 'HolidayCoin').get(String(id));
    const paid = Math.min(count, room, (thing?.num ?? 0) - (taken[id] ?? 0));
    if (!thing || !Number.isInteger(count) || paid <= 0) continue;
    room -= paid;
    taken[id] = (taken[id] ?? 0) + paid;
    rewards.push(`3:${fillText(thing.item, run.define.itemid)}:${paid * thing.numev}`);
  }
  const rewardStr = rewards.join(',');
  Object.assign(last, { game, rewardStr, start: run.start, taken: { ...taken } });
  if (parseRewards(rewardStr).length) give(context, rewardStr);
  if (!isOver) sendActivityChanges(context, run);
  return { rewardStr };
});
