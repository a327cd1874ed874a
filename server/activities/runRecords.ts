/** What a player, a legion or the world keeps of the runs of activities. */
export type RunRecords<T extends { start: number }> = Record<string, T>;

interface Which {
  plan: { id: number };
  start: number;
}

const pastKey = ({ plan, start }: Which) => `${plan.id}:${start}`;
const keyOf = (all: Readonly<RunRecords<{ start: number }>>, run: Which): string =>
  all[run.plan.id]?.start === run.start ? String(run.plan.id) : pastKey(run);

/** Nothing where nobody has done anything yet. */
export const lookOfRun = <T extends { start: number }>(all: Readonly<RunRecords<T>>, run: Which): T | undefined =>
  all[keyOf(all, run)];

/**
 * Each run has a record of its own, the latest by its plan, earlier ones by plan and start. So whoever settles an old run, long after
 * the next one has begun, finds what it came to, and leaves the next one as it is.
 */
export function ofRun<T extends { start: number }>(all: RunRecords<T>, run: Which, fresh: () => T): T {
  const { plan, start } = run;
  const latest = all[plan.id];
  if (latest?.start >= start) return (all[keyOf(all, run)] ??= fresh());
  if (latest) all[pastKey({ plan, start: latest.start })] = latest;
  return (all[plan.id] = fresh());
}

export function forgetRun(all: RunRecords<{ start: number }>, run: Which): void {
  delete all[keyOf(all, run)];
}
