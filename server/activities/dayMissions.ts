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

// Missions and offers of which some open every day. The id of a row is its day times `PER_DAY`, plus a number

const LEVEL_REACHED = 1;
const ONLINE_MINUTES = 31;
const MONEY_PAID = 41;
/** Mission types above this number count a deed. The number of the `Deed` is the type minus this number. */
const FIRST_DEED_TYPE = 100;

export const hasBegun = ({ id }: { id: number }, run: Run, now: number): boolean =>
  Math.floor(id / PER_DAY) <= dayOfRun(run.start, now);

function progressOf(
  context: Context,
  run: Run,
  deeds: Deeds,
  { id, missiontype: type }: Row<'OpenceleMission'>,
): number {
  if (type === LEVEL_REACHED) return attributesOf(context.player)[LEVEL];
  if (type === ONLINE_MINUTES) {
    // This mission counts the longest online time in a single day. The time is rounded down to minutes: otherwise every
    // reply would have to send a change.
    const { before, since: from } = onlineToday(context);
    const today = hasBegun({ id }, run, context.now) ? Math.floor((before + context.now - from) / MINUTE) * MINUTE : 0;
    return (deeds.counters[`online_${id}`] = Math.max(deeds.counters[`online_${id}`] ?? 0, today));
  }
  return countSince(context, run, deeds, type === MONEY_PAID ? Deed.PAID : type - FIRST_DEED_TYPE);
}

/** The player's progress in a mission. It cannot be claimed before its day. */
export function missionState(context: Context, run: Run, deeds: Deeds, mission: Row<'OpenceleMission'>) {
  const goal = Number(mission.target);
  const done = progressOf(context, run, deeds, mission);
  const isReached = done >= goal && hasBegun(mission, run, context.now);
  const status = deeds.taken[mission.id] ? TAKEN : isReached ? CLAIMABLE : OPEN;
  return { proc: String(Math.min(done, goal)), totalproc: String(goal), status };
}
