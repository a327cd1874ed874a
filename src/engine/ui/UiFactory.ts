import type { ChildData, ComponentData, ItemData } from './PackageFormat';
import type { UiComponent } from './UiComponent';
import type { UiObject } from './UiObject';
import type { UiPackage } from './UiPackage';

/** Creates objects from the data of a UI package. `elements.ts` sets the implementation. */
export interface UiFactory {
  createChild(data: ChildData, pkg: UiPackage): UiObject | null;
  createItem(item: ItemData, pkg: UiPackage): UiObject | null;
  createByUrl(url: string): UiObject | null;
  createComponent(data: ComponentData): UiComponent;
}

export let uiFactory: UiFactory;

export function setUiFactory(factory: UiFactory): void {
  uiFactory = factory;
}
