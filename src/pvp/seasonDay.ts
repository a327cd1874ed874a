import { dayOfRun } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { CrossServerLogic } from './CrossServerLogic';

/** The day of the season, as it is remembered for the daily report. */
export const getCurTimeDay = (): string =>
  String(dayOfRun(CrossServerLogic.inst.fourwartime, ManageBasis.CharData.time) - 1);
