import { ManageBasis } from '../../core/ManageBasis';

const VISITS = 'visitTimes';

/** How often a day the player may visit the heroes of a city. */
export function dailyVisits(): number {
  return ManageBasis.classes.VipData.getVipAnyTimes(VISITS);
}
