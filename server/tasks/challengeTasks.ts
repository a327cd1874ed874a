import { goalOf, Period, periodAt } from '../../src/pve/challengeTasks/challengeRules';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { addOwed, type PlayerNow, renewWith } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, type Row, table } from '../core/tables';

// Challenge tasks: each mode has tasks for a day, a week and a season

interface Progress {
  /** Number of the day, week or season to which the progress belongs. */
  period: number;
  /** How often the player has done something, such as "win". */
  value: Record<string, number>;
  /** Ids of the claimed tasks. */
  taken: number[];
}

const PERIODS = [Period.DAY, Period.WEEK, Period.SEASON];

const isClaimable = ({ value, taken }: Progress, { id, param }: Row<'MISSION_CHALLENGE'>): boolean => {
  const { counter, goal } = goalOf(param);
  return !taken.includes(id) && (value[counter] ?? 0) >= goal;
};

/**
 * The player's progress in the daily, weekly or season tasks of a function. When a new period has begun, mails the
 * rewards that he has not claimed and resets his progress.
 */
function progressOf({ player, now }: PlayerNow, functionId: number, kind: Period): Progress {
  const progressByKey = player.slice('challenges', () => ({}) as Record<string, Progress>);
  const period = periodAt(kind, now);
  const key = `${functionId}_${kind}`;
  const lastProgress = progressByKey[key];
  const isCurrent = lastProgress?.period >= period;
  if (isCurrent) return lastProgress;
  if (lastProgress) {
    const tasks = [...table('MISSION_CHALLENGE').values()].filter(
      ({ funid, type }) => funid === functionId && type === kind,
    );
    const unclaimedTasks = tasks.filter((task) => isClaimable(lastProgress, task));
    addOwed({ player }, { Challenges: unclaimedTasks.map(({ rewards }) => rewards) });
  }
  return (progressByKey[key] = { period, value: {}, taken: [] });
}

const infoOf = (context: PlayerNow, funId: number) => ({
  funId,
  data: Object.fromEntries(
    PERIODS.map((kind) => {
      const { value, taken } = progressOf(context, funId, kind);
      return [kind, { value, state: taken }];
    }),
  ),
});

/** Counts an action for the challenge tasks of a function, by default a victory. */
export function countChallenge(context: Context, functionId: number, times = 1, counter = 'win'): void {
  if (times <= 0) return;
  for (const kind of PERIODS) {
    const { value } = progressOf(context, functionId, kind);
    value[counter] = (value[counter] ?? 0) + times;
  }
  context.push('ProtoMission_MissionChallengeRefreshReq', { info: infoOf(context, functionId) });
}

const allInfo = (context: PlayerNow) =>
  [...new Set([...table('MISSION_CHALLENGE').values()].map(({ funid }) => funid))].map((funId) =>
    infoOf(context, funId),
  );

renewWith('challenges', allInfo);
on('ProtoMission_MissionChallengeInfoReq', (_request, context) => ({ info: allInfo(context) }));

/** Claims the rewards of several tasks at once. */
on('ProtoMission_MissionGetChallengeRawReq', ({ id: ids }, context) => {
  const tasks = ids.map((id) => {
    const task = row('MISSION_CHALLENGE', id);
    need(task);
    const progress = progressOf(context, task.funid, task.type);
    need(isClaimable(progress, task));
    return { task, progress };
  });
  need(tasks.length && new Set(ids).size === ids.length);
  for (const { task, progress } of tasks) {
    progress.taken.push(task.id);
    give(context, task.rewards);
  }
  return { id: ids };
});
