import { PER_DAY } from '../../src/activity/rowRules';
import { dayOfRun, MINUTE } from '../../src/core/day';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';
import { onlineToday } from '../player/onlineTime';
import type { Row } from '../core/tables';
import type { Run } from './schedule';
import { type RunProgress, rewardStatus } from './state';
import { countSince } from './steps';

// Missions and offers of which some open every day. The id of a row is its day times `PER_DAY`, plus a number

const LEVEL_REACHED = 1;
const ONLINE_MINUTES = 31;
const MONEY_PAID = 41;
/** All other mission types count a `Deed`: type 102 counts deed 2. */
const DEED_TYPE_OFFSET = 100;

/** Whether the day of a mission or offer has begun. */
export const hasBegun = ({ id }: { id: number }, run: Run, now: number): boolean =>
  Math.floor(id / PER_DAY) <= dayOfRun(run.start, now);

/**
 * The player's progress in a mission: his level, his online time or how often he has done something. `runProgress` holds
 * what he has done in this `run` of the activity.
 */
function progressOf(context: Context, run: Run, runProgress: RunProgress, mission: Row<'OpenceleMission'>): number {
  const { missiontype: type } = mission;
  switch (type) {
    case LEVEL_REACHED:
      return attributesOf(context.player)[LEVEL];
    case ONLINE_MINUTES:
      return longestOnlineTime(context, run, runProgress, mission);
    case MONEY_PAID:
      return countSince(context, run, runProgress, Deed.PAID);
    default: {
      const countedDeed: Deed = type - DEED_TYPE_OFFSET;
      return countSince(context, run, runProgress, countedDeed);
    }
  }
}

/** The longest time that the player has been online in a single day since the mission began, in seconds. */
function longestOnlineTime(
  { player, now }: Context,
  run: Run,
  { counters }: RunProgress,
  mission: { id: number },
): number {
  const { before: earlierSeconds, since } = onlineToday({ player, now });
  // Rounded down to minutes: otherwise every reply would have to send a change.
  const fullMinutes = Math.floor((earlierSeconds + now - since) / MINUTE);
  const timeToday = hasBegun(mission, run, now) ? fullMinutes * MINUTE : 0;
  const counter = `online_${mission.id}`;
  return (counters[counter] = Math.max(counters[counter] ?? 0, timeToday));
}

/** The player's progress in a mission. It cannot be claimed before its day. */
export function missionState(context: Context, run: Run, runProgress: RunProgress, mission: Row<'OpenceleMission'>) {
  const goal = Number(mission.target);
  const progress = progressOf(context, run, runProgress, mission);
  const isReached = progress >= goal && hasBegun(mission, run, context.now);
  const status = rewardStatus(!!runProgress.taken[mission.id], isReached);
  return { proc: String(Math.min(progress, goal)), totalproc: String(goal), status };
}
