import { FunctionManage } from './FunctionManage';
import { ManageBasis } from './ManageBasis';
import { type RowOf, TemplateReader } from './TemplateReader';

export type FunctionRow = RowOf<'FunctionLv_A'>;

const ANNOUNCED_EARLY = 2;
/**
 * Value of `asTarget` for functions that are announced in their own window. From there, the function's icon flies to
 * its place.
 */
export const ANNOUNCED_IN_OWN_WINDOW = 4;

export function functionRows(): FunctionRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV);
}

/** Functions of the game that are shown to the player as his next goals, ordered by the level that opens them. */
export function functionTargets(): FunctionRow[] {
  return functionRows()
    .filter((row) => row.asTarget >= 1 && row.window > 0)
    .sort((a, b) => a.lv - b.lv);
}

export function isRewardClaimed(row: FunctionRow): boolean {
  return !!ManageBasis.CharData.FunGotIds?.includes(row.id);
}

/**
 * Whether the function is open and its reward can be claimed. Always false until the server has sent the claimed
 * rewards.
 */
export function isRewardClaimable(row: FunctionRow): boolean {
  return (
    !!ManageBasis.CharData.FunGotIds &&
    !!row.targetReward &&
    !isRewardClaimed(row) &&
    FunctionManage.inst.IsOpen(row.id)
  );
}

/** Whether the function is closed but may already be announced. */
export function isAnnouncedEarly(row: FunctionRow): boolean {
  return row.lv > ManageBasis.CharData.lv && row.asTarget === ANNOUNCED_EARLY;
}
