import { GuideMissionData } from '../GuideMissionData';
import type { GuideRow } from './GuideLogic';
import { GuideType } from './GuideType';
import { isFighting } from './sight';
import { isInWindow, isOnMap, isPointing, stepsFrom } from './steps';
import { findReachable, missionAt } from './targets';

// Where the tutorial continues when the player has not followed its steps.

/** Whether the target of one of the next steps is visible already, or the battle to which they lead has begun. */
export function isAheadOf({ next }: GuideRow): boolean {
  for (const row of stepsFrom(next)) {
    const isRealBattle = row.type === GuideType.GUIDE_BATTLE && !row.param;
    if (isRealBattle) return isFighting();
    // Only a visible target in a panel shows that the player is ahead.
    if (!isInWindow(row) || !isPointing(row)) return false;
    if (findReachable(row.param)) return true;
  }
  return false;
}

/** If the player has already accomplished the mission to which the next steps lead, returns the step that claims it. */
export function claimOfWhatIsDone(row: GuideRow): number | undefined {
  const leadsToMission = isOnMap(row) && isPointing(row) && !missionAt(row.param);
  if (!leadsToMission) return undefined;
  const claimStep = stepsFrom(row.next).find(({ param }) => missionAt(param));
  const isDone = !!claimStep && GuideMissionData.isAccomplished(missionAt(claimStep.param));
  return isDone ? claimStep.step : undefined;
}
