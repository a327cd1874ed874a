import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManage } from './PanelManage';
import type { PanelClass, PanelRow } from './PanelRow';

type Row<Name> = Omit<PanelRow, 'className' | '_class' | 'load'> & { _class: Name };
/** The rows with the real types of their classes in place of the class names. */
type WithClasses<Rows extends readonly Row<keyof Module>[], Module> = {
  [I in keyof Rows]: Omit<Rows[I], '_class'> & { _class: Module[Rows[I]['_class']] };
};

/**
 * Registers the panels of a feature. Other features open them with `openPanel` and never import them. The code is
 * loaded when the first of these panels is opened: `load` is `() => import('./panels')`, and `_class` is the name of a
 * class that this module exports. The returned rows tell the compiler which record each panel takes.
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

/** Registers panels whose code is part of the start-up bundle, because the game needs them from the beginning. */
export function addFirstPanels<const Rows extends readonly Row<PanelClass>[]>(...rows: Rows): Rows {
  PanelManage.addRows(rows.map((row) => ({ ...row, className: row._class.name })));
  return rows;
}

/**
 * Registers pages that a panel of another feature shows. Their code is loaded together with the panel's own and adds
 * the pages to the panel.
 */
export function addPages(host: PanelManageIdx, load: () => Promise<unknown>): void {
  PanelManage.pages.push([host, load]);
}
