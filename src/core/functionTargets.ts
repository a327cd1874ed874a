import { FunctionManage } from './FunctionManage';
import { ManageBasis } from './ManageBasis';
import { type RowOf, TemplateReader } from './TemplateReader';

export type FunctionRow = RowOf<'FunctionLv_A'>;

const ANNOUNCED_EARLY = 2;
/**
 * Value of `asTarget` for game features that are announced in their own window. From there, the feature's icon flies to
 * its place in the main interface.
 */
export const ANNOUNCED_IN_OWN_WINDOW = 4;

export function functionRows(): FunctionRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV);
}

/** Game features that are shown to the player as his next goals, ordered by the player level that opens them. */
export function functionTargets(): FunctionRow[] {
  return functionRows()
    .filter((row) => row.asTarget >= 1 && row.window > 0)
    .sort((a, b) => a.lv - b.lv);
}

export function isRewardClaimed(row: FunctionRow): boolean {
  return !!ManageBasis.CharData.FunGotIds?.includes(row.id);
}

/**
 * Whether the game feature is open and the player can claim the reward for it. Always false until the server has sent
 * which rewards were claimed.
 */
export function isRewardClaimable(row: FunctionRow): boolean {
  return (
    !!ManageBasis.CharData.FunGotIds &&
    !!row.targetReward &&
    !isRewardClaimed(row) &&
    FunctionManage.inst.IsOpen(row.id)
  );
}

/** Whether the game feature is still closed but may already be announced. */
export function isAnnouncedEarly(row: FunctionRow): boolean {
  return row.lv > ManageBasis.CharData.lv && row.asTarget === ANNOUNCED_EARLY;
}
