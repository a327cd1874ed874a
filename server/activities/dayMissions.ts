import { PER_DAY } from '../../src/activity/rowRules';
import { dayOfRun, MINUTE } from '../../src/core/day';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';
import { onlineToday } from '../player/onlineTime';
import type { Row } from '../core/tables';
import type { Run } from './schedule';
import { CLAIMABLE, type Deeds, OPEN, TAKEN } from './state';
import { countSince } from './steps';

// Missions and offers that open day after day: the id of a row begins with its day

const LEVEL_REACHED = 1;
const ONLINE = 31;
const MONEY_PAID = 41;
/** Other missions count deeds by their number and this. */
const DEEDS = 100;

export const hasCome = ({ id }: { id: number }, run: Run, now: number): boolean =>
  Math.floor(id / PER_DAY) <= dayOfRun(run.start, now);

function count(context: Context, run: Run, deeds: Deeds, { id, missiontype: type }: Row<'OpenceleMission'>): number {
  if (type === LEVEL_REACHED) return attributesOf(context.player)[LEVEL];
  if (type === ONLINE) {
    // The longest of the days since then counts, in whole minutes so that not every answer brings news.
    const { before, since: from } = onlineToday(context);
    const today = hasCome({ id }, run, context.now) ? Math.floor((before + context.now - from) / MINUTE) * MINUTE : 0;
    return (deeds.counters[`online_${id}`] = Math.max(deeds.counters[`online_${id}`] ?? 0, today));
  }
  return countSince(context, run, deeds, type === MONEY_PAID ? Deed.PAID : type - DEEDS);
}

/** How far a player is with a mission; before its day nothing can be claimed. */
export function missionState(context: Context, run: Run, deeds: Deeds, mission: Row<'OpenceleMission'>) {
  const goal = Number(mission.target);
  const done = count(context, run, deeds, mission);
  const isReached = done >= goal && hasCome(mission, run, context.now);
  const status = deeds.taken[mission.id] ? TAKEN : isReached ? CLAIMABLE : OPEN;
  return { proc: String(Math.min(done, goal)), totalproc: String(goal), status };
}
