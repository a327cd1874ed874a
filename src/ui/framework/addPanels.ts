import { PanelManage } from './PanelManage';
import type { PanelRow } from './PanelRow';

/** Rows as a feature writes them; reports find a panel by the name of its class. */
type Row = Omit<PanelRow, 'className'> & { className?: string };

/** The record that each of these panels is opened with, for those that have one of their own. */
export type RecordsOf<Rows extends readonly Row[]> = {
  [R in Rows[number] as R extends { record: () => unknown } ? R['name'] : never]: R extends { record: () => infer D }
    ? D
    : never;
};

/** Makes a feature's panels known; others open them with `openPanel` and never import them. */
export function addPanels<const Rows extends readonly Row[]>(...rows: Rows): Rows {
  PanelManage.initPanelObject.push(...rows.map((row) => ({ className: row._class.name, ...row })));
  return rows;
}
