import { dayOfRun } from '../core/day';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from './CrossServerLogic';

/** The day of the season, as it is remembered for the daily report. */
export const getCurTimeDay = (): string => String(dayOfRun(CrossServerLogic.inst.fourwartime, CharData.time) - 1);
