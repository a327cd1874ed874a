/*
 * Builds small UI packages in memory for tests. `makeComponent` turns its data into the bytes of a
 * package file, registers them and creates 'Main' from them; `rowItem` and `listChild` supply
 * matching data for a list and its rows.
 */
import '../ui/elements';
import type { ChildData, ComponentData, ItemData, PackageFile } from '../ui/PackageFormat';
import type { UiComponent } from '../ui/UiComponent';
import { UiPackage } from '../ui/UiPackage';
import type { AnyComponent } from '../ui/UiShapes';
import { root } from '../ui/UiRoot';

/** Creates a component on the stage, from a package 'Test' that also contains the items in `others`. */
export function makeComponent(component: Partial<ComponentData>, others: ItemData[] = []): UiComponent<AnyComponent> {
  // `component` comes last, so its fields replace the defaults. Its name must stay 'Main', which
  // `create` asks for below.
  const item: ComponentData = { kind: 'component', name: 'Main', width: 400, height: 300, children: [], ...component };
  const file: PackageFile = { format: 1, name: 'Test', id: 'abcdefgh', atlases: 0, scale: 2, items: [item, ...others] };
  UiPackage.add(new TextEncoder().encode(JSON.stringify(file)));
  const made = UiPackage.create('Test', 'Main') as UiComponent;
  root.addChild(made);
  return made;
}

/** An empty component for list rows. */
export const rowItem = (name = 'row', width = 100, height = 40): ComponentData => ({
  kind: 'component',
  name,
  type: 'button',
  button: { press: 'none' },
  width,
  height,
  children: [],
  controllers: [{ name: 'button', pages: ['up', 'down'] }],
});

/**
 * `item` refers to the default name of `rowItem`, so pass `rowItem()` in `others`.
 */
export const listChild = (more: Partial<Extract<ChildData, { kind: 'list' }>> = {}): ChildData => ({
  kind: 'list',
  name: 'list',
  layout: 'column',
  item: 'ui://Test/row',
  overflow: 'scroll',
  x: 0,
  y: 0,
  width: 100,
  height: 200,
  ...more,
});
