import type { Callback } from '../../engine/Callback';
import { ManageBasis } from '../../core/ManageBasis';
import type { PanelManageIdx } from '../../core/PanelManageIdx';

/** Opens a panel of any feature with the fields of its record, without knowing the record's class. */
export function openPanel(id: PanelManageIdx, fields: Record<string, unknown> = {}, shown: Callback | null = null): boolean {
  const record = ManageBasis.PanelManage.getPanelUIParam(id);
  return record ? ManageBasis.PanelManage.showPanel(id, Object.assign(record, fields), shown) : false;
}
