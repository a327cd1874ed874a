import { GuideMissionData } from '../GuideMissionData';
import type { GuideRow } from './GuideLogic';
import { GuideType } from './GuideType';
import { isFighting } from './sight';
import { isInWindow, isOnMap, isPointing, stepsFrom } from './steps';
import { findReachable } from './reach';
import { missionAt } from './targetKinds';

// Where the tutorial continues when the player has not followed its steps.

/**
 * Whether the player has done a step without the tutorial's help. The next steps usually point into the panel that he
 * has opened then: he already sees the target of one of them, or has begun the battle to which they lead.
 */
export function isAheadOf({ next }: GuideRow): boolean {
  const nextSteps = stepsFrom(next);
  const pointsIntoPanel = (row: GuideRow) => isInWindow(row) && isPointing(row);
  const stepAfterPanel = nextSteps.find((row) => !pointsIntoPanel(row));
  const stepsInPanel = stepAfterPanel ? nextSteps.slice(0, nextSteps.indexOf(stepAfterPanel)) : nextSteps;
  const isTargetVisible = stepsInPanel.some(({ param }) => !!findReachable(param));
  return isTargetVisible || (isOwnBattle(stepAfterPanel) && isFighting());
}

/** Whether the player fights in this step. Battles that the tutorial only shows have a `param`. */
const isOwnBattle = (row: GuideRow | undefined): boolean => row?.type === GuideType.GUIDE_BATTLE && !row.param;

/** If the player has already accomplished the mission to which the next steps lead, returns the step that claims it. */
export function claimOfWhatIsDone(row: GuideRow): number | undefined {
  const leadsToMission = isOnMap(row) && isPointing(row) && !missionAt(row.param);
  if (!leadsToMission) return undefined;
  const claimStep = stepsFrom(row.next).find(({ param }) => missionAt(param));
  const isDone = !!claimStep && GuideMissionData.isAccomplished(missionAt(claimStep.param));
  return isDone ? claimStep.step : undefined;
}
