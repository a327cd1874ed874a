import { PanelManage } from './PanelManage';
import type { PanelRow } from './PanelRow';

/** Makes a feature's panels known; others open them with `openPanel` and never import them. */
export function addPanels<const Rows extends readonly Omit<PanelRow, 'className'>[]>(...rows: Rows): Rows {
  PanelManage.initPanelObject.push(...rows.map((row) => ({ className: row._class.name, ...row })));
  return rows;
}
