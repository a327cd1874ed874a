import { dayOfRun } from '../../core/day';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from './CrossServerLogic';

/**
 * Number of the current day in the season (contest of four servers). Stored when the player hides the daily report for
 * the rest of the day.
 */
export const getCurTimeDay = (): string => String(dayOfRun(CrossServerLogic.inst.fourwartime, CharData.time) - 1);
