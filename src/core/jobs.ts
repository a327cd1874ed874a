import { GameDataConfig } from './GameDataConfig';
import type { TextId } from './texts';

/** The text id of a job's name, or 0 for an unknown job. */
export const jobName = (job: number | string): TextId => GameDataConfig.ARMY_NAME[Number(job) - 1] ?? 0;
