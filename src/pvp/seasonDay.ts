import { ManageBasis } from '../core/ManageBasis';
import { TimeUtil } from '../core/TimeUtil';
import { CrossServerLogic } from './CrossServerLogic';

/** The hour at which a new day of the game begins. */
const MORNING = 5;

/** The day of the season, as it is remembered for the daily report. */
export function getCurTimeDay(): string {
  const now = ManageBasis.CharData.time;
  const days = TimeUtil.getTimeDiffDay(now, CrossServerLogic.inst.fourwartime);
  return String(days - Number(TimeUtil.getAppointTime(now, MORNING) > now));
}
