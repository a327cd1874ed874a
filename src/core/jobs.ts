import { GameDataConfig } from './GameDataConfig';
import type { TextId } from './texts';

/** 0 for anything but a job. */
export const jobName = (job: number | string): TextId => GameDataConfig.ARMY_NAME[Number(job) - 1] ?? 0;
