import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';

export interface AttributeChange {
  resID: number;
  /** Value before the change; missing if the server has sent this attribute for the first time. */
  lastValue?: number;
  value: number;
}

/** Whether this change of the player's level has just unlocked a game feature. */
export function hasJustOpened(change: AttributeChange, id: FunctionManageIdx): boolean {
  if (change.resID !== SysGameConfig.PLAYER_ATTR_LV || change.lastValue === undefined) return false;
  const level = FunctionManage.inst.getOpenLV(id);
  return level > change.lastValue && level <= change.value;
}
