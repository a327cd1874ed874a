/** Records of a player, a legion or the world, one for each run of an activity. */
export type RunRecords<T extends { start: number }> = Record<string, T>;

interface RunId {
  plan: { id: number };
  start: number;
}

const pastKey = ({ plan, start }: RunId) => `${plan.id}:${start}`;
const keyOf = (all: Readonly<RunRecords<{ start: number }>>, run: RunId): string =>
  all[run.plan.id]?.start === run.start ? String(run.plan.id) : pastKey(run);

/** The record of a run, or undefined if there is none. */
export const lookOfRun = <T extends { start: number }>(all: Readonly<RunRecords<T>>, run: RunId): T | undefined =>
  all[keyOf(all, run)];

/**
 * Returns the record of a run. The latest run of a plan has the plan's id as its key, earlier runs have keys with their
 * start time: so an old run can still be settled after the next one has begun.
 */
export function ofRun<T extends { start: number }>(all: RunRecords<T>, run: RunId, fresh: () => T): T {
  const { plan, start } = run;
  const latest = all[plan.id];
  if (latest?.start >= start) return (all[keyOf(all, run)] ??= fresh());
  if (latest) all[pastKey({ plan, start: latest.start })] = latest;
  return (all[plan.id] = fresh());
}

export function forgetRun(all: RunRecords<{ start: number }>, run: RunId): void {
  delete all[keyOf(all, run)];
}
