import { UiPackage } from '../../engine/ui/UiPackage';
import { ComponentBasis } from './ComponentBasis';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

/** A part of a panel, created once. The panel calls `onDisplay` and `onHide` each time it shows and hides the page. */
export class Page<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  /** `component`: address of the page's content in the UI packages, 'Package/Component'. */
  constructor(component: K) {
    super();
    this.name = component.slice(component.indexOf('/') + 1);
    this.m_comBase = this.addChild(UiPackage.createComponent(component)!);
    this.setSize(this.view.width, this.view.height);
  }
}
