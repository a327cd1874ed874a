import { GuideMissionData } from '../GuideMissionData';
import type { GuideRow } from './GuideLogic';
import { GuideType } from './GuideType';
import { isFighting } from './sight';
import { isInWindow, isOnMap, isPointing, stepsFrom } from './steps';
import { findReachable, missionAt } from './targets';

// Players who went their own way are led on from where they are.

/** He already stands where one of the next steps points, or fights the battle to which they lead. */
export function isAheadOf({ next }: GuideRow): boolean {
  for (const row of stepsFrom(next)) {
    if (row.type === GuideType.GUIDE_BATTLE && !row.param) return isFighting();
    if (!isInWindow(row) || !isPointing(row)) return false;
    if (findReachable(row.param)) return true;
  }
  return false;
}

/** Where the mission is claimed to which a way leads, when he has accomplished it without that. */
export function claimOfWhatIsDone(row: GuideRow): number | undefined {
  if (!isOnMap(row) || !isPointing(row) || missionAt(row.param)) return undefined;
  const claim = stepsFrom(row.next).find(({ param }) => missionAt(param));
  return claim && GuideMissionData.isAccomplished(missionAt(claim.param)) ? claim.step : undefined;
}
