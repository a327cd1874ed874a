import type { TextId } from './texts';
/** Guards, cavalry, spearmen, archers, strategists: the language ids of their names. The first three fight hand to hand. */
const NAMES: TextId[] = [101005, 101009, 101006, 101007, 101008];

/** 0 for anything but a job. */
export const jobName = (job: number | string): TextId => NAMES[Number(job) - 1] ?? 0;
