import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { ComponentBasis } from '../../../ui/framework/ComponentBasis';

/** A part of the popups about a hero. After `onDisplay` it has its final size. */
export abstract class DetailSection<K extends string> extends ComponentBasis<K> {
  constructor(component: string, name = component) {
    super();
    this.name = name;
    this.opaque = false;
    this.m_comBase = UiPackage.create('Hero3', component) as UiComponent<K>;
    this.addChild(this.m_comBase);
  }

  /** As high as its list, which stands last. */
  protected fitTo(list: UiObject): void {
    this.m_comBase.height = list.y + list.height;
    this.setSize(this.m_comBase.width, this.m_comBase.height);
  }
}
