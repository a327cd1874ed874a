import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { Deed, deedsToday } from '../tasks/deeds';
import { attributesOf, LEVEL } from '../player/attributes';
import { isOpen } from '../player/functions';
import { afterEachReply, on } from '../core/handlers';
import { need } from '../core/Refusal';
import { renewWhenChanged } from '../core/renewals';
import { give, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { setting } from '../core/tables';
import { experienceBonus } from '../lords/worldLevel';

/**
 * Daily tasks: how often each counts in a day, and the resources for each time. A player who has done less can get back
 * the missing resources on the next day.
 */
const DAILY_TASKS = [
  { functionId: 30200, deed: Deed.HARVESTED, times: 3, resources: '3:10002:3000,3:10003:3000' },
  { functionId: 50100, deed: Deed.BATTLE_WON, times: 5, resources: '3:10021:200,3:20077:1' },
  { functionId: 70200, deed: Deed.HERO_RECRUITED, times: 1, resources: '3:20078:3,3:10002:5000' },
];
/** How much of the missed resources the player has got back. */
const NOTHING_RETURNED = 0;
const HALF_RETURNED = 1;
const ALL_RETURNED = 2;

interface Missed {
  /** Game day on which `done` counts. */
  day: number;
  /** How often the player has done each deed on `day`. */
  done: Record<number, number>;
  /** Resources that were missed on the day before. */
  rows: { functionId: number; resources: string; state: number }[];
}

/** The resources that the player missed yesterday, because he did some daily tasks too rarely. Computed once a day. */
function missedResources(context: Context): Missed {
  const today = gameDay(context.now);
  // A new player has missed nothing.
  const missed = context.player.slice<Missed>('getBack', () => ({ day: today, done: {}, rows: [] }));
  const { day: lastDay, done: doneOnLastDay } = missed;
  const isComputed = lastDay >= today;
  if (isComputed) return missed;
  const doneYesterday = lastDay === today - 1 ? doneOnLastDay : {};
  missed.rows = DAILY_TASKS.flatMap(({ functionId, deed, times, resources }) => {
    const missedTimes = times - (doneYesterday[deed] ?? 0);
    if (missedTimes <= 0 || !isOpen(context.player, functionId)) return [];
    return [{ functionId, resources: multiplyRewards(resources, missedTimes), state: NOTHING_RETURNED }];
  });
  // From now on, `done` counts what the player does today.
  return Object.assign(missed, { day: today, done: {} });
}

afterEachReply((context) => {
  const { done } = missedResources(context);
  for (const { deed } of DAILY_TASKS) if (deedsToday(context, deed)) done[deed] = deedsToday(context, deed);
});

const bonusOf = ({ server, player }: Context) => experienceBonus(server, attributesOf(player)[LEVEL]);

on('ProtoActivity_ActivityResourceRecoveryInfoReq', (_request, context) => ({
  resourceRecovery: isOpen(context.player, FunctionManageIdx.RESOURCEGETBACK) ? missedResources(context).rows : [],
  rate: bonusOf(context) / 10_000,
}));
renewWhenChanged('ProtoActivity_ActivityResourceRecoveryInfoReq', bonusOf);

/**
 * Gives back the missed resources of one function, or of all if `functionId` is 0. Odd types give half of them, rounded
 * down, for free. Even types give all that is left for a price.
 */
on('ProtoActivity_ActivityReceiveResourceInfoReq', ({ type, functionId }, context) => {
  const isFree = type % 2 === 1;
  const newState = isFree ? HALF_RETURNED : ALL_RETURNED;
  const rows = missedResources(context).rows.filter(
    (row) => row.state < newState && (!functionId || row.functionId === functionId),
  );
  need(rows.length, Text.CLAIMED);
  if (!isFree) pay(context, multiplyRewards(setting(Setting.GET_BACK_PRICE), rows.length));
  for (const row of rows) {
    for (const { type: kind, id, count } of parseRewards(row.resources)) {
      const half = Math.floor(count / 2);
      const left = row.state === HALF_RETURNED ? count - half : count;
      const returned = isFree ? half : left;
      if (returned) give(context, `${kind}:${id}:${returned}`);
    }
    row.state = newState;
  }
  return { states: Object.fromEntries(rows.map((row) => [row.functionId, row.state])) };
});
