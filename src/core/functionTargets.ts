import { FunctionManage } from './FunctionManage';
import { ManageBasis } from './ManageBasis';
import { type RowOf, TemplateReader } from './TemplateReader';

export type FunctionRow = RowOf<'FunctionLv_A'>;

const ANNOUNCED = 2;
/** Such a function has a window of its own when it opens, from which its icon flies to its place. */
export const ANNOUNCED_SINGLY = 4;

export function functionRows(): FunctionRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV);
}

/** Functions that the player is led towards, the first to open first. */
export function functionTargets(): FunctionRow[] {
  return functionRows()
    .filter((row) => row.asTarget >= 1 && row.window > 0)
    .sort((a, b) => a.lv - b.lv);
}

export function isTaken(row: FunctionRow): boolean {
  return !!ManageBasis.CharData.FunGotIds?.includes(row.id);
}

/** Open, with a reward that waits. Nothing can be claimed before the server has told what was. */
export function isClaimable(row: FunctionRow): boolean {
  return !!ManageBasis.CharData.FunGotIds && !!row.targetReward && !isTaken(row) && FunctionManage.inst.IsOpen(row.id);
}

/** May be announced before it opens. */
export function isComing(row: FunctionRow): boolean {
  return row.lv > ManageBasis.CharData.lv && row.asTarget === ANNOUNCED;
}
