import { FunctionManage } from './FunctionManage';
import { ManageBasis } from './ManageBasis';
import { type RowOf, TemplateReader } from './TemplateReader';

export type FunctionRow = RowOf<'FunctionLv_A'>;

const ANNOUNCED = 2;
/** Such a function has a window of its own when it opens, from which its icon flies to its place. */
export const ANNOUNCED_IN_OWN_WINDOW = 4;

export function functionRows(): FunctionRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV);
}

/** Functions that the player is led towards, the first to open first. */
export function functionTargets(): FunctionRow[] {
  return functionRows()
    .filter((row) => row.asTarget >= 1 && row.window > 0)
    .sort((a, b) => a.lv - b.lv);
}

export function isRewardClaimed(row: FunctionRow): boolean {
  return !!ManageBasis.CharData.FunGotIds?.includes(row.id);
}

/** Open, with a reward that waits. Nothing can be claimed before the server has told what was. */
export function isRewardClaimable(row: FunctionRow): boolean {
  return (
    !!ManageBasis.CharData.FunGotIds &&
    !!row.targetReward &&
    !isRewardClaimed(row) &&
    FunctionManage.inst.IsOpen(row.id)
  );
}

/** May be announced before it opens. */
export function isAnnouncedEarly(row: FunctionRow): boolean {
  return row.lv > ManageBasis.CharData.lv && row.asTarget === ANNOUNCED;
}
