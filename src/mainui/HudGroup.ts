import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';

/** A part of the main interface. The interface shows and hides it, as often as it likes. */
export class HudGroup<K extends string = string> extends ComponentBasis<K> {
  constructor(component: string) {
    super();
    this.m_comBase = UiPackage.create('MainInterface', component) as UiComponent<K>;
    this.addChild(this.m_comBase);
  }

  /** The control that others point at or let things fly to. */
  getBtn(name: string): UiObject | null {
    return this.m_comBase.findChild(name);
  }
}
