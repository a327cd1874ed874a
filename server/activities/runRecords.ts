/** Records of a player, a legion or the world, one for each run of an activity. */
export type RunRecords<T extends { start: number }> = Record<string, T>;

interface RunId {
  plan: { id: number };
  start: number;
}

const pastKey = ({ plan, start }: RunId) => `${plan.id}:${start}`;
const keyOf = (records: Readonly<RunRecords<{ start: number }>>, run: RunId): string =>
  records[run.plan.id]?.start === run.start ? String(run.plan.id) : pastKey(run);

/** The record of a run, or undefined if there is none. */
export const lookOfRun = <T extends { start: number }>(records: Readonly<RunRecords<T>>, run: RunId): T | undefined =>
  records[keyOf(records, run)];

/**
 * Returns the record of a run. The latest run of a plan has the plan's id as its key, earlier runs have keys with their
 * start time: so an old run can still be settled after the next one has begun.
 */
export function ofRun<T extends { start: number }>(records: RunRecords<T>, run: RunId, newRecord: () => T): T {
  const { plan, start } = run;
  const latest = records[plan.id];
  const isLatestOrEarlier = latest?.start >= start;
  if (isLatestOrEarlier) return (records[keyOf(records, run)] ??= newRecord());
  if (latest) records[pastKey({ plan, start: latest.start })] = latest;
  return (records[plan.id] = newRecord());
}

/** Deletes the record of the run that began at `start`. */
export function forgetRun(records: RunRecords<{ start: number }>, planId: number, start: number): void {
  delete records[keyOf(records, { plan: { id: planId }, start })];
}
