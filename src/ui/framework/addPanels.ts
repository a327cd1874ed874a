import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManage } from './PanelManage';
import type { PanelClass, PanelRow } from './PanelRow';

type Row<Name> = Omit<PanelRow, 'className' | '_class' | 'load'> & { _class: Name };
/** Rows with the classes that they name, as the compiler sees them. */
type WithClasses<Rows extends readonly Row<keyof Module>[], Module> = {
  [I in keyof Rows]: Omit<Rows[I], '_class'> & { _class: Module[Rows[I]['_class']] };
};

/**
 * Makes a feature's panels known; others open them with `openPanel` and never import them. Their code comes when the
 * first of them is opened: `load` is `() => import('./panels')`, and `_class` names what that module exports.
 */
export function addPanels<Module extends object, const Rows extends readonly Row<keyof Module>[]>(
  load: () => Promise<Module>,
  ...rows: Rows
): WithClasses<Rows, Module> {
  PanelManage.addRows(
    rows.map(({ _class, ...row }) => ({
      ...row,
      className: _class as string,
      load: async () => (await load())[_class] as PanelClass,
    })),
  );
  return rows as never;
}

/** The same for the few panels that the game cannot start without. */
export function addFirstPanels<const Rows extends readonly Row<PanelClass>[]>(...rows: Rows): Rows {
  PanelManage.addRows(rows.map((row) => ({ ...row, className: row._class.name })));
  return rows;
}

/** Pages that another feature's panel shows: their code comes with the panel's own, and tells the panel of them. */
export function addPages(host: PanelManageIdx, load: () => Promise<unknown>): void {
  PanelManage.pages.push([host, load]);
}
